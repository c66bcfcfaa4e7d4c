import { DECLARATION_US } from '@app/core/individu';
import { computed, inject, Injectable } from '@angular/core';
import { Categorie } from '@app/core/alerte';
import { NewDispositifRequest } from '@app/core/dispositifs';
import { getFamille } from '@app/core/dispositifs/types';
import { getEchec } from '@app/core/envoi';
import { type EffetOrdre, Flux, getRisque, isGarantiePerdue, type OrdreSigne, type Texte } from '@app/core/flux';
import { GraphePiloteService } from '@app/core/fonds/graphe-pilote.service';
import { type Operation } from '@app/core/operation';
import { type ChoixEcheance } from '@app/core/operation/lettres';
import { ordresOuverts } from '@app/core/operation/ordres-ouverts';
import { AuthState, type CredentialOrSMSCode, hasDroit } from '@app/core/security';
import { addDaysToDate, getAujourdhui, getJour } from '@app/core/utils/dates';
import { getPrixMinimal, getReste, getSomme } from '@app/core/utils/money';
import { type LigneRepartition } from '@app/core/utils/repartition';
import { isBloque } from '@app/core/versement';
import { Store } from '@ngxs/store';
import { catchError, firstValueFrom, forkJoin, map, of, switchMap, throwError } from 'rxjs';
import { type Destination, getMinimumOffert, getOffresEcheance } from '../destinations';
import { type Enjeu, Lettre } from '../lettre';
import { type LettreProvider } from '../lettre.provider';
import { LettreService } from '../lettre.service';
import { PaiementLettre } from '../paiement';
import { ParcoursLettre } from '../parcours';
import {
  executer,
  getArrivees,
  getMontantsFonds,
  getNoteArrondi,
  getPhraseLettre,
  getRisques,
  type PrevisionLettre,
} from '../prevision';
import { type PlacementLettre, ReponseLettre, type ReponsesLettre } from '../reponse';
import { EffetProgrammesService } from '@app/shared/operation/effet-programmes.service';
import { BlocagePipe } from '@app/shared/texte/blocage.pipe';
import { TextesLettre } from '../textes-lettre';
import { getMontantsEcheance, getOrdreEcheance, getSujet } from './echeance';

export interface ReponsesEcheance extends ReponsesLettre {
  /** The euros that are paid out, and those that are kept. */
  souhait?: { rembourse: number; garde: number };
}

/** Staying available in the plan is a use like the others, without funds to choose. */
export const MAINTIEN = 'maintien';

/** A withdrawal has arrived by then. */
const JOURS_RETRAIT = 14;

/** Years for which savings are locked again in a plan that doesn't tell them. */
const ANS_REBLOCAGE = 5;

const USAGES = { reblocage: 'REINV', arbitrage: 'ARB' } as const;
type Usage = keyof typeof USAGES;

/** Savings that reach their legal maturity: kept available, paid out, locked again or moved. */
@Injectable()
export class EcheanceProvider implements LettreProvider<ChoixEcheance> {
  private readonly store = inject(Store);
  private readonly service = inject(LettreService);
  private readonly pilotage = inject(GraphePiloteService);
  private readonly textes = inject(TextesLettre);
  private readonly blocages = inject(BlocagePipe);
  private readonly reguliers = inject(EffetProgrammesService);

  readonly lettre: Lettre = new Lettre({
    page: 'amed',
    getEnjeu: () => this.getEnjeu(),
    // Without it nobody knows when the rest follows.
    getVendus: () => [this.fonds()?.idFonds ?? ''],
    // All of it can be paid out.
    isSansPlan: (operation) => !!getRemboursement(operation) && !this.reponse.reponses().souhait?.garde,
  });
  readonly reponse: ReponseLettre<ReponsesEcheance> = new ReponseLettre<ReponsesEcheance>(this.lettre, {
    flux: (nom) =>
      new Flux<ReponsesEcheance, OrdreSigne>(nom, { souhait: true, plans: true, proposee: false, fonds: true }),
    notices: Categorie.ARBITRAGE_FONDS_POPIN,
    destinations: () => this.destinations(),
    aPlacer: () => getReste(this.montant(), [this.rembourse()]),
    lignes: () => this.usages(),
  });
  readonly parcours: ParcoursLettre = new ParcoursLettre(this.lettre, this.reponse, {
    questions: () => this.questions(),
    pagePlans: 'saisie',
    getPageFonds: (plan) => {
      const operation = usageOf(plan);
      return this.lettre.adresse(`saisie/${plan.cle.slice(operation.length + 1)}`, { operation });
    },
    isPossible: () => {
      const { rembourse = 0, garde = this.montant() } = this.reponse.reponses().souhait ?? {};
      return getSomme([rembourse, garde]) === this.montant() && (!rembourse || !!this.remboursement());
    },
    canRecevoir: () => !!this.remboursement(),
    getCommande: ({ instructions = [] }) => getCommande(instructions.filter(({ statut }) => statut !== 'ANNULE')),
  });
  readonly paiement = new PaiementLettre(this.lettre, () => this.rembourse() > 0);
  readonly load = () => this.parcours.load();

  // The money that falls due

  private readonly echeance = computed(() => this.lettre.operation()?.specifiqueEcheanceLegale);
  private readonly collective = computed(() => this.lettre.operation()?.operationCollective);
  private readonly instructions = computed(() => this.lettre.operation()?.instructions ?? []);
  readonly montant = computed(() => getSomme([this.echeance()?.montantSource]));
  /** The plan in which the money is. */
  private readonly origine = computed(() =>
    this.lettre.tenus().find(({ idDispositif }) => idDispositif === this.collective()?.idDispositif1),
  );
  readonly nomOrigine = computed(() => this.origine()?.nom ?? this.collective()?.titreDispositif1 ?? '');
  private readonly fonds = computed(() =>
    this.origine()?.positionsSalarieFondsDto.find(
      ({ libelleFonds }) => libelleFonds === this.collective()?.libelleFonds1,
    ),
  );
  readonly tenu = computed(() => {
    const { SRRI, vlGarantie } = this.fonds() ?? {};
    return { montant: this.montant(), SRRI, vlGarantie };
  });
  /** The smallest part of its fund, or all where that is less: less can't be sold. */
  private readonly minimum = computed(() => {
    const prix = this.montant() / (this.echeance()?.nbPartsSource || Infinity);
    return Math.min(this.montant(), getPrixMinimal(prix, this.fonds()));
  });
  private getEnjeu(): Enjeu {
    const { libelleFonds1 = '', dateAttente } = this.collective() ?? {};
    const depuis = this.textes.format(dateAttente, 'date') ?? undefined;
    return {
      montant: this.montant(),
      lignes: [
        { key: 'amed#amed.details.plan', valeur: this.nomOrigine() },
        { key: 'amed#amed.details.fonds', valeur: libelleFonds1 },
        { key: 'amed#amed.details.depuis', valeur: depuis },
      ],
    };
  }

  readonly faq = computed(() => getSujet(this.origine() ?? {}, this.origine()?.libelleDispositifMetier ?? '', 'ARB'));
  /** Of what can be done with the kept money. */
  readonly faqUsages = computed(() => {
    const reblocage = this.destinations().find((plan) => usageOf(plan) === 'reblocage');
    const sujets = [
      ...(this.isMaintenable() ? [this.faq()] : []),
      ...(reblocage ? [getSujet(reblocage, reblocage.libelle, 'VV')] : []),
    ];
    return [...new Set(sujets)].join();
  });

  // The part that is paid out

  private readonly remboursement = computed(() => getRemboursement(this.lettre.operation()));
  private readonly ordres = this.store.selectSignal(ordresOuverts);
  /** Shortly before its deadline the letter pays as soon. */
  readonly plusTot = computed(() => {
    const { envoi = this.lettre.limite() ?? '', arrivee } = this.paiement.dates() ?? {};
    const isRetirable =
      !!this.remboursement() &&
      !!this.fonds()?.mtBrutDispo &&
      this.ordres().includes('rachat') &&
      (arrivee ?? envoi) > getJour(addDaysToDate(getAujourdhui(), JOURS_RETRAIT));
    // Nobody knows how long a cheque takes, or a bank abroad.
    return isRetirable ? `amed#amed.plus_tot${arrivee ? '' : '_sans_delai'}` : '';
  });
  readonly rembourse = computed(() => this.reponse.reponses().souhait?.rembourse ?? this.getRecuAvant());
  souhaiter(rembourse: number) {
    this.reponse.flux.repondre({ souhait: { rembourse, garde: getReste(this.montant(), [rembourse]) } });
  }
  /** As in the answer that was erased: all of it, whatever it is worth now, or the same euros. */
  private getRecuAvant() {
    const { lignes, recu } = this.reponse.efface();
    const isTout = lignes.some(({ type, pourcentage }) => type === 'RACH_TIT' && Number(pourcentage) === 100);
    return isTout ? this.montant() : Math.min(recu, this.montant());
  }
  /** What is kept finds a use; in its plan any amount can stay. */
  readonly moindres = computed(() => ({
    recu: this.minimum(),
    garde: this.isUsagesInconnus() ? 0 : Math.min(...this.usages().map(({ min = 0 }) => min)),
  }));
  /** Asked where both can be had: some letters offer no payment, some no way to keep the money. */
  private readonly isSouhaitDemande = computed(
    () => !!this.remboursement() && (this.usages().length > 0 || this.isUsagesInconnus()),
  );
  async commencer() {
    if (!this.isSouhaitDemande()) this.souhaiter(this.remboursement() ? this.montant() : 0);
    await this.parcours.commencer();
  }

  // The uses of the rest

  private readonly destinations = computed(() => {
    const { asReblocage, asArbitrage } = this.echeance() ?? {};
    // Money is locked again in one plan only.
    const reblocage = asReblocage ? this.getCibles('reblocage').slice(0, 1) : [];
    const cibles = [...reblocage, ...(asArbitrage ? this.getCibles('arbitrage') : [])];
    return cibles.filter((plan) => getMinimumOffert(plan) <= this.montant());
  });
  private getCibles(usage: Usage): Destination[] {
    const offres = getOffresEcheance(this.instructions(), USAGES[usage], this.lettre.dispositifs());
    return this.lettre.getDestinations(offres).map((plan) => ({
      ...plan,
      cle: `${usage}-${plan.cle}`,
      seuil: undefined,
      // Money that moves within savings stays available.
      blocage: usage === 'reblocage' || getFamille(plan) === 'er' ? (plan.blocage ?? ANS_REBLOCAGE) : 'disponible',
    }));
  }
  /** Some of them could not be asked for. */
  readonly isUsagesInconnus = computed(() => {
    const { asReblocage, asArbitrage } = this.echeance() ?? {};
    return this.lettre.isOffreInconnue() && !!(asReblocage || asArbitrage);
  });
  private readonly isMaintenable = computed(() => this.collective()?.optionDefautEcheanceLegale === 'MAINT_DISPO');
  private readonly usages = computed((): LigneRepartition[] => {
    if (this.isUsagesInconnus()) return [];
    const nommer = (usage: string, plan: string) => this.textes.dire(`amed#amed.usage.${usage}`, { plan });
    return [
      ...(this.isMaintenable()
        ? [{ cle: MAINTIEN, libelle: nommer(MAINTIEN, this.nomOrigine()), detail: this.direDisponible() }]
        : []),
      ...this.destinations().map((plan) => ({
        cle: plan.cle,
        // Who has retired finds it available there too.
        libelle: nommer(plan.blocage === 'disponible' ? 'arbitrage' : usageOf(plan), plan.nom),
        detail: this.blocages.transform(plan.blocage),
        min: Math.max(this.minimum(), getMinimumOffert(plan)),
      })),
    ];
  });
  /** As in the answer that was erased, else nothing changes until the saver wants it. */
  usagesParDefaut(): Record<string, number> {
    const avant = this.reponse.getPlansAvant();
    if (getSomme(Object.values(avant))) return avant;
    return this.isMaintenable() ? { [MAINTIEN]: this.reponse.aPlacer() } : {};
  }
  private direDisponible() {
    return this.blocages.transform('disponible');
  }
  /** All of it is available today. */
  getPertes(plans: Record<string, number>): Texte[] {
    return this.destinations().flatMap(({ cle, blocage }) => {
      if (!blocage || !isBloque(blocage) || !(plans[cle] > 0)) return [];
      const montant = this.textes.format(plans[cle], 'amount');
      return [this.blocages.getTexte('pire', blocage, { montant })];
    });
  }

  private readonly questions = computed(() => {
    const souhait = [...(this.isSouhaitDemande() ? [this.lettre.adresse('souhait')] : []), ...this.paiement.pages()];
    const plans = this.reponse.aPlacer() && this.usages().length !== 1 ? [this.lettre.adresse('saisie')] : [];
    return [
      ...(souhait.length ? [souhait] : []),
      ...(this.usages().length > 1 || plans.length ? [plans] : []),
      ...(this.destinations().length ? [this.parcours.pagesFonds()] : []),
      [this.lettre.adresse('validation')],
    ];
  });

  /** A plan that gets money is told its profile again. One that refuses it keeps what it has, and takes the money. */
  async avantSuite({ pilotes }: Destination, fonds: PlacementLettre['fonds']) {
    // An advisor without the right to only prepares the answer.
    if (!hasDroit(this.store.selectSnapshot(AuthState.authentication), 'individuOperation.valider')) return;
    const concernes = pilotes.filter(({ idDispositif }) =>
      fonds.some((fond) => fond.idDispositif === idDispositif && fond.montant > 0),
    );
    const envois = concernes.map(({ idDispositif, profilePilotageDto }) => {
      const { profilDeRisque = '', dateHorizonPlacement } = profilePilotageDto ?? {};
      const horizon = this.textes.format(dateHorizonPlacement, 'date', 'MM/yyyy') ?? undefined;
      return this.pilotage
        .putOptionsPilotage(idDispositif, { profil: profilDeRisque, horizon })
        .pipe(
          catchError((failure) => (getEchec(failure, [400]) === 'refus' ? of(undefined) : throwError(() => failure))),
        );
    });
    const envoi$ = forkJoin(envois).pipe(switchMap(() => this.store.dispatch(new NewDispositifRequest(true))));
    await firstValueFrom(envoi$, { defaultValue: undefined });
  }

  // The order

  readonly prevoir = () =>
    forkJoin([this.parcours.relire(), this.reguliers.load()]).pipe(map(() => this.getPrevision()));

  private getPrevision(): PrevisionLettre<ChoixEcheance> {
    const choisis = this.reponse.placements();
    const ordre = getOrdreEcheance(
      {
        rembourse: this.rembourse(),
        garde: this.reponse.reponses().plans?.[MAINTIEN] ?? 0,
        plans: choisis.map(({ fonds }) => fonds.map(({ idInstruction = '', montant }) => ({ idInstruction, montant }))),
      },
      this.remboursement()?.idInstruction,
    );
    const montants = getMontantsEcheance(this.montant(), ordre);
    const placements = executer(choisis, montants.lignes);
    const rembourse = this.rembourse() ? montants.lignes.at(-1)! : 0;
    const effet = this.getEffet(placements, rembourse, montants.garde);
    const places = placements.map(({ destination, montant = 0 }) => [destination.cle, montant]);
    const bloques = placements.filter(({ destination }) => isBloque(destination.blocage));
    const isTout = bloques.length === placements.length && !rembourse && !montants.garde;
    return {
      montant: this.montant(),
      effet: {
        ...effet,
        phrase: getPhraseLettre(effet, this.textes),
        reguliers: this.getReguliers(ordre, montants.lignes),
      },
      raison: this.paiement.raison(),
      inconnus: {
        jours: !this.lettre.jours(),
        reguliers: this.reguliers.isInconnu(),
        paiement: this.paiement.isInconnu(),
        arrivee: this.paiement.isArriveeInconnue(),
      },
      ordre,
      commande: [getCommande(ordre.instructions)],
      placements,
      alertes: this.getPertes(Object.fromEntries(places)),
      note: getNoteArrondi([...getMontantsFonds(choisis), this.rembourse()], montants.lignes),
      consentements: [
        ...(placements.length ? [] : ['amed#amed.accord.choix']),
        ...(rembourse ? ['amed#amed.accord.paiement'] : []),
        ...(bloques.length ? [`amed#amed.accord.blocage${isTout ? '_tout' : ''}`] : []),
        ...(this.reponse.isRetraiteCollective() ? [DECLARATION_US] : []),
      ],
    };
  }

  /** What becomes of regular withdrawals that draw on this money: it is held from the answer on. */
  private getReguliers(ordre: ChoixEcheance, montants: readonly number[]): Texte[] {
    const instructions = ordre.instructions.flatMap(({ idInstruction }, i) => {
      const ligne = this.instructions().find((une) => une.idInstruction === idInstruction);
      return ligne ? { ...ligne, statut: 'FIN_SAISIE' as const, montantNet: montants[i] } : [];
    });
    const choisis = instructions.map(({ idFonds }) => idFonds);
    const { ventes = new Map(), achats = new Map() } = this.lettre.jours() ?? {};
    return this.reguliers.getEffet(
      { ...this.lettre.operation()!, statut: 'FIN_SAISIE', montantBrutArbitre: getSomme(montants), instructions },
      { ventes, achats: new Map([...achats].filter(([idFonds]) => choisis.includes(idFonds))) },
    );
  }

  private getEffet(placements: readonly PlacementLettre[], rembourse: number, garde: number): EffetOrdre {
    // It is sold once the deadline has passed, at the price of that time.
    const arrivees = getArrivees(placements).map((arrivee) => ({ ...arrivee, isEstime: true }));
    const libelle = this.nomOrigine();
    const fonds = this.collective()?.libelleFonds1;
    // Kept money stays in its fund.
    const detail = [fonds, this.direDisponible()].filter(Boolean).join(' · ');
    const tenu = this.tenu();
    const places = placements.flatMap(({ destination, fonds }) =>
      fonds.map((fond) => this.textes.nommer(destination, fond)),
    );
    const gardes = [{ ...tenu, montant: garde }, ...places];
    return {
      depart: { type: 'origine', montant: this.montant(), libelle, detail: fonds },
      arrivees: [
        ...(rembourse ? [{ ...this.paiement.arrivee(), montant: rembourse, isEstime: true }] : []),
        ...(garde ? [{ type: 'garde' as const, libelle, detail, montant: garde }] : []),
        ...arrivees,
      ],
      // Of all that is kept, where something changes.
      risque: arrivees.length ? getRisques(gardes, getRisque([tenu])) : undefined,
      isGarantiePerdue: isGarantiePerdue([tenu], gardes),
      dates: rembourse ? this.paiement.dates() : undefined,
      annulable: this.lettre.limite(),
    };
  }

  envoyer(ordre: ChoixEcheance, proof: CredentialOrSMSCode) {
    return this.service.repondreEcheance(this.lettre.id(), ordre, proof);
  }
}

const getRemboursement = ({
  operationCollective,
  specifiqueEcheanceLegale,
  instructions = [],
}: Partial<Operation> = {}) =>
  operationCollective?.optionDefautEcheanceLegale === 'REMB' || specifiqueEcheanceLegale?.asRachat
    ? instructions.find(({ type }) => type === 'RACH_TIT')
    : undefined;

const usageOf = ({ cle }: Pick<Destination, 'cle'>) => cle.split('-')[0] as Usage;

/** The lines of the form that were chosen, with their shares. */
const getCommande = (
  lignes: readonly Partial<Pick<NonNullable<Operation['instructions']>[number], 'idInstruction' | 'pourcentage'>>[],
) =>
  lignes
    .map(({ idInstruction, pourcentage }) => `${idInstruction}: ${Number(pourcentage)}`)
    .sort()
    .join();
