import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { RouterLink } from '@angular/router';
import { type Demande, DemandesService } from '@app/core/demandes';
import { IndividuState } from '@app/core/individu';
import { type OperationRachat } from '@app/core/rachat';
import { Store } from '@ngxs/store';
import { EffetOrdreComponent } from '@app/shared/flux/effet/effet-ordre.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { catchError, of } from 'rxjs';
import { tagRachat } from '../tag';
import { AppProvider } from '@app/core/app/app.provider';
import { RachatProvider } from '../rachat.provider';

/** The withdrawal is recorded: what comes next, and what is still missing. */
@Component({
  selector: 'app-rachat-synthese',
  imports: [EffetOrdreComponent, FormatPipe, NgTemplateOutlet, RouterLink, TradComponent],
  templateUrl: './synthese.component.html',
})
export class RachatSyntheseComponent {
  private readonly store = inject(Store);
  private readonly provider = inject(RachatProvider);
  private readonly app = inject(AppProvider);
  protected readonly synthese = this.provider.flux.resultat;
  private readonly operations = computed(() => this.synthese()?.operations ?? []);
  protected readonly statut = computed(() => this.operations().at(0)?.statut ?? 'FIN_SAISIE');
  protected readonly references = computed(() => this.operations().map(({ idOpeInd }) => idOpeInd));
  protected readonly entreprises = computed(() => [
    ...new Set(this.operations().flatMap(({ idEnt }) => this.provider.nomEntreprise(idEnt) ?? [])),
  ]);
  protected readonly email = this.store.selectSnapshot(IndividuState.individu)?.individuProfilDto.email;

  private readonly demandes = toSignal(
    inject(DemandesService)
      .getDemandes()
      .pipe(catchError(() => of([]))),
    { initialValue: [] },
  );
  /** The files that wait for the papers of an event: one for each employer. */
  protected readonly dossiers = computed(() =>
    this.getDossiers(({ activites }, { idOpeInd }) => activites.some(({ rachat }) => rachat?.idOi === idOpeInd)),
  );
  /** Those in which large withdrawals wait for an explanation. */
  protected readonly retentions = computed(() =>
    this.getDossiers(({ type, referenceDS }, operation) => {
      return type === 'RETENTION_DISPO' && !!referenceDS && referenceDS === operation.referenceDS;
    }),
  );

  private getDossiers(isDe: (demande: Demande, operation: OperationRachat) => boolean) {
    return this.operations().flatMap((operation) =>
      this.demandes()
        .filter((demande) => isDe(demande, operation))
        .map(({ id }) => ({ id, nom: `${this.provider.nomEntreprise(operation.idEnt)}, ${operation.idOpeInd}` })),
    );
  }

  constructor() {
    this.app.setTc_vars(tagRachat('confirmation'));
    this.app.clearHistory();
  }
}
