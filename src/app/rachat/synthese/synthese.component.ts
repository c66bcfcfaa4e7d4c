import { Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { RouterLink } from '@angular/router';
import { APP_PROVIDER } from '@app/core/app/app.model';
import { DemandesService } from '@app/core/demandes-service';
import { IndividuState } from '@app/core/individu';
import { Store } from '@ngxs/store';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { catchError, of } from 'rxjs';
import { RACHAT_PROVIDER } from '../rachat.provider';
import { tagRachat } from '../tag';

/** The withdrawal is recorded: what comes next, and what is still missing. */
@Component({
  selector: 'app-rachat-synthese',
  imports: [FormatPipe, RouterLink, TradComponent],
  templateUrl: './synthese.component.html',
})
export class RachatSyntheseComponent {
  private readonly store = inject(Store);
  private readonly provider = inject(RACHAT_PROVIDER);
  private readonly app = inject(APP_PROVIDER);
  protected readonly synthese = this.provider.flux.resultat;
  protected readonly entreprises = computed(() =>
    (this.synthese()?.idEnts ?? []).map((id) => this.provider.nomEntreprise(id)).filter(Boolean),
  );
  protected readonly email = this.store.selectSnapshot(IndividuState.individu)?.individuProfilDto.email;

  private readonly demandes = toSignal(
    inject(DemandesService)
      .getDemandes()
      .pipe(catchError(() => of([]))),
    { initialValue: [] },
  );
  /** The file that waits for the papers of an event. */
  protected readonly dossier = computed(() =>
    this.demandes().find(({ activites }) =>
      activites.some(({ rachat }) => rachat && this.synthese()?.references.includes(rachat.idOi)),
    ),
  );
  /** The file in which a large withdrawal waits for an explanation. */
  protected readonly retention = computed(() =>
    this.demandes().find(
      ({ referenceDS = '', type }) => type === 'RETENTION_DISPO' && this.synthese()?.dossiers.includes(referenceDS),
    ),
  );

  constructor() {
    this.app.setTc_vars(tagRachat('confirmation'));
    this.app.clearHistory();
  }
}
