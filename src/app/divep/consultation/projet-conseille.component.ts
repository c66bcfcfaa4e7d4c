import { Component, computed, inject, input, type OnInit } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { type CarteConseil, DivepService, type PerformanceDivep } from '@app/core/divep';
import { isActif, OrganisationEnum, OrganisationRequest, OrganisationState } from '@app/core/organisation';
import { getMontantEnRoute } from '@app/core/operation/parts-demandees';
import { RetourSyntheseComponent } from '@app/shared/flux/retour-synthese.component';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { DejaVenduComponent } from '@app/shared/operation/deja-vendu.component';
import { AttenteComponent } from '@app/shared/page/attente.component';
import { SubnavComponent } from '@app/shared/page/subnav.component';
import { getTexteProfil } from '@app/shared/questionnaire/profil-risque.component';
import { getAujourdhui } from '@app/core/utils/dates';
import { getSomme } from '@app/core/utils/money';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { Store } from '@ngxs/store';
import { type Observable, of, switchMap } from 'rxjs';
import { ConeComponent } from '../cone/cone.component';
import { RepartitionConseilComponent } from '../repartition/repartition-conseil.component';
import { getTag } from '../tag';
import { PerformancesComponent } from './performances.component';
import { AppProvider } from '@app/core/app/app.provider';
import { DivepProvider } from '../divep.provider';
import { getHorizonRestant } from '../horizon';
import { PropositionService } from '../proposition/proposition.service';

const { DIVEP_MASQUAGE_PERF_PASSEES } = OrganisationEnum;

/** A project that exists: where its money is and should be, what it could become, what it has earned. */
@Component({
  selector: 'app-projet-conseille',
  imports: [
    AttenteComponent,
    ConeComponent,
    DejaVenduComponent,
    FormatPipe,
    InconnusComponent,
    PerformancesComponent,
    RepartitionConseilComponent,
    RetourSyntheseComponent,
    SubnavComponent,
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
  private readonly propositions = inject(PropositionService);
  protected readonly provider = inject(DivepProvider);

  readonly carte = input.required<CarteConseil>();
  protected readonly getTexteProfil = getTexteProfil;
  private readonly horizon = computed(() => getHorizonRestant(getAujourdhui(), this.carte().projet!));
  protected readonly resultat = rxResource({ stream: () => this.provider.proposerProjet(this.carte()) });
  protected readonly proposition = computed(() => (this.resultat.hasValue() ? this.resultat.value() : undefined));
  /** Money that changes funds: until it is placed, what the plan holds tells no split. Others of the card are not advised. */
  protected readonly enRoute = computed(() => this.provider.tenue.getVers([this.carte()]));
  protected readonly total = computed(() => this.provider.getTotal(this.carte()));
  protected readonly montant = computed(() => {
    const proposition = this.proposition();
    return proposition && getSomme([proposition.montant, getMontantEnRoute(this.enRoute())]);
  });
  /** The split does not wait for what the money could become, nor for what it has earned. */
  protected readonly projection = rxResource({
    params: () => {
      const [proposition, montant] = [this.proposition(), this.montant()];
      return proposition && montant ? { ...proposition, montant } : undefined;
    },
    stream: ({ params }) => this.propositions.loadProjection(params, this.horizon().duree),
  });
  protected readonly cone = computed(() => {
    const serie = this.projection.hasValue() ? this.projection.value() : [];
    const montant = this.montant();
    return serie.length && montant ? { serie, ...this.horizon(), montant } : undefined;
  });
  protected readonly passe = rxResource({ stream: () => this.loadPerformances() });
  /** Absent where the employer or the account keeper does not show them. */
  protected readonly performances = computed(() => (this.passe.hasValue() ? this.passe.value() : undefined));
  protected readonly inconnus = computed(() => [
    ...(this.projection.error() ? ['divep#ui.page.divep.repartition.cone.absent'] : []),
    ...(this.passe.error() ? ['divep#ui.page.divep.consultation.performances_inconnues'] : []),
  ]);
  protected reessayer() {
    for (const lecture of [this.projection, this.passe]) if (lecture.error()) lecture.reload();
  }

  ngOnInit() {
    const { codeRegroupement, projet } = this.carte();
    this.app.setTc_vars(getTag('consultation', codeRegroupement, projet?.codeProjet));
  }

  private loadPerformances(): Observable<PerformanceDivep[] | undefined> {
    return this.store.dispatch(new OrganisationRequest(DIVEP_MASQUAGE_PERF_PASSEES)).pipe(
      switchMap(() => {
        const masque = this.store.selectSnapshot(OrganisationState.getParamOrga(DIVEP_MASQUAGE_PERF_PASSEES));
        const isMasque = isActif(masque!) || this.provider.entreprise()?.habilitationEntreprise.flagMasquagePerfPassees;
        return isMasque ? of(undefined) : this.service.getPerformances(this.carte().idDispositif);
      }),
    );
  }

  protected modifier() {
    if (this.provider.getRaison(this.carte())) return;
    this.provider.modifier(this.carte());
    this.router.navigateByUrl('/divep/projet');
  }
}
