import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, DestroyRef, effect, inject, linkedSignal, signal, untracked } from '@angular/core';
import { rxResource, toSignal } from '@angular/core/rxjs-interop';
import { Presence } from '@app/core/app/presence.service';
import { type DispositifMetier } from '@app/core/dispositifs';
import { getFamille } from '@app/core/dispositifs/types';
import { getAujourdhui } from '@app/core/utils/dates';
import { getSomme } from '@app/core/utils/money';
import { PATIENCE } from '@app/core/utils/optionnel';
import {
  getDefautMontants,
  getRefusContrat,
  getSaisies,
  getTotalSaisi,
  type RefusContrat,
  type SaisiePlan,
} from './montants';
import { type MontantPlan } from '@app/core/versement/versement.model';
import { isPayant, SuiviFrais } from './suivi-frais';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { DonneesFiscalesProvider } from '@app/shared/identite/fiscalite/donnees-fiscales.provider';
import { AnnoncesComponent } from '@app/shared/messages/annonces.component';
import { HelpTabsComponent } from '@app/shared/messages/help-tabs.component';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { QuestionsFrequentesComponent } from '@app/shared/messages/questions-frequentes/questions-frequentes.component';
import { OrdresEnRouteComponent } from '@app/shared/operation/ordres-en-route.component';
import { AttenteComponent } from '@app/shared/page/attente.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { type InitVersementPer } from '@app/core/versement/per.service';
import { catchError, map, of, timeout } from 'rxjs';
import { PlanMontantComponent } from './plan-montant.component';
import { RefusContratComponent } from './refus-contrat.component';
import { PropositionAbondementComponent } from './proposition-abondement.component';
import { ABONDEMENT_INCONNU } from '../offre-versement.service';
import { ReduireImpotComponent } from '../reduire-impot.component';
import { type MontantTape, VersementProvider } from '../versement.provider';

const TYPES = { 'versement-es': 'ES', 'versement-er': 'ER', abondement: 'ABD' };
const RAISON = 'versement#ui.page.versement.raison.';

/** The third step: how much, into which plans? */
@Component({
  selector: 'app-versement-montants',
  imports: [
    AnnoncesComponent,
    AttenteComponent,
    EtapeComponent,
    FormatPipe,
    HelpTabsComponent,
    InconnusComponent,
    NgTemplateOutlet,
    OrdresEnRouteComponent,
    PlanMontantComponent,
    PropositionAbondementComponent,
    QuestionsFrequentesComponent,
    ReduireImpotComponent,
    RefusContratComponent,
    TradComponent,
  ],
  templateUrl: './versement-montants.component.html',
})
export class VersementMontantsComponent {
  private readonly presence = inject(Presence);
  protected readonly provider = inject(VersementProvider);
  private readonly offre = this.provider.offre;
  protected readonly type = this.provider.reponses().type!;
  protected readonly rythme = this.provider.reponses().rythme!;

  private readonly chemin = this.provider.chemin;
  /** No page has asked how often. */
  protected readonly isRythmeSeul = !!this.provider.getRythmeSeul(this.type);
  protected readonly tag = {
    name: 'choix_dispositifs',
    chapter1: 'versement',
    level2: 2,
    customVars: { site: { 1: `[${TYPES[this.type]}]` } },
  };
  protected readonly titre =
    'versement#ui.page.versement.choix_dispositif.title' +
    (this.rythme.periodicite ? `1.vvp.${this.rythme.periodicite.toLowerCase().slice(0, -2)}` : '');

  // The typed amounts

  private readonly saisi = signal<Record<string, MontantTape | undefined>>(
    Object.fromEntries((this.provider.reponses().montants ?? []).map((montant) => [montant.code, montant])),
  );
  protected readonly saisies = computed(() =>
    this.provider.plans().map((plan): SaisiePlan => {
      const choix = this.provider.getChoixDeductible(plan);
      const { montant = 0, deductible } = this.saisi()[plan.codeDispositifMetier] ?? {};
      const choisi = { plan, deductible: choix.length > 1 ? deductible : choix.at(0) };
      return { ...choisi, montant, choix, minimum: this.provider.getMinimum(choisi) };
    }),
  );
  protected readonly total = computed(() => getTotalSaisi(this.saisies()));
  protected readonly plafond = computed(() => this.offre.plafond('AUTORISE_SAISIE'));
  protected readonly suivi = new SuiviFrais((code, demande) =>
    this.provider.getFrais(this.saisies().find(({ plan }) => plan.codeDispositifMetier === code)!.plan, demande),
  );

  protected readonly defaut = computed(() => getDefautMontants(this.saisies(), this.plafond()));
  /** A closed plan could be open, and a fund missing. */
  protected readonly isSansFonds = computed(() => this.offre.isSansFonds(this.rythme.idEntreprise));
  protected readonly raison = computed(() => {
    if (this.isSansFonds()) return 'ui.component.inconnus.raison';
    if (!this.isPret()) return 'ui.component.chargement';
    if (this.defaut()) return RAISON + this.defaut();
    const etats = Object.values(this.suivi.frais()).map((frais) => frais?.etat);
    if (etats.includes('echec')) return `${RAISON}frais_echec`;
    return etats.includes('attente') ? `${RAISON}frais` : '';
  });

  // Help for the choice

  private readonly abondement = computed(() =>
    this.offre.getAbondement(this.rythme.idEntreprise, this.provider.plans()),
  );
  protected readonly optimisation = rxResource({
    params: () => this.abondement() === 'chiffre' || undefined,
    stream: () => this.offre.getProposes(this.rythme.idEntreprise, this.type).pipe(timeout(PATIENCE)),
  });
  /** What is proposed stands above the amounts, and would move them under the saver's finger. Once there, they stay. */
  protected readonly isPret = linkedSignal<boolean, boolean>({
    source: () => !this.optimisation.isLoading(),
    computation: (isRepondu, avant) => isRepondu || !!avant?.value,
  });
  /** Asked for again below the amounts, what is proposed comes there. */
  protected readonly isTardive = signal(false);
  protected readonly proposes = computed(() =>
    this.optimisation.hasValue() ? this.offre.getGagnables(this.rythme.idEntreprise, this.optimisation.value()) : [],
  );
  /** What this page does without. The ones before have told what savings plans don't need. */
  protected readonly inconnus = computed(() => {
    const isTout = this.type !== 'versement-es' || this.isSansFonds() || this.chemin.isPremiere();
    const isSansAjout = this.abondement() === 'inconnu' || !!this.optimisation.error();
    return [...new Set([...(isTout ? this.offre.inconnus() : []), ...(isSansAjout ? [ABONDEMENT_INCONNU] : [])])];
  });
  protected reessayer() {
    if (!this.proposes().length) this.isTardive.set(true);
    this.offre.reessayer().subscribe();
    this.optimisation.reload();
  }
  /** Plans on the page that a payment is proposed for. */
  private readonly plansProposes = computed(() =>
    this.proposes().map((propose) => ({
      propose,
      plan: this.provider
        .plans()
        .find(({ listDispos }) => listDispos.some(({ idDispositif }) => idDispositif === propose.idDispositif)),
    })),
  );
  /**
   * What earns all that the employer still adds: more earns nothing more. Where other plans earn a part of it, nobody knows
   * what this one would earn alone.
   */
  protected getAbonde(plan: DispositifMetier) {
    const proposes = this.plansProposes();
    const isSeul = this.rythme.frequence === 'unique' && proposes.every((un) => un.plan === plan);
    return isSeul ? getSomme(proposes.map(({ propose }) => propose.mtVersement)) : 0;
  }
  /** Not for regular payments: the amount is that of a whole year. */
  protected readonly offersRemplir = computed(
    () => this.rythme.frequence === 'unique' && this.plansProposes().every(({ plan }) => plan),
  );
  protected readonly faq = computed(() =>
    [
      ...new Set([
        ...this.provider.plans().map(({ faqEgain }) => faqEgain),
        ...(this.proposes().length ? ['ZARV_ABO'] : []),
      ]),
    ].join(','),
  );
  private readonly deduits = toSignal(this.getDejaDeduit());
  /** Payments of this year that are deducted already: of interest once a payment may be. */
  protected readonly dejaDeduit = computed(() => {
    const isPourRetraite = getSaisies(this.saisies()).some(({ plan }) => getFamille(plan) === 'er');
    return this.type === 'versement-er' || isPourRetraite ? this.deduits() : 0;
  });

  protected readonly pending = signal(false);
  protected readonly failed = signal(false);
  protected readonly refus = signal<RefusContrat | undefined>(undefined);

  constructor() {
    this.provider.flux.retenir('montants', this.saisi);
    inject(DestroyRef).onDestroy(() => this.suivi.arreter());
    effect(() => {
      for (const { plan, montant, deductible } of this.saisies()) {
        const demande = { montant, deductible };
        untracked(() => this.suivi.suivre(plan.codeDispositifMetier, isPayant(plan, demande) ? demande : undefined));
      }
    });
  }

  private getDejaDeduit() {
    if (this.type === 'versement-es') return of(0);
    const fiscalite = inject(DonneesFiscalesProvider);
    return fiscalite.getOperationByYear(getAujourdhui().getUTCFullYear()).pipe(
      map((operations) => fiscalite.getAmountVVDF(operations)),
      catchError(() => of(0)),
    );
  }

  protected changer({ codeDispositifMetier: code }: DispositifMetier, saisie: MontantTape) {
    const saisi = this.saisi();
    this.remplacer({ ...saisi, [code]: { ...saisi[code], ...saisie } });
  }

  /** A contract's answer was about other amounts. */
  private remplacer(saisi: Record<string, MontantTape | undefined>) {
    this.refus.set(undefined);
    this.saisi.set(saisi);
  }

  /** Fills in the payment that earns the largest top-up. A retirement contract is paid into alone: it is emptied. */
  protected remplir() {
    const contrats = this.provider.plans().filter(({ isContrat }) => isContrat);
    const vides = Object.fromEntries(contrats.map(({ codeDispositifMetier: code }) => [code, undefined]));
    const proposes: Record<string, MontantTape> = {};
    for (const { propose, plan } of this.plansProposes()) {
      const code = plan!.codeDispositifMetier;
      const montant = getSomme([proposes[code]?.montant, propose.mtVersement]);
      proposes[code] = { ...this.saisi()[code], montant };
    }
    this.remplacer({ ...this.saisi(), ...vides, ...proposes });
  }

  /** A retirement contract is paid into alone: the saver says which amounts stay. */
  protected readonly groupes = computed(() => {
    const remplies = getSaisies(this.saisies()).map(({ plan }) => plan);
    const autres = remplies.filter(({ isContrat }) => !isContrat);
    const contrats = remplies.filter(({ isContrat }) => isContrat).map((plan) => [plan]);
    return [...contrats, ...(autres.length ? [autres] : [])].map((plans) => ({
      codes: plans.map(({ codeDispositifMetier }) => codeDispositifMetier),
      plans: [...new Set(plans.map(({ nom }) => nom))].join(', '),
    }));
  });
  protected garder(codes: readonly string[]) {
    this.remplacer(Object.fromEntries(codes.map((code) => [code, this.saisi()[code]])));
  }

  protected async next() {
    if (this.raison() || this.pending()) return;
    const montants = getSaisies(this.saisies()).map(({ plan, montant, deductible }): MontantPlan => {
      const frais = this.suivi.frais()[plan.codeDispositifMetier];
      return {
        code: plan.codeDispositifMetier,
        montant,
        frais: frais?.etat === 'connu' ? frais.frais : 0,
        ...(deductible !== undefined && { deductible }),
      };
    });
    this.pending.set(true);
    this.failed.set(false);
    try {
      await this.continuer(montants, await this.presence.attendre(this.provider.loadContrats(montants)));
    } catch {
      this.failed.set(true);
    } finally {
      this.pending.set(false);
    }
  }

  private async continuer(montants: MontantPlan[], inits: Record<string, InitVersementPer>) {
    const refus = montants
      .filter(({ code }) => code in inits)
      .map(({ code, montant }) => getRefusContrat(inits[code], this.rythme, montant))
      .find(Boolean);
    this.refus.set(refus);
    if (refus) return;
    this.provider.flux.repondre({ montants });
    this.provider.repartirSeuls();
    await this.chemin.avancer();
  }
}
