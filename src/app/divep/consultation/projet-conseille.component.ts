import { Component, computed, inject, input, type OnInit, signal } from '@angular/core';
import { Router } from '@angular/router';
import { type CarteConseil, DivepService, type PerformanceDivep, type Projection } from '@app/core/divep';
import { isActif, OrganisationEnum, OrganisationRequest, OrganisationState } from '@app/core/organisation';
import { RetourSyntheseComponent } from '@app/shared/flux/retour-synthese.component';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { ChargeComponent } from '@app/shared/page/charge.component';
import { getTexteProfil } from '@app/shared/questionnaire/profil-risque.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { Store } from '@ngxs/store';
import { catchError, forkJoin, of, switchMap, tap } from 'rxjs';
import { ConeComponent } from '../cone/cone.component';
import { RepartitionConseilComponent } from '../repartition/repartition-conseil.component';
import { getTag } from '../tag';
import { PerformancesComponent } from './performances.component';
import { AppProvider } from '@app/core/app/app.provider';
import { DivepProvider } from '../divep.provider';

const { DIVEP_MASQUAGE_PERF_PASSEES } = OrganisationEnum;

/** A project that exists: where its money is and should be, what it could become, what it has earned. */
@Component({
  selector: 'app-projet-conseille',
  imports: [
    ChargeComponent,
    ConeComponent,
    FormatPipe,
    PerformancesComponent,
    RepartitionConseilComponent,
    RetourSyntheseComponent,
    TelephoneComponent,
    TradComponent,
  ],
  templateUrl: './projet-conseille.component.html',
})
export class ProjetConseilleComponent implements OnInit {
  private readonly app = inject(AppProvider);
  private readonly router = inject(Router);
  private readonly store = inject(Store);
  private readonly service = inject(DivepService);
  protected readonly provider = inject(DivepProvider);

  readonly carte = input.required<CarteConseil>();
  protected readonly texteProfil = computed(() => getTexteProfil(this.carte().projet?.profilProjet ?? ''));
  private readonly demande = computed(() => this.provider.getDemandeProjet(this.carte()));

  private readonly serie = signal<Projection['serie']>([]);
  protected readonly cone = computed(() => {
    const serie = this.serie();
    return serie.length ? { serie, duree: this.demande().horizon, montant: this.carte().mtBrutDivep } : undefined;
  });
  /** Absent where the employer or the account keeper does not show them. */
  protected readonly performances = signal<PerformanceDivep[] | undefined>(undefined);

  ngOnInit() {
    const { codeRegroupement, projet } = this.carte();
    this.app.setTc_vars(getTag('consultation', codeRegroupement, projet?.codeProjet));
  }

  protected readonly charger = () =>
    this.provider.loadProposition(this.demande()).pipe(
      switchMap((proposition) =>
        forkJoin([
          this.provider.loadProjection(proposition, this.demande().horizon).pipe(
            catchError(() => of([])),
            tap((serie) => this.serie.set(serie)),
          ),
          this.loadPerformances().pipe(catchError(() => of(undefined))),
        ]),
      ),
    );

  private loadPerformances() {
    return this.store.dispatch(new OrganisationRequest(DIVEP_MASQUAGE_PERF_PASSEES)).pipe(
      switchMap(() => {
        const masque = this.store.selectSnapshot(OrganisationState.getParamOrga(DIVEP_MASQUAGE_PERF_PASSEES));
        const isMasque = isActif(masque) || this.provider.entreprise()?.habilitationEntreprise.flagMasquagePerfPassees;
        return isMasque ? of(undefined) : this.service.getPerformances(this.carte().idDispositif);
      }),
      tap((performances) => this.performances.set(performances)),
    );
  }

  protected modifier() {
    if (this.provider.raisonPersonne()) return;
    this.provider.modifier(this.carte());
    this.router.navigateByUrl('/divep/projet');
  }
}
