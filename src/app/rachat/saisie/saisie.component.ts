import { NgTemplateOutlet } from '@angular/common';
import {
  afterEveryRender,
  afterNextRender,
  Component,
  computed,
  ElementRef,
  inject,
  Injector,
  signal,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router, Scroll } from '@angular/router';
import { ConfigProvider } from '@app/core/config/config.provider';
import { getPoche, isDeduite, type Seuil } from '@app/core/dispositifs';
import { getImpotPoche } from '@app/core/rachat/impot';
import { groupBy } from '@app/core/utils/lists';
import { calculPartsWithPrecision, getArrondisInf, getReste, getSomme } from '@app/core/utils/money';
import { getRaisonRepartition, getReparti, type Repartition } from '@app/core/utils/repartition';
import { parTranches } from '@app/core/utils/tranches';
import { CartesChoixComponent } from '@app/shared/champs/cartes-choix.component';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { PhraseSeuilComponent } from '@app/shared/flux/phrase-seuil.component';
import { RepartitionComponent } from '@app/shared/flux/repartition/repartition.component';
import { type SeuilDialogData } from '@app/shared/flux/seuil-dialog.component';
import { FichesFondsService } from '@app/shared/fonds/fiche-fond/fiches-fonds.service';
import { PerfPasseesComponent } from '@app/shared/fonds/perf-passees.component';
import { RiskBulletComponent } from '@app/shared/fonds/risk-bullet.component';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { TradComponent, TranslatePipe } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { delay, filter } from 'rxjs';
import { cleOf, getLignesAvoirs, getMaximumPlan, type LigneAvoirs, limiter, type PlanRachat } from '../avoirs';
import { getSeuil, toSeuilRachat } from '../ordre';
import { RachatProvider } from '../rachat.provider';
import { type ChoixRachat } from '../reponses';
import { tagRachat } from '../tag';
import { EffetEvenementComponent } from '../effet-evenement.component';
import { PocheComponent } from './poche.component';
import { ProfilRisquePipe } from '@app/shared/fonds/profil-risque.pipe';

/** A piloted plan is sold as a whole. */
const getVendus = ({ plan, fonds }: LigneAvoirs) => (fonds ? [fonds] : plan.fonds);
const getSupport = (ligne: LigneAvoirs) => ({ ...getVendus(ligne)[0], aLire: getVendus(ligne) });

/** All of it, or how much of each fund? `code` opens the page at a plan; with `edition` it leads back to the recap. */
@Component({
  selector: 'app-rachat-saisie',
  imports: [
    CartesChoixComponent,
    EffetEvenementComponent,
    EtapeComponent,
    FormatPipe,
    InconnusComponent,
    NgTemplateOutlet,
    PerfPasseesComponent,
    PhraseSeuilComponent,
    PocheComponent,
    RepartitionComponent,
    RiskBulletComponent,
    TradComponent,
  ],
  templateUrl: './saisie.component.html',
  styles: `
    details li > :first-child {
      flex: 1 1 7em;
    }
    .detail {
      flex: 1 1 100%;
    }
    .liens {
      display: flex;
      flex-wrap: wrap;
      gap: 0 var(--e4);
      text-align: left;
    }
  `,
})
export class RachatSaisieComponent {
  private readonly profils = inject(ProfilRisquePipe);
  private readonly router = inject(Router);
  private readonly injector = inject(Injector);
  private readonly dialogs = inject(Dialogs);
  private readonly translate = inject(TranslatePipe);
  private readonly format = inject(FormatPipe);
  private readonly query = inject(ActivatedRoute).snapshot.queryParamMap;
  private readonly edition = inject(ConfigProvider).edition;
  protected readonly fiches = inject(FichesFondsService);
  protected readonly provider = inject(RachatProvider);

  private readonly cartes = this.provider.eligibles.cartes();
  private readonly premiere = this.cartes.find(({ code }) => code === this.query.get('code')) ?? this.cartes.at(0);
  protected readonly tag = tagRachat('choix_remboursement', this.premiere?.plans[0].codeRegroupement);

  private readonly retenu = this.provider.reponses().retrait;
  protected readonly isEdition = !!this.query.get('edition');
  protected readonly choix = signal<ChoixRachat | undefined>(
    this.query.get('code') ? 'PARTIEL' : (this.retenu?.choix ?? undefined),
  );
  protected readonly sansDispo = signal(!!this.retenu?.sansDispo);
  protected readonly seuils = signal((this.choix() === this.retenu?.choix && this.retenu?.seuils) || {});
  protected readonly pending = signal(false);
  protected readonly failed = signal(false);

  protected readonly lignes = computed(() => {
    const isPartiel = this.choix() === 'PARTIEL';
    const plans = this.provider.eligibles.cartes().flatMap(({ plans }) => plans);
    return getLignesAvoirs(
      plans.filter((plan) => this.choix() !== 'TOTAL-VVDF' || !isDeduite(plan)),
      this.provider.eligibles.avoirs(),
      isPartiel && this.sansDispo(),
    );
  });
  /** Each pocket of a plan stands for itself. */
  protected readonly lignesSaisies = computed(() => {
    const lignes = this.lignes().map((ligne) => ({
      ...ligne,
      libelle: ligne.fonds?.libelleFonds ?? this.profils.nommer(ligne.plan.profilDeRisque),
      detail: this.getDetail(ligne),
      pilotage: this.getPilotage(ligne),
      groupe: this.getGroupe(ligne.plan),
    }));
    return Object.values(groupBy(lignes, 'groupe')).flat();
  });
  /** What each plan gives, where there are several. */
  protected readonly parGroupe = computed(() => {
    const groupes = Object.entries(groupBy(this.lignesSaisies(), 'groupe'));
    const montants = groupes.map(([groupe, lignes]) => {
      const pris = getSomme(lignes.map(({ cle }) => this.montants()[cle]));
      return [groupe, { pris, montant: getSomme(lignes.map(({ max }) => max)) }] as const;
    });
    return new Map(groupes.length > 1 ? montants : []);
  });
  /** By ear the heading is far from its links. */
  protected nommer = ({ libelle, groupe }: { libelle: string; groupe: string }) =>
    this.parGroupe().size ? `${libelle}, ${groupe}` : libelle;
  /** The list of what is sold is drawn once it is opened. */
  protected readonly isListeVue = signal(false);
  private readonly dessinees = parTranches(computed(() => (this.isListeVue() ? this.lignesSaisies() : [])));
  protected readonly blocs = computed(() => Object.values(groupBy(this.dessinees(), 'groupe')));
  protected readonly repartition = signal<Repartition>({
    unite: 'euros',
    lignes: limiter(this.retenu?.montants ?? {}, this.lignes()),
  });

  /** The amounts before the box was ticked, and then. */
  private readonly avantCase = signal<Record<'saisies' | 'remplies', Repartition['lignes']>>({
    saisies: {},
    remplies: {},
  });

  private readonly montants = computed(() => limiter(this.repartition().lignes, this.lignes()));
  /** What of all would be taxed with the income. */
  private readonly imposables = computed(() => this.provider.getOrdre({ choix: 'TOTAL' }).imposable);
  /** What this choice comes to. */
  protected readonly ordre = computed(() => {
    const choix = this.choix();
    const retrait = { montants: this.montants(), sansDispo: this.sansDispo(), seuils: this.seuils() };
    return choix && this.provider.getOrdre({ choix, ...retrait });
  });
  protected readonly impots = computed(() => {
    const { impots = '', imposable = 0 } = this.ordre() ?? {};
    return impots && { key: impots, interpolation: { montant: this.format.transform(imposable, 'amount') } };
  });
  protected readonly offres = computed(() => {
    const total = this.provider.eligibles.max();
    const plans = this.provider.eligibles.plans().filter(isDeduite);
    const deduit = getSomme(plans.map((plan) => getMaximumPlan(plan, this.provider.eligibles.avoirs())));
    const sans = getReste(total, [deduit]);
    // Who left them would lose what the event releases free of tax.
    const isImpose = deduit > 0 && this.imposables() === deduit;
    const tous = this.provider.eligibles.cartes().flatMap((carte) => carte.plans);
    const carte = (valeur: ChoixRachat, text: string, montant?: number, pris: readonly PlanRachat[] = []) => {
      // Who comes from the page of one plan may think of that one alone.
      const noms = [...new Set(pris.map(({ nom }) => nom))];
      return {
        valeur,
        text: `rachat#ui.page.rachat.choix_remboursement.${text}`,
        montant,
        detail: noms.length > 1 ? 'rachat#ui.page.rachat.choix_remboursement.plans' : undefined,
        valeurs: { plans: this.format.transform(noms, 'noms') },
      };
    };
    const sansDeduits = tous.filter((plan) => !isDeduite(plan));
    return [
      carte('TOTAL', 'eparne_total', total, tous),
      ...(isImpose && sans > 0 ? [carte('TOTAL-VVDF', 'eparne_total_vvdf', sans, sansDeduits)] : []),
      carte('PARTIEL', 'eparne_partiel'),
    ];
  });

  /** A part of the savings is available already, and a part is not. */
  protected readonly peutGarderDispo = computed(() => {
    const fonds = this.provider.eligibles.plans().flatMap((plan) => plan.fonds);
    const isMixte = fonds.some(({ mtBrutDispo }) => mtBrutDispo) && fonds.some(({ mtBrutIndispo }) => mtBrutIndispo);
    return this.provider.eligibles.avoirs() === 'INDISPO' && isMixte;
  });

  protected readonly raison = computed(() => {
    if (!this.choix()) return 'rachat#ui.page.rachat.raison.choix';
    return this.choix() === 'PARTIEL' ? getRaisonRepartition(undefined, this.repartition(), this.lignesSaisies()) : '';
  });

  constructor() {
    // Who comes from the last page to change the amount, and goes back, leaves it as it was.
    if (!this.isEdition && !this.query.get('code')) {
      this.provider.flux.retenir('retrait', this.choix, this.sansDispo, this.seuils, this.repartition, this.avantCase);
      this.repartition.update((saisie) => ({ ...saisie, lignes: limiter(saisie.lignes, this.lignes()) }));
    }
    const ligne = this.lignes().find(({ plan }) => plan.codeDispositifMetier === this.query.get('code'));
    if (!ligne) return;
    const montrer = () => {
      const champ = document.getElementById(`montant-${ligne.cle}`);
      champ?.scrollIntoView({ block: 'center' });
      // A long list is drawn bit by bit.
      if (champ) dessins.destroy();
    };
    const dessins = afterEveryRender(montrer);
    // The router starts each page at its top.
    this.router.events
      .pipe(
        filter((event) => event instanceof Scroll),
        delay(0),
        takeUntilDestroyed(),
      )
      .subscribe(montrer);
  }

  protected getImpot(plan: PlanRachat) {
    const isGarde = this.choix() === 'PARTIEL' && this.sansDispo();
    return getImpotPoche(plan, this.provider.deblocages.base()?.codeSousMotif, isGarde);
  }
  /** A pocket among others has the name under which the last page sells it; one alone says what it is. */
  private getGroupe({ nom, nomExact, ...plan }: PlanRachat) {
    if (nomExact !== nom || !plan.flagDeployePacte || !plan.naturePoche) return nomExact;
    return `${nom} · ${this.translate.transform(`rachat#ui.page.rachat.saisie_detail.poche.${getPoche(plan)}`)}`;
  }

  /** A piloted plan is one line. */
  private getPilotage({ fonds }: LigneAvoirs) {
    return fonds ? '' : this.translate.transform('rachat#ui.page.rachat.saisie_detail.pilote');
  }

  private getDetail(ligne: LigneAvoirs) {
    const { max, dispo } = ligne;
    const classe = Number(this.tenuOf(ligne)?.SRRI);
    const isToutDispo = this.provider.eligibles.debloque() && dispo === max;
    const texte = (cle: string, valeurs = {}) => this.translate.transform(`rachat#ui.page.rachat.${cle}`, valeurs);
    return [
      texte(`saisie.${isToutDispo ? 'tout_dispo' : 'montant_eligible'}`, {
        montant: this.format.transform(max, 'amount'),
      }),
      this.provider.eligibles.debloque() &&
        dispo &&
        !isToutDispo &&
        texte('avoirs_elig.dont_dispo', { montant: this.format.transform(dispo, 'amount') }),
      classe && this.translate.transform('ui.component.fiche_fond.niveau_risque', { classe }),
      this.getPilotage(ligne),
    ]
      .filter(Boolean)
      .join('. ');
  }

  private readonly avant = viewChild<ElementRef<HTMLElement>>('avant');
  /**
   * A price was set for the money that was taken then. The first amount that is asked for now comes into sight, but for
   * what is asked, or explained, before it.
   */
  protected choisir(choix: ChoixRachat) {
    if (choix !== this.choix()) this.seuils.set({});
    this.choix.set(choix);
    if (choix !== 'PARTIEL') return;
    const cle = this.lignesSaisies().at(0)?.cle;
    const montrer = () => {
      document.getElementById(`montant-${cle}`)?.closest('li')?.scrollIntoView({ block: 'nearest' });
      this.avant()?.nativeElement.scrollIntoView({ block: 'nearest' });
    };
    afterNextRender(montrer, { injector: this.injector });
  }

  /**
   * Ticked, the box fills in all that the event frees, or leaves what was typed of that. Unticked, it gives back what stood there
   * before, but for the amounts that were typed anew.
   */
  protected garderDispo(sansDispo: boolean) {
    const { lignes } = this.repartition();
    const { saisies, remplies } = this.avantCase();
    this.sansDispo.set(sansDispo);
    let voulues = lignes;
    if (sansDispo) {
      // What was typed may have been of available money alone.
      const isVide = !getSomme(Object.values(limiter(lignes, this.lignes())));
      if (isVide) voulues = Object.fromEntries(this.lignes().map(({ cle, max }) => [cle, max]));
      this.avantCase.set({ saisies: lignes, remplies: limiter(voulues, this.lignes()) });
    } else {
      const cles = Object.keys({ ...remplies, ...lignes }).filter((cle) => lignes[cle] !== remplies[cle]);
      voulues = { ...saisies, ...Object.fromEntries(cles.map((cle) => [cle, lignes[cle] ?? 0])) };
    }
    this.repartition.update((saisie) => ({ ...saisie, lignes: limiter(voulues, this.lignes()) }));
  }

  private readonly parCle = computed(() => new Map(this.lignesSaisies().map((ligne) => [ligne.cle, ligne])));
  protected ligneOf = (cle: string) => this.parCle().get(cle)!;
  private readonly tenus = computed(
    () =>
      new Map(
        this.provider.situation
          .plans()
          ?.flatMap(({ idDispositif, positionsSalarieFondsDto }) =>
            positionsSalarieFondsDto.map((fonds) => [cleOf(idDispositif, fonds.idFonds), fonds]),
          ),
      ),
  );
  protected tenuOf = ({ plan, fonds }: LigneAvoirs) =>
    fonds && this.tenus().get(cleOf(plan.idDispositif, fonds.idFonds));
  /** The parts that the typed amount stands for. */
  protected getParts = ({ cle, fonds, nbParts = 0, max }: LigneAvoirs) =>
    fonds && calculPartsWithPrecision(this.montants()[cle] ?? 0, nbParts, max, fonds, getArrondisInf);

  /** The order can wait for a price of the fund. A piloted plan is sold as a whole. */
  protected peutAttendre = ({ cle, plan, fonds }: LigneAvoirs) =>
    this.edition.hasSeuils &&
    !plan.isPilote &&
    !!fonds?.flagOrdreConditionnel &&
    !!fonds.instrumentsDeclenchement?.length &&
    (this.choix() !== 'PARTIEL' || !!this.repartition().lignes[cle]);
  protected seuilOf = ({ plan, fonds }: LigneAvoirs) => fonds && getSeuil(plan, fonds, this.seuils());
  protected readonly hasSeuils = computed(() => this.lignes().some(this.peutAttendre));

  protected async openSeuil(ligne: LigneAvoirs) {
    const { plan, fonds } = ligne;
    const data: SeuilDialogData = {
      instruments: fonds?.instrumentsDeclenchement ?? [],
      seuil: this.seuilOf(ligne),
      vl: this.tenuOf(ligne)?.vl,
      fin: this.provider.deblocages.finAttente(),
      chapter1: 'retrait',
    };
    const reponse = await this.dialogs.open<Seuil | 'supprimer'>(
      import('@app/shared/flux/seuil-dialog.component').then((m) => m.SeuilDialogComponent),
      { data },
    );
    if (!reponse) return;
    const cle = cleOf(plan.idDispositif, fonds!.idFonds);
    const { [cle]: _avant, ...autres } = this.seuils();
    if (reponse === 'supprimer') return this.seuils.set(autres);
    this.seuils.set({ ...autres, [cle]: toSeuilRachat(reponse) });
  }

  /** What is chosen, with its lines, once it can go on. */
  private getRetrait() {
    const choix = this.choix();
    if (!choix || this.raison()) return undefined;
    const isPartiel = choix === 'PARTIEL';
    const montants = isPartiel ? this.montants() : {};
    const prises = this.lignes().filter(({ cle }) => !isPartiel || montants[cle]);
    const voulu = isPartiel ? getReparti({ unite: 'euros', lignes: montants }) : getSomme(prises.map(({ max }) => max));
    return { prises, retrait: { choix, montants, sansDispo: this.sansDispo(), seuils: this.seuils(), voulu } };
  }

  /** The question that could not be asked comes before this page, which is found again as it is. */
  protected async reessayer() {
    const choisi = this.getRetrait();
    if (choisi) this.provider.garder(choisi.retrait);
    this.failed.set(false);
    await this.provider.partir(this.provider.reponses().depart!).catch(() => this.failed.set(true));
  }

  /** Nothing is taken from a fund, or a piloted plan, whose notice was refused. */
  private renoncer(refusee: LigneAvoirs) {
    if (this.choix() !== 'PARTIEL') return this.choix.set(undefined);
    const siennes = this.lignes().filter(
      (ligne) =>
        ligne.cle === refusee.cle || getVendus(ligne).some(({ idFonds }) => idFonds === refusee.fonds?.idFonds),
    );
    const vides = Object.fromEntries(siennes.map(({ cle }) => [cle, 0]));
    this.repartition.update((saisie) => ({ ...saisie, lignes: { ...saisie.lignes, ...vides } }));
  }

  /** Worked out once: each key that is pressed draws hundreds of lines. */
  protected readonly aLire = computed(
    () => new Set(this.lignes().flatMap((ligne) => (this.provider.isALire(getSupport(ligne)) ? ligne.cle : []))),
  );
  /** True once nothing stands against what would be sold. */
  protected async lire(ligne: LigneAvoirs) {
    const isSeul = this.choix() !== 'PARTIEL' || this.lignes().length === 1;
    const isAccepte = await this.provider.accepter({ ...getSupport(ligne), isSeul });
    if (isAccepte === false) this.renoncer(ligne);
    return isAccepte;
  }

  protected async next() {
    const choisi = this.getRetrait();
    if (!choisi || this.pending()) return;
    this.pending.set(true);
    this.failed.set(false);
    try {
      // Nothing goes on before the notice of each fund is known, and accepted.
      for (const ligne of choisi.prises) if (!(await this.lire(ligne))) return;
      await this.provider.retirer(choisi.retrait);
      await (this.isEdition ? this.provider.revenir() : this.provider.chemin.avancer());
    } catch {
      this.failed.set(true);
    } finally {
      this.pending.set(false);
    }
  }
}
