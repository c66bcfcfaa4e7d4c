import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import {
  cleSeuil,
  getMaximum,
  getMaximumPlan,
  getPartsAffichees,
  getSaisi,
  isTropFaible,
  limiter,
  type PlanRachat,
  type SaisieCarte,
  type Seuils,
  TOUT_PILOTE,
} from '../ordre';
import { type FondsEligible } from '@app/core/rachat';
import { getReste, getSomme } from '@app/core/utils/money';
import { ChampMontantComponent } from '@app/shared/champs/champ-montant.component';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { PhraseSeuilComponent } from '@app/shared/flux/phrase-seuil.component';
import { type SeuilDialogData, type SeuilFond } from '@app/shared/flux/seuil-dialog.component';
import { FichesFondsService } from '@app/shared/fonds/fiche-fond/fiches-fonds.service';
import { PerfPasseesComponent } from '@app/shared/fonds/perf-passees.component';
import { RiskBulletComponent } from '@app/shared/fonds/risk-bullet.component';
import { QuestionsFrequentesComponent } from '@app/shared/messages/questions-frequentes/questions-frequentes.component';
import { TradComponent, TranslatePipe } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { tagRachat } from '../tag';
import { RachatProvider } from '../rachat.provider';

/** A fund, or a piloted plan as a whole, of which the saver can take something. */
interface Ligne {
  plan: PlanRachat;
  cle: string;
  libelle: string;
  /** Absent for a piloted plan. */
  fonds?: FondsEligible;
  max: number;
}

/** How much of each fund of one plan? What is typed counts once it is confirmed. */
@Component({
  selector: 'app-rachat-saisie-detail',
  imports: [
    PerfPasseesComponent,
    QuestionsFrequentesComponent,
    RiskBulletComponent,
    ChampMontantComponent,
    EtapeComponent,
    FormatPipe,
    NgTemplateOutlet,
    PhraseSeuilComponent,
    TradComponent,
    TranslatePipe,
  ],
  templateUrl: './saisie-detail.component.html',
  styles: `
    .ligne {
      display: grid;
      gap: var(--e2);
      padding: var(--e4) 0;
      border-top: 1px solid var(--trait);
    }
    .ligne:first-of-type {
      border-top: 0;
    }
    .montants {
      display: grid;
      grid-template-columns: minmax(0, 220px) auto;
      align-items: center;
      gap: var(--e1) var(--e2);
      padding-left: 36px;
    }
    .montants > .note,
    .montants > .bouton {
      grid-column: 1 / -1;
      justify-self: start;
    }
  `,
})
export class RachatSaisieDetailComponent {
  private readonly router = inject(Router);
  private readonly dialogs = inject(Dialogs);
  private readonly query = inject(ActivatedRoute).snapshot.queryParamMap;
  protected readonly fiches = inject(FichesFondsService);
  protected readonly provider = inject(RachatProvider);
  protected readonly tag = tagRachat('choix_montant_manuel_placements');

  private readonly isEdition = !!this.query.get('edition');
  protected readonly carte = computed(() => this.provider.cartes().find(({ code }) => code === this.query.get('code')));
  protected readonly isSeule = computed(() => this.provider.cartes().length < 2);
  protected readonly isTotal = this.provider.retrait().choix !== 'PARTIEL';
  protected readonly saisie = signal<SaisieCarte>(
    this.provider.retrait().saisies[this.query.get('code') ?? ''] ?? { plans: {} },
  );
  protected readonly seuils = signal<Seuils>(this.provider.retrait().seuils);
  protected readonly pending = signal(false);
  protected readonly failed = signal(false);

  protected readonly blocs = computed(() =>
    (this.carte()?.plans ?? [])
      .map((plan) => ({ plan, lignes: this.getLignes(plan).filter(({ max }) => max > 0) }))
      .filter(({ lignes }) => lignes.length),
  );
  private readonly lignes = computed(() => this.blocs().flatMap(({ lignes }) => lignes));
  protected readonly total = computed(() => (this.isTotal ? (this.carte()?.max ?? 0) : getSaisi(this.saisie())));
  protected readonly reste = computed(() => getReste(this.carte()?.max ?? 0, [this.total()]));

  /** Some of the plan is available already, and some is not. */
  protected readonly peutGarderDispo = computed(() => {
    const fonds = (this.carte()?.plans ?? []).flatMap((plan) => plan.fonds);
    const isMixte = fonds.some(({ mtBrutDispo }) => mtBrutDispo) && fonds.some(({ mtBrutIndispo }) => mtBrutIndispo);
    return !this.isTotal && this.provider.avoirs() === 'INDISPO' && isMixte;
  });

  protected readonly raison = computed(() => {
    if (!this.carte()) return 'rachat#ui.page.rachat.raison.plan_absent';
    if (this.isTotal) return '';
    const prises = this.lignes().filter((ligne) => this.isPrise(ligne));
    if (prises.some((ligne) => !this.montantOf(ligne))) return 'rachat#ui.page.rachat.raison.montant_vide';
    if (prises.some((ligne) => this.isTropFaible(ligne))) return 'rachat#ui.page.rachat.raison.montant_faible';
    return prises.length || !this.isSeule() ? '' : 'rachat#ui.page.rachat.raison.montant';
  });
  protected readonly retour = computed(() => {
    if (this.isEdition) return '/rachat/recap';
    return this.isSeule() && !this.isTotal ? '/rachat/choix-remboursement' : '/rachat/saisie';
  });
  protected readonly numero = computed(() =>
    this.provider.numero(this.isTotal ? 'choix-remboursement' : this.isSeule() ? 'saisie-detail' : 'saisie'),
  );

  private getLignes(plan: PlanRachat): Ligne[] {
    const [avoirs, { sansDispo }] = [this.provider.avoirs(), this.saisie()];
    const { libelleDispositif: libelle } = plan;
    if (plan.isPilote && !this.isTotal)
      return [{ plan, cle: TOUT_PILOTE, libelle, max: getMaximumPlan(plan, avoirs, sansDispo) }];
    return plan.fonds.map((fonds) => ({
      plan,
      cle: fonds.idFonds,
      libelle: fonds.libelleFonds,
      fonds,
      max: getMaximum(fonds, avoirs, sansDispo),
    }));
  }

  protected idOf = ({ plan, cle }: Ligne) => `${plan.idDispositif}-${cle}`;
  protected montantOf = ({ plan, cle, max }: Ligne) =>
    this.isTotal ? max : this.saisie().plans[plan.idDispositif]?.[cle] || undefined;
  protected isPrise = ({ plan, cle }: Ligne) => cle in (this.saisie().plans[plan.idDispositif] ?? {});
  protected isToutPris = (lignes: Ligne[]) => lignes.every((ligne) => this.isPrise(ligne));
  protected isTropFaible = (ligne: Ligne) => !!ligne.fonds && isTropFaible(this.montantOf(ligne) ?? 0, ligne.fonds);
  protected partsOf = (ligne: Ligne) =>
    ligne.fonds &&
    getPartsAffichees(this.montantOf(ligne) ?? 0, ligne.fonds, this.provider.avoirs(), this.saisie().sansDispo);

  /** A line starts with all that it has. */
  protected async prendre(ligne: Ligne, isPrise: boolean) {
    this.changer(ligne, isPrise ? ligne.max : undefined);
    const { fonds } = ligne;
    if (isPrise && fonds && !(await this.provider.accepter(fonds))) this.changer(ligne, undefined);
  }

  /** One notice after the other, each about its own fund. */
  protected async prendreTout(lignes: Ligne[], isPris: boolean) {
    for (const ligne of lignes) if (this.isPrise(ligne) !== isPris) await this.prendre(ligne, isPris);
  }

  /** Without an amount the line is not taken; an empty field leaves it taken, with nothing yet. */
  protected changer({ plan, cle }: Ligne, montant: number | undefined) {
    this.saisie.update((saisie) => {
      const { [cle]: _avant, ...autres } = saisie.plans[plan.idDispositif] ?? {};
      const montants = montant === undefined ? autres : { ...autres, [cle]: montant };
      return { ...saisie, plans: { ...saisie.plans, [plan.idDispositif]: montants } };
    });
  }

  protected garderDispo(sansDispo: boolean) {
    const { plans = [] } = this.carte() ?? {};
    this.saisie.update((saisie) => limiter({ ...saisie, sansDispo }, plans, this.provider.avoirs()));
  }

  protected seuilOf = ({ plan, fonds }: Ligne) => fonds && this.provider.getSeuil(plan, fonds, this.seuils());
  protected peutAttendre = (ligne: Ligne) =>
    !!ligne.fonds && (this.isTotal || this.isPrise(ligne)) && this.provider.peutAttendre(ligne.plan, ligne.fonds);

  protected async openSeuil(ligne: Ligne) {
    const { SeuilDialogComponent } = await import('@app/shared/flux/seuil-dialog.component');
    const data: SeuilDialogData = {
      instruments: ligne.fonds?.instrumentsDeclenchement ?? [],
      seuil: this.seuilOf(ligne),
      vl: this.fondsTenu(ligne)?.vl,
    };
    const reponse = await this.dialogs.open<SeuilFond | 'supprimer'>(SeuilDialogComponent, { data });
    if (!reponse) return;
    const cle = cleSeuil(ligne.plan.idDispositif, ligne.fonds!.idFonds);
    const { [cle]: _avant, ...autres } = this.seuils();
    if (reponse === 'supprimer') return this.seuils.set(autres);
    const { id, type, sensPlancher = false } = reponse.instrument;
    this.seuils.set({
      ...autres,
      [cle]: { seuil: reponse.seuil, idInstrumentDeclenchement: id, type, sensPlancher },
    });
  }

  protected async next() {
    const code = this.carte()?.code;
    if (!code || this.raison() || this.pending()) return;
    this.pending.set(true);
    this.failed.set(false);
    try {
      this.garder(code);
      if (this.isEdition) await this.router.navigateByUrl('/rachat/recap');
      else if (this.isTotal || !this.isSeule()) await this.router.navigateByUrl('/rachat/saisie');
      else await this.provider.avancerApresMontants('saisie-detail');
    } catch {
      this.failed.set(true);
    } finally {
      this.pending.set(false);
    }
  }

  /** Where the money goes does not depend on how much it is. */
  private garder(code: string) {
    const { saisies, reglement } = this.provider.reponses();
    const saisie = { ...saisies, [code]: this.saisie() };
    this.provider.flux.repondre({
      ...(!this.isTotal && { saisies: saisie }),
      seuils: this.seuils(),
      ...(reglement && { reglement }),
    });
  }

  /** Plans under the law of 2019 have questions of their own, for each pocket. */
  protected readonly faq = computed(() => {
    const plan = this.carte()?.plans.find(({ flagDeployePacte, naturePoche }) => flagDeployePacte && naturePoche);
    return plan && `ZARV_REMB_PACTE_VEK_${plan.naturePoche}`;
  });

  protected fondsTenu = ({ plan, fonds }: Ligne) =>
    this.provider
      .plansTenus()
      ?.find(({ idDispositif }) => idDispositif === plan.idDispositif)
      ?.positionsSalarieFondsDto.find(({ idFonds }) => idFonds === fonds?.idFonds);

  protected pocheOf = ({ naturePoche = '' }: PlanRachat) => (['ES', 'CO'].includes(naturePoche) ? naturePoche : 'VV');
  protected somme = (lignes: Ligne[]) => getSomme(lignes.map(({ max }) => max));
}
