import { Component, computed, inject, signal } from '@angular/core';
import { RouterLink } from '@angular/router';
import { ConfigState } from '@app/core/config';
import { type DocumentEntreprise, DocumentsService } from '@app/core/documents/documents.service';
import { IndividuService, IndividuState } from '@app/core/individu';
import { type SalarieDto, SalarieContributionRequest, SalarieState } from '@app/core/entreprise/salaries.state';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { TradComponent } from '@app/shared/texte';
import { optionnel } from '@app/core/utils/optionnel';
import { Store } from '@ngxs/store';
import { catchError, defaultIfEmpty, forkJoin, map, type Observable, of, switchMap, tap } from 'rxjs';
import { TelechargementService } from '@app/shared/operation/telechargement.service';
import { ChargeComponent } from '@app/shared/page/charge.component';
import { ContenuComponent } from '@app/shared/texte/contenu.component';

interface Employeur extends SalarieDto {
  /** Absent when they could not be loaded. */
  documents?: DocumentEntreprise[];
}

/** The fees of the plans, employer by employer. */
@Component({
  selector: 'app-guide-tarifaire',
  imports: [ChargeComponent, ContenuComponent, InconnusComponent, RouterLink, TradComponent],
  templateUrl: './guide-tarifaire.component.html',
  host: { class: 'colonne' },
})
export class GuideTarifaireComponent {
  private readonly store = inject(Store);
  private readonly individus = inject(IndividuService);
  private readonly documents = inject(DocumentsService);
  protected readonly telechargement = inject(TelechargementService);

  private readonly edition = this.store.selectSignal(ConfigState.edition);
  private readonly individu = this.store.selectSignal(IndividuState.individu);
  protected readonly hasGuide = computed(() => this.edition().hasGuideTarifaire);
  protected readonly hasGuideRetraite = computed(() => this.hasGuide() && !!this.individu()?.estIndividuPER);
  protected readonly employeurs = signal<Employeur[]>([]);

  protected readonly load = () =>
    this.store.dispatch(new SalarieContributionRequest()).pipe(
      map(() => this.store.selectSnapshot(SalarieState.salarieDto) ?? []),
      switchMap((salaries) => forkJoin(salaries.map((salarie) => this.completer(salarie))).pipe(defaultIfEmpty([]))),
      tap((employeurs) => this.employeurs.set(employeurs.flat())),
    );
  protected reessayer() {
    optionnel(this.load()).subscribe();
  }

  /** An employer counts while the saver works there, or holds something there; so does one that can't be asked. */
  private completer(salarie: SalarieDto): Observable<Employeur[]> {
    const { idEntreprise, statut } = salarie;
    const compte$ =
      statut === 'PRESENT'
        ? of(true)
        : this.individus.getVerificationPositionFonds(idEntreprise).pipe(catchError(() => of(true)));
    return compte$.pipe(
      switchMap((compte) =>
        compte
          ? this.documents.getDocumentsTarification(idEntreprise).pipe(
              map((documents) => [{ ...salarie, documents }]),
              catchError(() => of([salarie])),
            )
          : of([]),
      ),
    );
  }
}
