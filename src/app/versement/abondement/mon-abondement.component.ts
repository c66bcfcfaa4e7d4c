import { Component, computed, effect, ElementRef, inject, signal } from '@angular/core';
import { rxResource, toObservable } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import { AbondementService } from '@app/core/versement/abondement.service';
import { getAbondement, isCalculeAilleurs, isRegleDite } from '@app/core/versement/regles-abondement';
import { type OrigineAbondement } from './origines';
import { DispositifsState } from '@app/core/dispositifs';
import { GetEntrepriseRequest } from '@app/core/entreprise';
import { isParti, SalarieState } from '@app/core/entreprise/salaries.state';
import { getAujourdhui } from '@app/core/utils/dates';
import { getSomme } from '@app/core/utils/money';
import { ReglesAbondementService } from '@app/shared/fonds/regles-abondement/regles-abondement.service';
import { QuestionsFrequentesComponent } from '@app/shared/messages/questions-frequentes/questions-frequentes.component';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { AttenteComponent } from '@app/shared/page/attente.component';
import { EnCoursProvider } from '@app/shared/operation/en-cours.provider';
import { SubnavComponent } from '@app/shared/page/subnav.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { environment } from '@env';
import { optionnel } from '@app/core/utils/optionnel';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { Store } from '@ngxs/store';
import { first, forkJoin, map, of } from 'rxjs';
import { getAjoutPrevu } from './recus';
import { getPlafonds, getPlansAbondables, type PlanAbondable } from './plans-abondables';
import { AppProvider } from '@app/core/app/app.provider';
import { FermetureComponent } from '../fermeture.component';
import { ABONDEMENT_INCONNU, OUVERTURE_INCONNUE } from '../offre-versement.service';
import { VersementProvider } from '../versement.provider';

/** More can be earned there: another plan only got what was added to days. */
const isComplete = ({ origines }: PlanAbondable) => origines.length > 0;

/** The employer's top-up this year: received, still possible, and how to get it. */
@Component({
  selector: 'app-mon-abondement',
  imports: [
    AttenteComponent,
    FermetureComponent,
    FormatPipe,
    InconnusComponent,
    QuestionsFrequentesComponent,
    SubnavComponent,
    TelephoneComponent,
    TradComponent,
  ],
  templateUrl: './mon-abondement.component.html',
  providers: [EnCoursProvider],
  styles: `
    .intro {
      display: flex;
      align-items: center;
      gap: var(--e3);
    }
    summary {
      font-weight: 600;
    }
    .recu {
      text-align: right;
    }
  `,
})
export class MonAbondementComponent {
  protected readonly cadeau = `${environment.path.icon}gift_grey.svg`;
  private readonly router = inject(Router);
  private readonly app = inject(AppProvider);
  private readonly regles = inject(ReglesAbondementService);
  private readonly abondement = inject(AbondementService);
  private readonly provider = inject(VersementProvider);
  protected readonly offre = this.provider.offre;
  private readonly store = inject(Store);
  private readonly emplois = this.store.selectSignal(SalarieState.salarieDto);
  private readonly salaries = computed(() => this.emplois() ?? []);
  private readonly plans = this.store.selectSnapshot(DispositifsState.allDispositifs) ?? [];

  /** The plan that the saver came from. */
  protected readonly ancre = inject(ActivatedRoute).snapshot.paramMap.get('codedispositifMetier') ?? '';
  protected readonly annee = getAujourdhui().getUTCFullYear();
  private readonly principal = this.provider.individu()?.idEntreprise ?? '';
  private readonly isEncoreSalarie = computed(() =>
    this.salaries().some((emploi) => emploi.idEntreprise === this.principal && !isParti(emploi)),
  );

  private readonly presents = computed(() => this.salaries().filter(({ statut }) => statut === 'PRESENT'));
  private readonly premier = this.getEmployeur();
  protected readonly id = signal(this.premier);
  /** The present ones, and the one that the page begins with. */
  protected readonly employeurs = computed(() =>
    this.salaries().filter((emploi) => this.presents().includes(emploi) || emploi.idEntreprise === this.premier),
  );
  protected readonly entreprise = computed(() => this.offre.entreprise(this.id()));
  private readonly emploi = computed(() => this.salaries().find(({ idEntreprise }) => idEntreprise === this.id()));
  private readonly annonce = computed(() => getAbondement({ entreprise: this.entreprise(), emploi: this.emploi() }));
  /** Payments can still earn something, and the employer lets it be told. */
  protected readonly isOuvert = computed(() => !!this.emplois() && !['aucun', 'tu'].includes(this.annonce()));
  /** They could, and no plan is known to take any. */
  private readonly isSansPlan = computed(() => this.isOuvert() && !this.offre.types().length);
  /** Why nothing invites to pay: no plan takes payments online, or none of them earns what the employer adds to others. */
  protected readonly sansVersement = computed(() => {
    if (!this.isOuvert() || this.isOffert()) return '';
    if (this.isSansPlan()) return this.offre.isPartielle() ? '' : 'choix.aucun';
    const isAbonde = this.donnees.hasValue() && this.donnees.value().plans.some(isComplete);
    return isAbonde && !this.offre.isSansFonds(this.id()) ? 'mon_abondement.hors_ligne' : '';
  });
  protected readonly isCalculeAilleurs = computed(() => this.isOuvert() && isCalculeAilleurs(this.entreprise() ?? {}));
  /** The employer tells how it tops up, by rules that run now: who has left reads what was received. */
  private readonly isCommunique = computed(() => isRegleDite(getAbondement({ entreprise: this.entreprise() })));

  private readonly operations = inject(EnCoursProvider);
  protected readonly enCours = this.operations.enCours;
  private readonly enCours$ = toObservable(this.enCours).pipe(first(Boolean));
  protected readonly getSomme = getSomme;
  protected readonly prevu = computed(() => getAjoutPrevu(this.enCours()?.ordres ?? [], this.id(), this.annee));

  /** All of one employer together: another one replaces all of it. */
  protected readonly donnees = rxResource({
    params: () => ({ id: this.id(), isCommunique: this.isCommunique(), isOuvert: this.isOuvert() }),
    stream: ({ params: { id, isCommunique, isOuvert } }) => {
      const proposes$ = isOuvert ? this.offre.getProposes(id, 'abondement') : of([]);
      return forkJoin({
        // Its record opens the rest. Only those of the saver's plans are there already.
        entreprise: optionnel(this.store.dispatch(new GetEntrepriseRequest(id))),
        lignes: optionnel(this.abondement.getLignes(id)),
        proposes: optionnel(proposes$.pipe(map((liste) => ({ liste })))),
        abondables: isCommunique ? optionnel(this.abondement.getDispositifsAbondables(id)) : of(undefined),
        enCours: this.enCours$,
      }).pipe(
        map(({ lignes, proposes, abondables }) => ({
          isAjoutInconnu: !proposes,
          /** Some of the rest could not be asked for. */
          isIncomplet: !lignes || (isCommunique && !abondables),
          recu: lignes && getSomme(lignes.map(({ montantNet }) => montantNet)),
          proposes: proposes?.liste,
          /** It would be earned, were the year not over when a payment is placed. */
          isTropTard: !!getSomme((proposes?.liste ?? []).map(({ mtAbondementNet }) => mtAbondementNet)),
          plans: abondables && lignes ? getPlansAbondables(abondables, lignes) : [],
          plafonds:
            abondables?.dispositifsAbondables.length &&
            !this.entreprise()?.habilitationEntreprise.flagNonAffichagePlafond
              ? getPlafonds(abondables, !!this.entreprise()?.datePactisation)
              : [],
          isPartage: !!abondables?.flagRepartitionPropMultiDisp,
        })),
      );
    },
  });

  /** With the plans that are known to be open by now. Unknown is not "all is used". */
  protected readonly restant = computed(() =>
    this.isOuvert() && this.donnees.hasValue()
      ? this.offre.getGagnable(this.id(), this.donnees.value().proposes)
      : undefined,
  );

  /** The gauge is about the year with the present employer. */
  protected readonly avecJauge = computed(() => this.id() === this.principal && this.isEncoreSalarie());
  protected readonly motifs = this.offre.empechements;
  protected readonly fermetures = computed(() => this.offre.getFermetures('abondement', this.id()));
  private readonly isOffert = computed(() => this.offre.getFrequences('abondement', this.id()).includes('unique'));
  protected readonly canPay = computed(() => !this.motifs().length && !this.fermetures().length && this.isOffert());

  /** Only what this page lacks: it shows neither contracts nor funds, and these matter where no plan is known to be open. */
  protected readonly inconnus = computed(() => {
    if (!this.donnees.hasValue() || this.donnees.isLoading()) return [];
    const { isAjoutInconnu, isIncomplet } = this.donnees.value();
    const isSansFonds = this.isOuvert() && !this.isOffert() && this.offre.isSansFonds(this.id());
    const isPlanInconnu = isSansFonds || (this.isSansPlan() && this.offre.isPartielle());
    return [
      ...(isAjoutInconnu || !this.entreprise() || !this.emplois() ? [ABONDEMENT_INCONNU] : []),
      ...(isPlanInconnu ? [OUVERTURE_INCONNUE] : []),
      ...(isIncomplet || this.enCours()?.isEnRouteInconnu ? ['ui.component.inconnus.partie'] : []),
    ];
  });

  /** Why nothing is said to be left. */
  protected getMot({ isTropTard, plans }: { isTropTard: boolean; plans: readonly PlanAbondable[] }) {
    const restant = this.restant();
    if (this.inconnus().length || this.sansVersement()) return '';
    if (this.annonce() === 'tu') return 'tu';
    if (this.isCalculeAilleurs()) return 'calcule_ailleurs';
    if (restant === 0 && this.isOuvert()) return isTropTard ? 'trop_tard' : 'epuise';
    const emploi = this.emploi();
    if (emploi && isParti(emploi)) return 'parti';
    return !restant && (!plans.some(isComplete) || !this.isOuvert()) ? 'aucun' : '';
  }

  /** That of the payment which the saver comes back from, or of the plan, else the main one, where it is known. */
  private getEmployeur() {
    const { type, rythme } = this.provider.reponses();
    if (type === 'abondement' && rythme) return rythme.idEntreprise;
    const plan = this.plans.find(({ codeDispositifMetier }) => codeDispositifMetier === this.ancre);
    const present = this.presents().find(({ idEntreprise }) => idEntreprise === plan?.idEntreprise);
    return present?.idEntreprise ?? (this.principal || (this.presents().at(0)?.idEntreprise ?? ''));
  }

  constructor() {
    this.app.setTc_vars({ name: 'optimisation_abondement', chapter1: 'versement', level2: 2 });
    const page: HTMLElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    effect(() => {
      if (!this.ancre || !this.donnees.hasValue()) return;
      setTimeout(() => page.querySelector(`#${CSS.escape(this.ancre)}`)?.scrollIntoView({ behavior: 'smooth' }));
    });
  }

  protected reessayer() {
    this.offre.reessayer().subscribe();
    this.operations.reload();
    this.donnees.reload();
  }

  protected verser() {
    this.provider.flux.repondre({
      type: 'abondement',
      rythme: { idEntreprise: this.id(), frequence: 'unique' },
    });
    this.router.navigateByUrl('/versement/versement-dispositif');
  }

  protected showRegle({ titre }: PlanAbondable, { idDispositif, origine, cadre, trigger }: OrigineAbondement) {
    const regles$ = this.abondement.getRegles(this.id(), idDispositif, origine, cadre);
    this.regles.ouvrir(regles$, { titreDispositif: titre, trigger });
  }
}
