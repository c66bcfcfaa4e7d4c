import { isDeepStrictEqual } from 'node:util';
import { RETRAITE } from '@app/core/dispositifs/echeances';
import { nommerPlan } from '@app/core/dispositifs/noms';
import { getPoche } from '@app/core/dispositifs/poches';
import { type EffetOrdre, isJuste, type Prevision } from '@app/core/flux';
import { isPrete } from '@app/core/fonds/fonds.model';
import { attendReponse, type Operation } from '@app/core/operation';
import { type Reglement } from '@app/core/operation/operation.model';
import { isParDefaut } from '@app/core/operation/lettres';
import { type SansChoix } from '@app/core/operation/sans-choix';
import { addDaysToDate, addMonthsToDate, getJour, getLatest } from '@app/core/utils/dates';
import { isEtranger } from '@app/core/utils/iban';
import { getSomme } from '@app/core/utils/money';
import { type PrevisionRachat } from '@app/rachat/prevision';
import { CENTS_PERDUS, PETIT_RESTE } from '@vek/common';
import { fondsOf, idFondsDe } from '../../demo-backend/argent/fonds.ts';
import { getAttente } from '../../demo-backend/argent/moyens-paiement.ts';
import type { Cible } from '../../demo-backend/argent/pilotage.ts';
import { fondsOuverts, isDisponible, isPilote, valeurOf } from '../../demo-backend/argent/portefeuille.ts';
import { joursOuvresApres } from '../../demo-backend/commun/jours.ts';
import { traduire } from '../../demo-backend/commun/langue.ts';
import type { MouvementParts, Saver } from '../../demo-backend/commun/saver.ts';
import { lireBulletin } from '../../demo-backend/lettres/reponses-bulletins.ts';
import { avoirsLibres, isEntreFonds } from '../../demo-backend/ordres/ordres.ts';
import { isOppose, isRetenu } from '../../demo-backend/ordres/rachats.ts';
import { getDeblocages } from '../../demo-backend/reglages/referentiel.ts';
import { type RetraitsAVenir } from './avenir.ts';
import { getAjouts, getMouvements, SORTIE } from './bilan.ts';
import { ECART_PRIX, getCommandes, JOURS, type Vecu } from './jours.ts';
import { type Demande, type Offre, type Signature } from './pages.ts';

/** What became of a saver's way through the pages. */
export interface Parcours {
  /** The addresses that were opened, and the answers that were given there. */
  chemin: readonly string[];
  reponses?: unknown;
  /** The home has led there. */
  isOffert: boolean;
  /** Why the first page can't be used. */
  ferme?: string;
  /** Why a page on the way could not be left. */
  impasse?: string;
  /** Where money was offered that orders under way have taken. */
  pris: readonly string[];
  /** What was thrown. */
  echec?: unknown;
  /** The order, once it was signed. */
  ordre?: OrdreSigne;
  /** The request, once it was sent. */
  demande?: DemandeEnvoyee;
}

export interface DemandeEnvoyee extends Pick<Demande, 'rente'> {
  quand: string;
  /** Why the back end did not take it. */
  refus: string;
  /** The managed plans whose risk or date it changes, with the shares that their funds should have on that day. */
  pilotes: readonly (Saver['plans'][number] & { cibles: readonly Cible[] })[];
}

export interface OrdreSigne extends Omit<Signature, 'prevision' | 'envoyer'> {
  /** The day on which it was signed. */
  quand: string;
  signe: Prevision & Partial<Pick<PrevisionRachat, 'arrivees'>>;
  /** Until when it can be taken back, as its last page says. */
  finAnnulation?: string;
  /** Why the back end did not take it. */
  refus?: string;
  /** The new operations, as savers open them, and what their details tell. */
  operations: readonly Operation[];
  details: readonly EffetOrdre[];
  /** What is told of each right after the order, in the words that were signed. */
  confirmations: readonly EffetOrdre[];
  avant: Saver;
  apres: Saver;
  /** What regular withdrawals will still pay, without the order and with it. */
  retraits?: readonly [sans: RetraitsAVenir, avec: RetraitsAVenir];
  /** How much more the event would free for who waits, where other orders move money. */
  attente?: number;
}

/** Some weeks after the orders. */
export interface Suite extends Vecu {
  avant: Saver;
  ordres: readonly OrdreSigne[];
  demandes: readonly DemandeEnvoyee[];
  apres: Saver;
}

/** A rule answers what breaks it. */
type Regle<T> = (sur: T) => unknown;

/** What must hold for each way through the pages. */
const PARCOURS: Record<string, Regle<Parcours>> = {
  'what the home offers is open': ({ isOffert, ferme }) => isOffert && ferme,
  'a page that opens can be answered': ({ impasse }) => impasse,
  'nothing fails on the way': ({ echec }) => echec,
  'the money of an order under way is offered nowhere': ({ pris }) => pris,
  'the back end takes a request': ({ demande }) => demande?.refus,
};

/** The company alone pays into the other pockets. */
const POCHES = new Map([
  ['VVDF', true],
  ['VVNDF', false],
]);

/** Nobody knows its name before its papers are there. */
const NOTAIRE = '';
/** How savers are paid, or their notary. */
const PAIEMENTS: Record<string, (reglement: Reglement) => boolean> = {
  compte: ({ type, nomBeneficiaire }) => type === 'VIROUT' && nomBeneficiaire !== NOTAIRE,
  notaire: ({ type, nomBeneficiaire }) => type === 'VIROUT' && nomBeneficiaire === NOTAIRE,
  cheque: ({ type }) => type === 'CHQOUT',
  employeur: ({ type }) => type === 'ENTPAY',
};

/** The account keeper works out which parts an advice sells: its amounts are about right. */
const isConseil = (operations: readonly Operation[]) => operations.some(({ casDeGestion }) => casDeGestion === 'DIVEP');

/** Nobody knows how long a bank abroad takes, or the post. */
const isLoin = ({ reglements = [] }: Operation) =>
  reglements.some(
    (reglement) => PAIEMENTS.cheque(reglement) || (reglement.type === 'VIROUT' && isEtranger(reglement.iso)),
  );

/** Texts that say that regular withdrawals stop, or end sooner. */
const FIN_RETRAITS = /^(arret|dernier|plus_tot)/;

/** No card has paid: it is cancelled by itself, and nothing goes back. */
const isSansCarte = (id: string, { operations = [] }: Saver) => {
  const { statut, reglements = [] } = operations.find(({ idOpeInd }) => idOpeInd === id) ?? {};
  return statut === 'ANNULE' && reglements.length > 0 && reglements.every(({ type }) => getAttente(type)?.isEnLigne);
};

/** The letters that would pay out money of which less is left: of some parts the price is less than a cent. */
const getLettresReprises = (avant: Saver, apres: Saver) =>
  (avant.operations ?? []).filter((lettre) => {
    const isAttendue = apres.operations?.some(
      ({ idOpeInd, statut }) => idOpeInd === lettre.idOpeInd && attendReponse({ statut }),
    );
    if (!isAttendue || lettre.operationCollective?.optionDefautEcheanceLegale !== 'REMB') return false;
    const [offert, reste] = [avant, apres].map((saver) => lireBulletin(saver, lettre).montantBrut ?? 0);
    return offert - reste > CENTS_PERDUS;
  });

/** What must hold for each order that the pages let a saver sign. */
const ORDRES: Record<string, Regle<OrdreSigne>> = {
  'the back end takes it': ({ refus }) => refus,
  'its lines make its total': ({ signe, details, isRegulier }) =>
    !isRegulier && [signe.effet, ...details].filter((effet) => !isJuste(effet)),
  'its funds make its plans': ({ signe, details }) =>
    [signe.effet, ...details].flatMap(({ arrivees = [] }) =>
      arrivees.filter(({ montant, fonds }) => fonds && montant && getSomme(fonds.map((f) => f.montant)) !== montant),
    ),
  'two of its lines never read the same': ({ signe, details }) =>
    [signe.effet, ...details].flatMap(({ arrivees = [] }) => [
      ...getDoubles(arrivees.map(({ type, libelle, detail, notes, profil }) => [type, libelle, detail, notes, profil])),
      ...arrivees.flatMap(({ fonds = [] }) => getDoubles(fonds.map(({ libelleFonds }) => libelleFonds))),
    ]),
  'its last page names no two plans alike': ({ signe: { effet }, apres }) => {
    const { depart, arrivees = [] } = effet;
    const noms = [depart?.libelle, depart?.detail, ...(depart?.ventes ?? []).map(({ plan }) => plan)];
    return [...noms, ...arrivees.map(({ libelle }) => libelle)].filter((nom) => {
      const nommes = apres.plans.filter(({ libelleDispositif, libelleDispositifMetier }) =>
        [libelleDispositif, libelleDispositifMetier].some((libelle) => libelle && lireNom(apres, libelle) === nom),
      );
      return new Set(nommes.map(({ codeDispositifMetier }) => codeDispositifMetier)).size > 1;
    });
  },
  'what was signed is recorded': ({ signe, details, operations, avant, apres }) => {
    const tolerance = isConseil(operations) ? getPartsEntieres(getMouvements(apres, avant)) : 0;
    const lu = getSomme(details.map(({ depart }) => depart?.montant));
    return details.length && ecart(signe.effet.depart?.montant, lu, tolerance);
  },
  'what was signed is confirmed, line by line': ({
    signe: { effet },
    operations,
    confirmations: [confirmation, ...autres],
  }) => confirmation && !autres.length && !isConseil(operations) && getLignesChangees(effet, confirmation),
  'what was chosen is signed, but for whole parts': ({ signe, voulu }) =>
    ecart(voulu, signe.sansArrondi ?? signe.montant),
  'whole parts alone make it differ from what was chosen': ({ signe, avant, apres }) =>
    signe.sansArrondi !== undefined &&
    Math.abs(signe.montant - signe.sansArrondi) > getPartsEntieres(getMouvements(apres, avant)) &&
    `${signe.sansArrondi} became ${signe.montant}`,
  'what was signed is what moves': ({ signe: { effet }, operations, avant, apres }) => {
    const mouvements = getMouvements(apres, avant);
    const getMontant = (siens: readonly MouvementParts[]) => getSomme(siens.map(({ montant }) => montant));
    const [ventes, achats] = [-1, 1].map((sens) => mouvements.filter(({ nbParts }) => nbParts * sens > 0));
    const places = (effet.arrivees ?? []).filter(({ type }) => type === 'place').map(({ montant }) => montant);
    // What an employer adds without telling it comes besides.
    const sansAjout = achats.filter(({ origineAvoirs }) => origineAvoirs !== 'ABD');
    // A contract is told percentages.
    const isContrat = apres.plans.some(
      ({ idDispositif, codeRegroupement }) => codeRegroupement === 'RC' && idDispositif === mouvements[0]?.idDispositif,
    );
    const tolerance = isContrat || isConseil(operations) ? getPartsEntieres(mouvements) : 0;
    return (
      (ventes.length > 0 &&
        effet.depart?.type === 'vente' &&
        ecart(effet.depart.montant, getMontant(ventes), tolerance)) ||
      (achats.length > 0 &&
        ecart(getSomme(places), getMontant(achats), tolerance) &&
        (!!effet.ajout || ecart(getSomme(places), getMontant(sansAjout), tolerance)))
    );
  },
  'it sells and buys what was chosen': ({ signe, vendus, places = [], avant, apres }) => {
    const getFautes = (mouvements: readonly MouvementParts[]) => {
      const [ventes, achats] = [-1, 1].map((sens) => mouvements.filter(({ nbParts }) => nbParts * sens > 0));
      // Letters are answered in percent of all that they are about, with two decimals: one line takes what all others round.
      const arrondi = (signe.effet.depart?.montant ?? 0) / 10_000;
      const tolerance = getPartsEntieres(mouvements) + arrondi * Math.max(1, achats.length);
      const getSiens = (parts: object) =>
        achats.filter(({ idDispositif }) => Object.keys(parts).some((cle) => cle.startsWith(`${idDispositif}/`)));
      return [
        ...(vendus ? getEcarts(vendus, ventes, apres, tolerance) : []),
        ...places.flatMap((parts) => getEcarts(parts, getSiens(parts), apres, tolerance)),
      ];
    };
    // Days that an employer adds are shared out with the others, its money is not.
    const mouvements = getMouvements(apres, avant);
    const fautes = getFautes(mouvements.filter(({ origineAvoirs }) => origineAvoirs !== 'ABD'));
    return fautes.length && getFautes(mouvements).length ? fautes : [];
  },
  'no other due date gives money': ({ jours, avant, apres }) => {
    const isChoisi = (avoir: MouvementParts) =>
      jours?.some(
        (jour) => jour === avoir.echeance || (isDisponible(avoir) && isDisponible({ ...avoir, echeance: jour })),
      );
    return jours?.length && getMouvements(apres, avant).filter((un) => un.nbParts < 0 && !isChoisi(un));
  },
  '"all" leaves nothing': ({ tout, operations, apres }) =>
    tout &&
    operations
      .flatMap(({ instructions = [] }) => instructions)
      .filter(({ indicateurArbitrage }) => indicateurArbitrage !== 'Cible')
      .flatMap(({ idDispositif = '', idFonds }) =>
        avoirsLibres(apres, idDispositif).filter((avoir) => avoir.idFonds === idFonds),
      )
      .filter((avoir) => avoir.nbParts && (tout === 'bloque' || isDisponible(avoir))),
  'an event that is used up tells what other orders keep from it': ({ libere, avant }) => {
    const retenu = libere && !avant.individu.flagRetraiteJustifiee && getBloqueEnMouvement(avant, libere.plans);
    // What funds with different due dates have brought is placed as a whole: a little of it changes its date.
    // Prices have moved since those orders.
    const tolerance = getPrixParts(getMouvements(avant)) + CENTS + (retenu || 0) / 100;
    return retenu && ecart(retenu, getSomme(libere.enMouvement.map(({ montant }) => montant)), tolerance);
  },
  'each payment is made by whom, and in the way, that was told': ({ signe: { effet }, operations, isRegulier }) => {
    if (isRegulier || effet.attendus || isConseil(operations)) return false;
    const payes = operations.flatMap(({ reglements = [] }) => reglements);
    return Object.entries(PAIEMENTS).flatMap(([type, isTel]) => {
      const dits = (effet.arrivees ?? []).filter((arrivee) => arrivee.type === type);
      const [dit, paye] = [dits, payes.filter(isTel)].map((siens) => getSomme(siens.map(({ montant }) => montant)));
      return ecart(dit, paye, CENTS) ? [`${type}: ${dit} became ${paye}`] : [];
    });
  },
  'nobody is told when money arrives abroad, or by post': ({ signe, operations, details }) =>
    operations.some(isLoin) && [signe.effet, ...details].flatMap(({ dates }) => dates?.arrivee ?? []),
  'a cheque costs something only where one is sent': ({ operations }) =>
    operations.filter(
      ({ frais, reglements }) =>
        frais?.some(({ nomProduit }) => nomProduit === 'CHEQUE') && !reglements?.some(PAIEMENTS.cheque),
    ),
  'an event frees more for who waits, as far as that is said': ({ libere, attente, avant }) => {
    const sommeOf = (suites: RegExp) =>
      getSomme(
        (libere?.enMouvement ?? []).filter(({ suite = '' }) => suites.test(suite)).map(({ montant }) => montant),
      );
    // Of new money, and of what can be kept by cancelling, nobody is told that waiting is of no use.
    const [dit, possible] = [sommeOf(/attendre$/), sommeOf(/^(?!trop_tard|sans_lui)/)];
    // A switch under way takes its price from that money: only who cancels it keeps that too.
    const prix = (avant.operations ?? [])
      .filter((operation) => isEntreFonds(operation) && avant.ordres?.[operation.idOpeInd])
      .flatMap(({ frais = [] }) => frais.map(({ montantTTC }) => montantTTC));
    const marge = getPrixParts(getMouvements(avant)) + CENTS + possible / 100 + getSomme(prix);
    // Who has retired needs no event for some of it.
    const isInconnu = attente === undefined || avant.individu.flagRetraiteJustifiee;
    const isDit = isInconnu || (dit - marge <= attente && attente <= possible + marge);
    return !isDit && { attente, enMouvement: libere?.enMouvement };
  },
  'a regular withdrawal begins on the day that was told': ({ premiere, apres }) => {
    const prochaine = apres.rachatsProgrammes?.at(-1)?.dateProchaineExecution.slice(0, 10);
    return premiere && premiere !== prochaine && `${premiere} became ${prochaine}`;
  },
  'an order after which fewer regular withdrawals come says so, and no other': ({
    signe,
    operations,
    avant,
    apres,
    retraits,
    compte,
  }) => {
    const [sans, avec] = retraits ?? [];
    // What comes in takes nothing, wherever it goes.
    if (!sans || !avec || sans.isSansFin || avec.isSansFin || operations.some(({ type }) => type === 'SOUS'))
      return false;
    const perdus = Object.entries(sans.fois).map(([id, fois]) => fois - (avec.fois[id] ?? 0));
    // A last small payment may come or not, and so may one that only later regular payments would have made.
    const marge = PETIT_RESTE + sans.total / 100;
    const isPetite = sans.dernier <= marge || !!avant.versementsProgrammes?.length;
    const isPeu = sans.total - avec.total <= marge || (isPetite && Math.max(...perdus) === 1);
    const dits = (signe.effet.reguliers ?? []).map(({ key }) => key.split('.').at(-1)!);
    const isDit = dits.some((dit) => FIN_RETRAITS.test(dit));
    const isSeul = apres.rachatsProgrammes?.some(({ id, nombreRachatsGeneres: n }) => avec.fois[id] === n + 1);
    // "The last one" may be the only one, and some cents are no payment.
    const isVrai = (dits.includes('dernier') && isSeul) || avec.dernier <= CENTS;
    const isMoins = perdus.some((fois) => fois > 0);
    // Those that wait for a fund to open find what falls due meanwhile.
    const isSelon = dits.some((dit) => /(versement|transfert|ferme)(_partie)?$/.test(dit));
    return (
      (isMoins ? !isDit && !compte?.isPartage && !isPeu : isDit && !isVrai && !isSelon) && {
        sans,
        avec,
        dits: signe.effet.reguliers,
      }
    );
  },
  'an order that leaves less to the last regular withdrawal says so, and no other': ({ signe, apres, retraits }) => {
    const [sans, avec] = retraits ?? [];
    const [seul, autre] = apres.rachatsProgrammes ?? [];
    if (!seul?.nombreOccurrencesDemande || autre || sans?.fois[seul.id] !== avec?.fois[seul.id]) return false;
    const dits = (signe.effet.reguliers ?? []).map(({ key }) => key.split('.').at(-1)!);
    const perdu = getSomme([sans?.dernier, -(avec?.dernier ?? 0)]);
    // An earlier one that is smaller is one of its number.
    const moins = getSomme([sans?.total, -(avec?.total ?? 0)]);
    return (
      (perdu > CENTS ? !dits.length : dits.includes('reduit') && moins < CENTS) && {
        sans,
        avec,
        dits: signe.effet.reguliers,
      }
    );
  },
  'a new regular withdrawal lasts as long as was told, and makes as much': ({ compte, avant, apres, retraits }) => {
    const [sans, avec] = retraits ?? [];
    if (!compte || !sans || !avec || avec.isSansFin || avant.rachatsProgrammes?.length || compte.apport !== 'aucun')
      return false;
    const fois = avec.fois[apres.rachatsProgrammes![0].id];
    return (fois !== compte.echeances || Math.abs(avec.total - sans.total - compte.total) > CENTS) && { compte, avec };
  },
  'a new regular withdrawal says which of those before it go on no more': (ordre) => {
    const { isRegulier, premiere = '', arret, avant, retraits } = ordre;
    if (!isRegulier || !retraits) return false;
    // Once the new one has begun.
    const [sans, avec] = retraits.map(
      ({ fois, fins }) =>
        (avant.rachatsProgrammes ?? []).filter(
          ({ id, nombreRachatsGeneres: n = 0 }) => fois[id] > n && !(fins[id] < premiere.slice(0, 7)),
        ).length,
    );
    const vrai = avec ? 'partie' : sans > 1 ? 'tous' : 'seul';
    return arret !== (avec < sans ? vrai : undefined) && { arret, sans, avec, retraits };
  },
  'regular withdrawals that an order is said to stop pay nothing more': ({ signe, apres, retraits }) =>
    retraits &&
    retraits[1].dernier > CENTS &&
    signe.effet.reguliers?.some(({ key }) => key.endsWith('.arret')) &&
    apres.rachatsProgrammes?.filter(({ id, nombreRachatsGeneres: n = 0 }) => retraits[1].fois[id] > n),
  'it names the letters that pay less because of it': ({ signe, avant, apres, refus }) => {
    const vrais = getLettresReprises(avant, apres).map(({ operationCollective: lettre }) =>
      lireNom(avant, lettre?.libelleFonds1),
    );
    const dits = (signe.effet.courriers ?? []).map(({ interpolation }) => interpolation?.['fonds']);
    return !refus && !isDeepStrictEqual(vrais, dits) && { vrais, dits };
  },
  'a payment goes into the pocket that was named': ({ deductibles, avant, apres }) =>
    deductibles &&
    getMouvements(apres, avant)
      .filter(({ origineAvoirs }) => origineAvoirs !== 'ABD')
      .map(({ idDispositif }) => apres.plans.find((plan) => plan.idDispositif === idDispositif)?.naturePoche)
      .filter((poche) => poche && !deductibles.includes(POCHES.get(poche))),
};

const DEMI_ANNEE = 183;

/** What must hold once all orders had their days. */
const SUITES: Record<string, Regle<Suite>> = {
  'orders move the parts that they tell': ({ avant, apres }) => {
    const tenues = [
      getParts(avant.plans, 1),
      ...(apres.operations ?? []).map(getPartsOrdre),
      getParts(apres.plans, -1),
    ];
    // An insurer tells what it is paid apart, and a letter about savings that fall due only what becomes of them.
    const assures = apres.plans.filter(({ idContratPER }) => idContratPER).map(({ idDispositif }) => idDispositif);
    const echues = (apres.operations ?? [])
      .filter(({ type }) => type === 'ECHLEG')
      .map(({ operationCollective: lettre }) => `${lettre?.idDispositif1}/${idFondsDe(lettre?.libelleFonds1)}`);
    return getSommes(tenues.flat()).filter(
      ([fonds, parts]) => parts && !assures.includes(fonds.split('/')[0]) && !echues.includes(fonds),
    );
  },
  'nothing is held below zero': ({ apres }) => getSommes(getParts(apres.plans, 1)).filter(([, parts]) => parts < 0),
  'what a switch sold is what it bought, and cost': ({ apres }) =>
    getComptables(apres, 'ARB').filter(({ instructions = [], frais = [] }) => {
      const [vendu, achete] = ['Source', 'Cible'].map((sens) =>
        getSomme(instructions.filter((une) => une.indicateurArbitrage === sens).map(({ montantNet }) => montantNet)),
      );
      return vendu !== getSomme([achete, ...frais.map(({ montantTTC }) => montantTTC)]);
    }),
  'no switch changes how money is taxed, or paid out': ({ apres }) =>
    (apres.operations ?? []).filter(isEntreFonds).filter(({ instructions = [] }) => {
      const [quittees, visees] = ['Source', 'Cible'].map((sens) =>
        instructions.filter((une) => une.indicateurArbitrage === sens).map(getPoche),
      );
      return visees.some((poche) => !quittees.includes(poche));
    }),
  "no new money is locked more than half a year beyond its plan's years": ({ avant, apres }) => {
    const connues = avant.plans.flatMap(({ avoirs }) => avoirs.map(({ echeance }) => echeance));
    const instructions = (apres.operations ?? []).flatMap((operation) => operation.instructions ?? []);
    return apres.plans.flatMap(({ idDispositif, dureeBlocage = 5, avoirs }) => {
      const placees = instructions.filter(
        (une) => une.idDispositif === idDispositif && une.dateVlReel && une.type !== 'RACH_TIT',
      );
      // Money of other plans keeps its days.
      if (placees.some(({ indicateurArbitrage }) => indicateurArbitrage)) return [];
      const prix = getLatest(placees.map(({ dateVlReel }) => dateVlReel))?.slice(0, 10);
      const fin = prix && getJour(addDaysToDate(addMonthsToDate(prix, 12 * dureeBlocage), DEMI_ANNEE));
      return avoirs.filter(
        ({ echeance }) => fin && echeance && echeance !== RETRAITE && echeance > fin && !connues.includes(echeance),
      );
    });
  },
  'a regular withdrawal takes from the plans that it names': ({ avant, ordres: [ordre, autre], apres }) => {
    if (!ordre?.isRegulier || autre || avant.rachatsProgrammes?.length) return false;
    const nommes = ordre.signe.effet.depart?.libelle.split(', ');
    const vendus = getComptables(apres, 'RACH').flatMap(({ instructions = [] }) => instructions);
    return apres.plans
      .filter(({ idDispositif }) => vendus.some((une) => une.idDispositif === idDispositif))
      .filter(({ idDispositif }) => !nommes?.includes(nommer(apres, idDispositif)));
  },
  'nothing vanishes': ({ pertes }) => pertes,
  'what a withdrawal leaves is paid out': ({ apres }) =>
    getComptables(apres, 'RACH').filter(
      ({ montantNet, reglements = [] }) => getSomme(reglements.map(({ montant }) => montant)) !== montantNet,
    ),
};

/** Other orders, and prices, have changed a little of what a managed plan holds. */
const EN_GROS = 50;

/** Two of them, in days. */
const SEMAINES = 14;

const isVersSaver = ({ type }: Reglement) => SORTANT.test(type) && type !== 'CREANCE';

/** Days: as a rule it takes one or two weeks. */
const APRES_PAPIERS = 21;

const SORTANT = /OUT$|^ENTPAY$|^CREANCE$/;

/** What has arrived by then. */
function getVenus(operations: readonly Operation[], papiersLe: string): Reglement[] {
  const fin = getJour(addDaysToDate(papiersLe, APRES_PAPIERS));
  return operations
    .flatMap(({ reglements = [] }) => reglements.filter(isVersSaver))
    .filter(({ dateEmission }) => dateEmission && joursOuvresApres(dateEmission.slice(0, 10), 2) <= fin);
}

/** The price may have left less than the cheque costs: then it is free. */
function getFraisOfferts({ idOpeInd, frais = [], reglements = [] }: Operation, { operations }: OrdreSigne): number {
  const signes = operations.find((une) => une.idOpeInd === idOpeInd)?.frais ?? [];
  const [pris, signe] = [frais, signes].map((siens) => siens.find(({ nomProduit }) => nomProduit === 'CHEQUE'));
  const envoye = getSomme(reglements.filter(PAIEMENTS.cheque).map(({ montant }) => montant));
  return signe?.montantTTC && !pris && envoye <= signe.montantTTC ? signe.montantTTC : 0;
}

/** What has left tells its day for as long as it is on its way. */
const PAYE = /\.date_(emission|creance|cheque|etranger|ent_pay)(?!_previsionnel)/;

/** What was told, and whether the days have brought it. */
const PROMESSES: Record<string, Regle<Suite>> = {
  'prices are those of the days that were told': ({ ordres, apres }) =>
    ordres.flatMap((ordre) =>
      getOperations(ordre, apres).flatMap((operation) => getEcartsPrix(ordre, operation, apres)),
    ),
  'money arrives by the day that was told': ({ ordres, apres }) =>
    ordres.flatMap((ordre) => {
      const dit = enJour(ordre.signe.effet.dates?.arrivee);
      const operations = getOperations(ordre, apres);
      // The day is that of the last one, which may have been taken back.
      if (operations.length < ordre.operations.length) return [];
      const parties = operations.flatMap(({ reglements = [] }) =>
        reglements.filter(({ type }) => /OUT$|^ENTPAY$/.test(type)).map(({ dateEmission = '9999' }) => dateEmission),
      );
      const derniere = parties.sort().at(-1)?.slice(0, 10) ?? '';
      const venu = /^[1-8]/.test(derniere) ? joursOuvresApres(derniere, 2) : derniere;
      return dit && venu && dit !== venu ? [`${dit} became ${venu}`] : [];
    }),
  'money arrives by the day that the home tells': ({ lus, apres }) =>
    lus.flatMap(({ jour, suivis }) =>
      suivis.flatMap(({ id, suite }) => {
        const { reglements = [] } = apres.operations?.find(({ idOpeInd }) => idOpeInd === id) ?? {};
        const dit = suite?.key.endsWith('.date_previsionnel') && enJour(suite.date);
        const paye = getLatest(
          reglements.map(({ type, dateEmission }) => (/OUT$/.test(type) ? dateEmission : undefined)),
        );
        return dit && paye && joursOuvresApres(enJour(paye), 2) > dit
          ? [`${id}, on ${jour}: ${dit}, paid on ${paye}`]
          : [];
      }),
    ),
  'nor does the home tell when money arrives abroad, or by post': ({ lus }) =>
    lus.flatMap(({ suivis }) =>
      suivis.filter(
        ({ detail, suite }) =>
          detail && 'operation' in detail && isLoin(detail.operation) && suite?.key.includes('.date_previsionnel'),
      ),
    ),
  'a cheque leaves on the day that was told, and that the home tells': ({ ordres, lus, apres }) => {
    const signes = ordres.flatMap((ordre) =>
      getOperations(ordre, apres).map(({ idOpeInd: id }) => ({ id, dit: ordre.signe.effet.dates?.envoi })),
    );
    const affiches = lus.flatMap(({ suivis }) =>
      suivis.map(({ id, suite }) => ({ id, dit: suite?.key.includes('.date_cheque') ? suite.date : undefined })),
    );
    return [...signes, ...affiches].flatMap(({ id, dit }) => {
      const { reglements = [] } = apres.operations?.find(({ idOpeInd }) => idOpeInd === id) ?? {};
      const parti = reglements.find(PAIEMENTS.cheque)?.dateEmission;
      return dit && parti && enJour(dit) !== enJour(parti) ? [`${id}: ${enJour(dit)} became ${enJour(parti)}`] : [];
    });
  },
  'an employer pays what it was lent on the day that was told': ({ ordres, apres }) =>
    ordres.flatMap((ordre) => {
      const dits = ordre.signe.arrivees?.filter(({ paye }) => paye === 'ent_pay') ?? [];
      const payes = getOperations(ordre, apres).flatMap(({ reglements = [] }) =>
        reglements.flatMap(({ type, dateEmission }) => (type === 'ENTPAY' && dateEmission) || []),
      );
      return payes.length && dits.some(({ jour }) => !payes.some((paye) => enJour(paye) === enJour(jour)))
        ? [`${dits.map(({ jour }) => jour)} became ${payes}`]
        : [];
    }),
  'what is told to come one or two weeks after the papers does': ({ ordres, papiersLe = '', apres }) =>
    ordres
      .filter(
        ({ quand, operations }) =>
          quand <= papiersLe && getOperations({ operations }, apres).length === operations.length,
      )
      .flatMap(({ signe, operations }) => {
        const dits = signe.arrivees?.filter(({ sansDate }) => sansDate?.startsWith('papiers')) ?? [];
        const venus = getVenus(getOperations({ operations }, apres), papiersLe);
        const [dit, venu] = [dits, venus].map((siens) => getSomme(siens.map(({ montant }) => montant)));
        return venu < dit * (1 - ECART_PRIX) - CENTS ? [`${dit} became ${venu}`] : [];
      }),
  'once its papers are there, money comes in one or two weeks, or the home says what it waits for': ({
    lus,
    papiersLe = '9999',
    apres,
  }) =>
    (lus.find(({ jour }) => jour > papiersLe)?.suivis ?? []).flatMap(({ detail, suite }) => {
      const { idOpeInd, instructions = [] } = detail && 'operation' in detail ? detail.operation : {};
      // Nobody tells when an employer gives back what was lent to it.
      if (instructions.some(isPrete)) return [];
      const operations = (apres.operations ?? []).filter(
        ({ dateDeLaDemande = '9999', ...une }) =>
          une.idOpeInd === idOpeInd &&
          une.type === 'RACH_HE' &&
          une.statut !== 'ANNULE' &&
          dateDeLaDemande.slice(0, 10) <= papiersLe,
      );
      const payes = operations.flatMap(({ reglements = [] }) => reglements.filter(isVersSaver));
      return !suite && payes.length > getVenus(operations, papiersLe).length ? payes : [];
    }),
  'what is paid out leaves, or the home still tells of it': ({ ordres, lus, apres }) => {
    const dits = lus.at(-1)?.suivis.map(({ id }) => id);
    return ordres
      .flatMap((ordre) => getOperations(ordre, apres))
      .filter(({ idOpeInd }) => !dits?.includes(idOpeInd))
      .filter(({ reglements = [] }) =>
        reglements.some(({ type, dateEmission }) => SORTANT.test(type) && !dateEmission),
      );
  },
  'money is locked until the day that was told': ({ ordres, apres }) =>
    ordres.flatMap((ordre) =>
      getOperations(ordre, apres).flatMap((operation) => getEcartsBlocage(ordre, operation, apres)),
    ),
  'a payment counts for the year that was told': ({ ordres, faits, apres }) =>
    ordres.flatMap((ordre) => {
      const dit = ordre.signe.effet.impotsValeurs?.['annee'];
      return getReferences(ordre)
        .filter((id) => dit && faits[id] && !faits[id].startsWith(String(dit)) && !isPilotageEnPartie(id, apres))
        .map((id) => `${String(dit)}: booked on ${faits[id]}`);
    }),
  'an order can be taken back for as long as was told': ({ ordres, lus, annulation, apres }) =>
    ordres.flatMap(({ quand, finAnnulation, operations, details }) =>
      operations
        .flatMap(({ idOpeInd: id }, i) => [finAnnulation, details[i].annulable].map((fin = '') => ({ id, fin })))
        .filter(({ id, fin }) => /^\d/.test(fin) && id !== annulation?.idOpeInd && !isSansCarte(id, apres))
        .flatMap(({ id, fin }) =>
          lus
            .filter(({ jour }) => quand <= jour && jour <= enJour(fin))
            .filter(({ annulables }) => !annulables.includes(id))
            .map(({ jour }) => `told until ${fin}, not on ${jour}`),
        ),
    ),
  'a day that is told stays, and is no more told once it has passed': ({ lus, annulation }) => {
    const dits = new Map<string, string>();
    return lus.flatMap(({ jour, suivis }) =>
      suivis
        .flatMap(({ id, suite }) => [
          { id, suite },
          { id, suite: suite?.aussi },
        ])
        .flatMap(({ id, suite }) => {
          const dit = enJour(suite?.fin ?? suite?.date);
          if (!suite || !dit || PAYE.test(suite.key)) return [];
          const cle = `${id} ${suite.key}`;
          const avant = dits.get(cle) ?? dit;
          dits.set(cle, dit);
          // Until it is known, a price is that of its day.
          const isPasse = dit < jour && !/rachat_part|cible_prix/.test(suite.key);
          // Until it comes, other orders may put off a regular withdrawal.
          const isReporte = id.startsWith('programme/') && jour < avant;
          // A letter that is opened anew has the days of its next answer.
          const isChange = avant !== dit && !isReporte && id !== annulation?.idOpeInd;
          return isChange || isPasse ? [`${cle}: ${avant} became ${dit} on ${jour}`] : [];
        }),
    );
  },
  'nothing is promised of an order that is over': ({ lus, faits, apres }) =>
    lus.flatMap(({ jour, suivis }) =>
      suivis.flatMap(({ detail, suite }) => {
        const id = detail && 'operation' in detail ? detail.operation.idOpeInd : '';
        const payes = apres.operations?.find(({ idOpeInd }) => idOpeInd === id)?.reglements ?? [];
        // What is held back is not over.
        if (payes.some(({ type, dateEmission }) => SORTANT.test(type) && !dateEmission)) return [];
        const fin = payes
          .flatMap(({ dateEmission }) => (dateEmission ? joursOuvresApres(dateEmission.slice(0, 10), 2) : []))
          .concat(faits[id] ?? [])
          .sort()
          .at(-1);
        return faits[id] && suite && fin! < jour ? [`${id} over on ${fin}, told on ${jour}: ${suite.key}`] : [];
      }),
    ),
  'what waits for weeks says until when, or what to do': ({ lus }) =>
    lus.length > JOURS &&
    lus
      .at(-1)!
      // The record of a contract tells nothing of it.
      .suivis.filter(({ id, action, suite }) => !id.includes('/') && !action && !suite?.date && !suite?.limite)
      // Regular withdrawals go on coming.
      .filter(({ id }) => lus.at(-SEMAINES)!.suivis.some((suivi) => suivi.id === id))
      .map(({ id, nom, etat, suite }) => `${id} ${nom} ${etat} ${suite?.key}`),
  "what the plans hold, and what is on its way there, is shown as the saver's": ({ lus }) =>
    lus.flatMap(({ jour, totaux }) =>
      totaux
        .filter(({ dit, vrai }) => ecart(vrai, dit, CENTS))
        .map(({ lieu, dit, vrai }) => `${jour}, ${lieu}: ${dit}, not ${vrai}`),
    ),
  'no page forgets money that is on its way': ({ lus }) =>
    lus.flatMap(({ jour, oublis }) => oublis.map((oubli) => `${jour}, ${oubli}`)),
  '"the employer can still add" can be earned, by a payment given today': ({ lus }) =>
    lus.filter(({ ajoutPerdu }) => ajoutPerdu).map(({ jour, ajoutPerdu }) => `${ajoutPerdu} on ${jour}`),
  'what can be taken back is, and moves nothing any more but what had been paid, which goes back': ({
    annulation,
    apres,
  }) => {
    if (!annulation) return false;
    const { idOpeInd, statut = '', venu } = annulation;
    const operation = apres.operations?.find((une) => une.idOpeInd === idOpeInd);
    // A letter waits for another answer: without one its default holds.
    const isRepris = statut === 'EN_COURS' || (statut === 'ANNULE' && operation?.statut === 'ANNULE');
    const partis = (operation?.reglements ?? []).filter(({ dateEmission }) => dateEmission);
    const isParti = statut === 'ANNULE' && getSomme(partis.map(({ montant }) => montant)) !== venu;
    return (!isRepris || isParti || !!apres.ordres?.[idOpeInd]) && { annulation, operation };
  },
  'an event that another withdrawal uses, or that may be over, is told as such': ({ annulation, apres }) => {
    const { operations = [], deblocages = [] } = apres;
    const sien = deblocages.find(({ idOpeInd }) => idOpeInd === annulation?.idOpeInd);
    if (!annulation?.suites || !sien) return false;
    // What has fallen due since needs no event any more.
    const { instructions = [] } = operations.find(({ idOpeInd }) => idOpeInd === annulation.idOpeInd) ?? {};
    const isLibre = instructions.every(({ dateEcheance: date }) => date && date.slice(0, 10) <= annulation.quand!);
    const isPris = deblocages
      .filter((un) => un.idEnt === sien.idEnt && un.idSousMotif === sien.idSousMotif && un.date === sien.date)
      .some(({ idOpeInd }) => operations.some((une) => une.idOpeInd === idOpeInd && une.statut !== 'ANNULE'));
    const hasFin = getDeblocages().some((un) => un.idSousMotif === sien.idSousMotif && un.dateMinimaleMotif);
    const dits = ['evenement_pris', 'evenement_avant'].map((suite) => annulation.suites!.includes(suite));
    return !isDeepStrictEqual(dits, isLibre ? [false, false] : [isPris, hasFin && !isPris]) && annulation;
  },
  'who takes an order back reads that regular withdrawals may have ended by it, or that others go on': ({
    annulation,
  }) =>
    annulation?.finis?.length &&
    !annulation.suites?.some((suite) =>
      ['reguliers_finis', 'reguliers_continuent', 'retraits_reguliers'].includes(suite),
    ) &&
    annulation,
  'what the profile says of the next regular withdrawal is what leaves on that day': ({ retraitsFaux }) => retraitsFaux,
  'a fee that was signed is taken, and no other but the yearly one': ({ avant, ordres, apres }) => {
    const connues = [...(avant.operations ?? []), ...ordres.flatMap(({ operations }) => operations)];
    const sommeOf = (operations: readonly Operation[]) =>
      getSomme(
        operations.flatMap(({ frais = [] }) =>
          frais.filter(({ type }) => type === 'FRAIS').map(({ montantTTC }) => montantTTC),
        ),
      );
    return [
      ...ordres.flatMap((ordre) => {
        const operations = getOperations(ordre, apres);
        const { frais } = ordre.signe.effet;
        const isEntier = operations.length > 0 && operations.length === ordre.operations.length;
        const pris = getSomme([sommeOf(operations), ...operations.map((une) => getFraisOfferts(une, ordre))]);
        return (isEntier && !ordre.isRegulier && ecart(frais ?? 0, pris)) || [];
      }),
      ...(apres.operations ?? [])
        .filter(({ idOpeInd, codeLibelleComm }) => {
          const isConnue = connues.some((une) => une.idOpeInd === idOpeInd);
          // Each payment that comes back regularly has its own.
          return !isConnue && !/^(TENUE|VV)/.test(codeLibelleComm ?? '');
        })
        .filter((operation) => sommeOf([operation])),
    ];
  },
  'each request ends with an answer that the journal tells': ({ sansReponse }) => sansReponse,
  'each order ends with an answer that the journal tells': ({ lus, apres }) => {
    const { operations = [], operationsPer = [], evenements = [] } = apres;
    const dits = lus.at(-1)?.suivis.map(({ id }) => id) ?? [];
    const isDit = (id: string) =>
      dits.includes(id) ||
      evenements.some(
        ({ idEntiteDeclenchement, codeProduit }) =>
          idEntiteDeclenchement === id && /-(COMPTA|ANNULATION|PEREMPTION|ARRET)/.test(codeProduit),
      );
    const isDemande = (id: string) =>
      evenements.some(
        ({ idEntiteDeclenchement, codeProduit }) => idEntiteDeclenchement === id && codeProduit.endsWith('-DEMANDE'),
      );
    // Regular ones go on being asked for when the home is read no more.
    const dernier = lus.at(-1)?.jour ?? '';
    return [
      ...operations
        .filter(({ idOpeInd, type, statut, dateDeLaDemande = '' }) => {
          // A letter that leaves the money where it is has nothing to carry out, also where others have taken that since.
          const isImmobile = statut === 'OK' || (type === 'ECHLEG' && statut === 'ANNULE');
          return !isImmobile && dateDeLaDemande <= dernier && isDemande(idOpeInd);
        })
        .map(({ idOpeInd, type, statut }) => ({ id: idOpeInd, type, statut })),
      ...operationsPer
        .filter(({ demandeLe = '' }) => lus[0].jour <= demandeLe && demandeLe <= dernier)
        .map(({ idContrat, versement, arbitrage }) => {
          const detail = versement ?? arbitrage;
          const type = versement?.codeTypeVersement ?? arbitrage?.gestionFinanciere?.codeTypeArbitrage;
          return { id: `${idContrat}/${detail?.referenceOperation}`, type, statut: detail?.codeStatutDemande };
        }),
    ].filter(({ id }) => !isDit(id));
  },
  'a managed plan follows its new risk or date': ({ demandes, apres }) =>
    demandes
      .flatMap(({ pilotes }) => pilotes)
      .flatMap(({ cibles, idDispositif, profilePilotageDto: choisi }) =>
        apres.plans
          .filter((plan) => plan.idDispositif === idDispositif)
          // Who takes the switch back, or chooses again, has another risk.
          .filter(({ profilePilotageDto }) => isDeepStrictEqual(choisi, profilePilotageDto))
          .map((plan) => ({ ...plan, cibles })),
      )
      .filter((plan) => {
        const [ordre, autre] = (apres.operations ?? []).filter(({ instructions }) =>
          instructions?.some(({ idDispositif }) => idDispositif === plan.idDispositif),
        );
        // Others take some of it, or bring more.
        if (autre || (ordre && ordre.type !== 'ARB')) return false;
        const total = valeurOf(plan.avoirs);
        const ecarts = plan.cibles.map(({ idFonds, pourcentage }) => {
          const tenu = valeurOf(plan.avoirs.filter((avoir) => avoir.idFonds === idFonds));
          return Math.abs(tenu - (total * pourcentage) / 100);
        });
        return Math.max(...ecarts) > EN_GROS + total / 10;
      })
      .map(({ idDispositif, avoirs }) => ({ idDispositif, avoirs })),
  'what comes regularly comes no more once it is stopped': ({ arret, apres }) =>
    arret && getCommandes(apres).filter((id) => !arret.includes(id)),
  'who sends the papers that are asked for misses none': ({ incompletes }) => incompletes,
  'no other page promises anything of what the home tells no more': ({ restes }) => restes,
  'a letter without an answer does what it said': ({ sansChoix, apres }) =>
    Object.entries(sansChoix).flatMap(([id, dits]) => {
      const operation = apres.operations?.find(({ idOpeInd }) => idOpeInd === id);
      const isSansReponse = operation && isParDefaut(operation) && operation.statut !== 'EN_COURS';
      return isSansReponse && !isCommeDit(operation, dits, apres) ? [{ dits, operation }] : [];
    }),
  'an annuity takes what was told, with what came in before it, and nothing comes any more': ({
    demandes,
    faits,
    apres,
  }) =>
    demandes.flatMap(({ quand, rente }): unknown[] => {
      const montant = rente && getMontantRente(apres, rente.contrat.numeroContrat);
      if (!montant) return [];
      const { idContrat } = rente.contrat;
      const plans = apres.plans.filter(({ idContratPER }) => idContratPER === idContrat);
      const operations = (apres.operationsPer ?? []).filter((une) => une.idContrat === idContrat);
      const venus = operations.flatMap(({ versement }) =>
        versement && faits[versement.referenceOperation] > quand ? versement.montantVersementNet : [],
      );
      // Other orders take from an insured plan, and pay into it.
      const isContrat = plans.every(({ codeRegroupement }) => codeRegroupement === 'RC');
      const dit = isContrat && rente.montant ? getSomme([rente.montant, ...venus]) : undefined;
      return [
        ecart(dit, montant, montant * ECART_PRIX) || [],
        plans.filter(({ avoirs }) => avoirs.length),
        operations.filter(({ prochain }) => prochain),
      ].flat();
    }),
  'a contract pays its interest before it is empty': ({ apres }) =>
    (apres.operations ?? []).filter(
      ({ codeLibelleComm, reglements = [], instructions = [] }) =>
        codeLibelleComm === 'OSTINTERETS' &&
        reglements.length &&
        apres.plans.some(
          (plan) => plan.codeRegroupement === 'RC' && plan.idDispositif === instructions.at(0)?.idDispositif,
        ),
    ),
  'debts are paid, or still owed': ({ avant, apres }) => {
    const payees = (apres.operations ?? [])
      .filter(({ statut }) => statut !== 'ANNULE')
      .flatMap(({ reglements = [] }) => reglements.filter(({ type }) => type === 'CREANCE'));
    const [dues, restantes] = [avant, apres].map(({ dettes = [] }) => getSomme(dettes.map(({ montant }) => montant)));
    return ecart(dues, getSomme([restantes, ...payees.map(({ montant }) => montant)]));
  },
  "the employer's top-up is given, or left": ({ avant, apres }) => {
    const [total, reste] = [avant, apres].map(({ abondement }) => getSomme([abondement?.percu, abondement?.restant]));
    const donnes = (apres.operations ?? [])
      .filter(({ statut }) => statut !== 'ANNULE')
      .map(({ montantBrutAbondement }) => montantBrutAbondement);
    const isMemeAnnee = avant.vecuLe?.slice(0, 4) === apres.vecuLe?.slice(0, 4);
    return (
      ecart(total, reste) ||
      (isMemeAnnee && ecart(getSomme([avant.abondement?.percu, ...donnes]), apres.abondement?.percu ?? 0))
    );
  },
  "the employer adds what its rule gives for a year's payments, and less only where one was given up": ({
    avant,
    apres,
    annulation,
  }) => {
    const isAbandon = annulation || apres.operations?.some(({ statut }) => statut === 'ANNULE');
    const isExact = avant.abondement && !isAbandon;
    return getAjouts(avant, apres).filter(
      ({ donne, selonRegle }) => donne > selonRegle || (isExact && donne < selonRegle),
    );
  },
};

/** What a contract held when it became an annuity, as its letter tells. */
const getMontantRente = ({ evenements = [], documents = {} }: Saver, numeroContrat: string) =>
  evenements
    .filter(({ codeProduit }) => codeProduit.startsWith('EVT-PER-RENTE'))
    .filter(({ idRU = '' }) => documents[idRU]?.includes(numeroContrat))
    .map(({ data = '{}' }) => (JSON.parse(data) as { MT_BRUT: number }).MT_BRUT)
    .at(0);

type Placement = NonNullable<Operation['instructions']>[number];

/** Whether a plan frees what it got in a fund when it was told. */
function isBloqueCommeDit(
  { idDispositif, idFonds, dateVlReel = '' }: Placement,
  blocage: string | number,
  apres: Saver,
) {
  const plan = apres.plans.find((un) => un.idDispositif === idDispositif);
  const fins = plan?.avoirs.filter((avoir) => avoir.idFonds === idFonds).map(({ echeance }) => echeance) ?? [];
  if (typeof blocage === 'number') {
    const annee = Number(dateVlReel.slice(0, 4)) + blocage;
    return fins.some((fin) => fin?.startsWith(`${annee}-`));
  }
  const nommees: Record<string, string | undefined> = { retraite: RETRAITE, disponible: undefined };
  return fins.includes(blocage in nommees ? nommees[blocage] : blocage);
}

/** A retirement contract that was paid out has taken it along. */
const isSortie = ({ idDispositif }: Placement, { plans, evenements = [] }: Saver) =>
  evenements.some(({ codeProduit }) => SORTIE.test(codeProduit)) &&
  plans.some((plan) => plan.idDispositif === idDispositif && plan.idContratPER && !plan.avoirs.length);

/** An order has sold some of that fund: nobody knows which of its money. */
const isVendue = ({ idDispositif, idFonds }: Placement, { operations = [] }: Saver) =>
  operations.some(({ type, instructions = [] }) =>
    instructions.some(
      (vente) =>
        (vente.indicateurArbitrage === 'Source' || type.startsWith('RACH')) &&
        vente.idDispositif === idDispositif &&
        vente.idFonds === idFonds &&
        vente.dateVlReel,
    ),
  );

const isPartie = (placement: Placement, apres: Saver) => isVendue(placement, apres) || isSortie(placement, apres);

/** What comes to an empty plan frees all of that year on the day of its first price: a later payment may have an earlier one. */
function isLiberePlusTot(
  { idDispositif, dateVlReel = '' }: Placement,
  { idOpeInd }: Operation,
  blocage: unknown,
  apres: Saver,
) {
  const autres = (apres.operations ?? []).filter((autre) => autre.type === 'SOUS' && autre.idOpeInd !== idOpeInd);
  const premiers = autres
    .flatMap(({ instructions = [] }) => instructions)
    .filter((une) => une.idDispositif === idDispositif && une.dateVlReel && une.dateVlReel < dateVlReel)
    .map((une) => `${String(blocage).slice(0, 4)}${une.dateVlReel!.slice(4, 10)}`);
  const plan = apres.plans.find((un) => un.idDispositif === idDispositif);
  return !!plan?.avoirs.some(({ echeance = '' }) => premiers.includes(echeance));
}

/** What an order has placed, and no other has sold since, where it is not locked as its last page said. */
function getEcartsBlocage({ signe: { effet } }: OrdreSigne, operation: Operation, apres: Saver): string[] {
  const { instructions = [] } = operation;
  return (effet.arrivees ?? []).flatMap(({ idDispositif, blocage, fonds }) =>
    instructions
      .filter((ligne) => ligne.idDispositif === idDispositif && ligne.dateVlReel && !isPartie(ligne, apres))
      .filter(({ idFonds }) => !fonds || fonds.some((un) => un.idFonds === idFonds))
      .filter((ligne) => blocage && !isBloqueCommeDit(ligne, blocage, apres))
      .filter((ligne) => !isLiberePlusTot(ligne, operation, blocage, apres))
      .map(
        ({ nomFonds, dateVlReel }) => `${nomFonds}, placed at the price of ${dateVlReel}: not locked until ${blocage}`,
      ),
  );
}

/** A name of the record, as the saver reads it. */
const lireNom = ({ individu }: Saver, nom = '') => traduire(individu.codeLangue === 'ENG' ? 'en' : 'fr', nom);

/** The name of a plan, which no other one of the saver has. */
function nommer(saver: Saver, id?: string): string {
  const plans = saver.plans.map(({ codeDispositifMetier = '', libelleDispositifMetier, ...plan }) => ({
    ...plan,
    codeDispositifMetier,
    libelleDispositifMetier: lireNom(saver, libelleDispositifMetier),
  }));
  return nommerPlan(
    plans.find(({ idDispositif }) => idDispositif === id)!,
    plans,
  );
}

function isCommeDit(operation: Operation, dits: readonly SansChoix[], apres: Saver): boolean {
  const { plans } = apres;
  const { statut, casDeGestion, reglements = [], instructions = [] } = operation;
  const [dit] = dits;
  // Nobody knows where it goes if no plan takes it.
  if (!dit) {
    const plan = plans.find(({ idDispositif }) => idDispositif === instructions.at(0)?.idDispositif);
    return !plan?.flagDispositifActif || !plan[casDeGestion === 'RSP' ? 'flagDispositifRSP' : 'flagDispositifINT'];
  }
  // Nothing moves, or the money that was to be kept has left meanwhile.
  if (/^transfert-cet#|MAINT_DISPO$/.test(dit.key)) return ['OK', 'ANNULE'].includes(statut);
  if (dit.key.endsWith('REMB'))
    return (
      statut === 'ANNULE' || isRetenu(apres) || isOppose(apres) || reglements.some(({ dateEmission }) => dateEmission)
    );
  const { titreDispo, libelleFonds } = dit.interpolation ?? {};
  return instructions
    .filter(({ origineAvoirs, dateVlReel }) => origineAvoirs !== 'ABD' && dateVlReel)
    .every(
      (ligne) =>
        titreDispo === nommer(apres, ligne.idDispositif) &&
        (!libelleFonds || libelleFonds === lireNom(apres, ligne.nomFonds)) &&
        (!dit.blocage ||
          isBloqueCommeDit(ligne, dit.blocage, apres) ||
          isPartie(ligne, apres) ||
          isLiberePlusTot(ligne, operation, dit.blocage, apres)),
    );
}

/** A piloted plan has left out a fund, whose price would have come last: it buys as it holds. */
const isPilotageEnPartie = (id: string, { operations = [], plans }: Saver) =>
  operations
    .filter(({ idOpeInd }) => idOpeInd === id)
    .some(({ instructions = [] }) =>
      plans
        .filter((plan) => isPilote(plan) && instructions.some((une) => une.idDispositif === plan.idDispositif))
        .some((plan) => fondsOuverts(plan).some((fonds) => !instructions.some(({ idFonds }) => idFonds === fonds))),
    );

/** The operations of an order as they are later, without what was cancelled, nor letters that have lost their answer. */
const getOperations = (ordre: Pick<OrdreSigne, 'operations'>, { operations = [] }: Saver) =>
  operations.filter(
    (operation) =>
      operation.statut !== 'ANNULE' &&
      !isParDefaut(operation) &&
      ordre.operations.some(({ idOpeInd }) => idOpeInd === operation.idOpeInd),
  );

/** Its operations, also those of a contract. */
function getReferences({ operations, avant, apres }: OrdreSigne): string[] {
  const referencesOf = ({ operationsPer = [] }: Saver) =>
    operationsPer.flatMap(({ versement, arbitrage }) => (versement ?? arbitrage)?.referenceOperation ?? []);
  const connues = referencesOf(avant);
  return [
    ...operations.map(({ idOpeInd }) => idOpeInd),
    ...referencesOf(apres).filter((reference) => !connues.includes(reference)),
  ];
}

/** The back end's days have an hour of their own. */
const enJour = (date: Date | string = '') => (date instanceof Date ? getJour(date) : date.slice(0, 10));

/** The prices that came on another day than the one that was told of their fund. */
function getEcartsPrix(
  { signe: { effet } }: OrdreSigne,
  { type, typeAvoirs, instructions = [] }: Operation,
  apres: Saver,
): string[] {
  const { depart, arrivees = [], dates = {} } = effet;
  // What an event frees waits for its papers.
  const ventes = (depart?.ventes ?? []).filter(
    ({ note = '' }) => !note.includes('.avoirs.') || note.endsWith(`.${typeAvoirs}`),
  );
  return instructions
    .filter(({ statut, dateVlReel }) => statut !== 'ANNULE' && dateVlReel)
    .flatMap(({ idDispositif, idFonds, nomFonds, indicateurArbitrage, dateVlReel }) => {
      const isVente = indicateurArbitrage === 'Source' || type.startsWith('RACH');
      const arrivee = arrivees.find((une) => une.idDispositif === idDispositif);
      const dit = isVente
        ? (dates.vente ?? ventes.find(({ libelle }) => libelle === lireNom(apres, nomFonds))?.jour ?? depart?.jour)
        : (dates.achat ?? arrivee?.fonds?.find((fonds) => fonds.idFonds === idFonds)?.jour);
      const [attendu, venu] = [enJour(dit), enJour(dateVlReel)];
      // Of a piloted plan the last day is told.
      const isTenu = !isVente && arrivee?.profil ? venu <= attendu : venu === attendu;
      return !attendu || isTenu ? [] : [`${nomFonds}: ${attendu} became ${venu}`];
    });
}

/** Each fund is rounded. */
const CENTS = 0.1;

/** What of a switch will be locked in one of these plans, and was not before. */
function getRebloque(mouvements: readonly MouvementParts[], plans: readonly string[]): number {
  const bloques = mouvements.filter((un) => !isDisponible(un));
  const [ventes, achats] = [-1, 1].map((sens) => bloques.filter(({ nbParts }) => nbParts * sens > 0));
  const siennes = ventes.filter(({ idDispositif }) => plans.includes(idDispositif));
  const [vendu, place] = [siennes, achats].map((siens) => getSomme(siens.map(({ montant }) => montant)));
  return achats.every(({ idDispositif }) => plans.includes(idDispositif)) ? Math.max(0, place - vendu) : 0;
}

/**
 * Locked money of some plans that orders move, and new money that they get; nothing is known while one has sold a part, or
 * will take some of it elsewhere for good, or into a fund that is closed to withdrawals.
 */
function getBloqueEnMouvement(
  { operations = [], ordres = {}, plans: siens }: Saver,
  plans: readonly string[],
): number | undefined {
  const replaces = operations
    .filter(({ type }) => ['ARB', 'ECHLEG'].includes(type))
    .map(({ idOpeInd, operationAnnulable, datePrevComptaFCP, instructions = [] }) => {
      const { mouvements = [] } = ordres[idOpeInd] ?? {};
      const isVendu = !mouvements.some(({ nbParts }) => nbParts < 0);
      const isCommence = instructions.some(({ indicateurArbitrage, dateVlReel }) => indicateurArbitrage && dateVlReel);
      const isAilleurs = mouvements.some(({ nbParts, idDispositif }) => nbParts > 0 && !plans.includes(idDispositif));
      const isFerme = mouvements.some(
        ({ nbParts, idDispositif, idFonds }) =>
          nbParts > 0 &&
          siens.some((plan) => plan.idDispositif === idDispositif && plan.fondsSansRetrait?.includes(idFonds)),
      );
      const isPerdu = !operationAnnulable && (isFerme || (isAilleurs && !isVendu));
      // What the event does not free where it is can only be waited for: in time, and where it will free it.
      const isVenu = mouvements.some((un) => un.nbParts < 0 && !plans.includes(un.idDispositif) && !isDisponible(un));
      const isVain = isVenu && (isFerme || !datePrevComptaFCP);
      return { mouvements, isVendu, isEnPartie: isPerdu || isVain || (isCommence && !isVendu) };
    });
  if (replaces.some(({ isEnPartie }) => isEnPartie)) return undefined;
  const neufs = operations
    .filter(({ type, statut }) => type === 'SOUS' && statut !== 'EN_COURS')
    .flatMap(({ idOpeInd }) => ordres[idOpeInd]?.mouvements ?? []);
  return getSomme([
    ...neufs.filter(({ idDispositif }) => plans.includes(idDispositif)).map(({ montant }) => montant),
    ...replaces.flatMap(({ mouvements, isVendu }) =>
      mouvements
        .filter(({ nbParts, idDispositif }) => nbParts < 0 !== isVendu && plans.includes(idDispositif))
        .filter((un) => un.isNeuf || !isDisponible(un))
        .map(({ montant }) => montant),
    ),
    ...replaces.map(({ mouvements, isVendu }) => (isVendu ? 0 : getRebloque(mouvements, plans))),
  ]);
}

/** The price of a part of each fund, and what rounding takes. */
const getPrixParts = (mouvements: readonly MouvementParts[]) =>
  0.02 +
  getSomme(
    [...new Set(mouvements.map(({ idFonds }) => idFonds))].map((id) => {
      const { vl, precisionParts } = fondsOf(id);
      return vl / 10 ** (precisionParts || 4) + 0.01;
    }),
  );

/** Of the funds that are sold. */
export const getPartsEntieres = (mouvements: readonly MouvementParts[]) =>
  getPrixParts(mouvements.filter(({ nbParts }) => nbParts < 0));

/** Where the shares that were chosen, by plan and fund, are not those of the money that moves. */
function getEcarts(
  parts: Readonly<Record<string, number>>,
  mouvements: readonly MouvementParts[],
  { plans }: Saver,
  tolerance: number,
): string[] {
  const getMontant = (siens: readonly MouvementParts[]) => getSomme(siens.map(({ montant }) => montant));
  const [total, choisi] = [getMontant(mouvements), getSomme(Object.values(parts))];
  return Object.entries(parts).flatMap(([cle, part]) => {
    const [idDispositif, idFonds] = cle.split('/');
    const isEntier = plans.some((plan) => plan.idDispositif === idDispositif && isPilote(plan));
    const siens = mouvements.filter((un) => un.idDispositif === idDispositif && (isEntier || un.idFonds === idFonds));
    const [attendu, montant] = [(total * part) / choisi, getMontant(siens)];
    const isPareil = Math.abs(attendu - montant) <= tolerance;
    return isPareil ? [] : [`${cle}: ${montant} of ${total}, not ${attendu}`];
  });
}

/** The money of some plans that no order has taken yet. */
export function getLibre(saver: Saver, offre: Omit<Offre, 'montant'>): number {
  const isOffert = (parts: { idFonds: string; echeance?: string; idDispositif: string }) =>
    (!offre.idDispositif || offre.idDispositif === parts.idDispositif) &&
    (!offre.idFonds || offre.idFonds === parts.idFonds) &&
    (!offre.isDisponible || isDisponible({ ...parts, nbParts: 0 }));
  const tenus = saver.plans.flatMap(({ idDispositif, avoirs }) => avoirs.map((avoir) => ({ ...avoir, idDispositif })));
  const pris = getMouvements(saver).filter(({ nbParts }) => nbParts < 0);
  return getSomme([...tenus, ...pris].filter(isOffert).map(({ idFonds, nbParts }) => nbParts * fondsOf(idFonds).vl));
}

/** Only what an employer adds without telling it makes a line larger. */
function getLignesChangees({ arrivees = [], ajout }: EffetOrdre, confirmation: EffetOrdre): unknown[] {
  const lues = [...(confirmation.arrivees ?? [])];
  return arrivees.filter(({ type, libelle, profil, montant }) => {
    const i = lues.findIndex(
      (lue) =>
        lue.type === type &&
        lue.libelle === libelle &&
        lue.profil === profil &&
        (lue.montant === montant || (!ajout && lue.montant > montant)),
    );
    return i < 0 || !lues.splice(i, 1).length;
  });
}

type Parts = readonly [fonds: string, parts: number];
const getParts = (plans: Saver['plans'], sens: number): Parts[] =>
  plans.flatMap(({ idDispositif, avoirs }) =>
    avoirs.map(({ idFonds, nbParts }) => [`${idDispositif}/${idFonds}`, sens * nbParts] as const),
  );
const getPartsOrdre = ({ type, instructions = [] }: Operation): Parts[] =>
  instructions
    .filter(({ statut, dateVlReel }) => statut !== 'ANNULE' && dateVlReel)
    .map(({ idDispositif, idFonds, indicateurArbitrage, nombreDeParts = 0 }) => [
      `${idDispositif}/${idFonds}`,
      indicateurArbitrage === 'Source' || type.startsWith('RACH') ? -nombreDeParts : nombreDeParts,
    ]);
const getSommes = (parts: readonly Parts[]) =>
  [...new Set(parts.map(([fonds]) => fonds))].map((fonds): Parts => [
    fonds,
    getSomme(
      parts.filter(([autre]) => autre === fonds).map(([, nombre]) => nombre),
      5,
    ),
  ]);
const getComptables = ({ operations = [] }: Saver, genre: string) =>
  operations.filter(({ type, statut }) => statut === 'CPTA' && type.startsWith(genre));

const getDoubles = (lignes: readonly unknown[]) => {
  const lues = lignes.map((ligne) => JSON.stringify(ligne));
  return lues.filter((ligne, i) => lues.indexOf(ligne) < i);
};

const ecart = (a?: number, b = NaN, tolerance = 0) =>
  a !== undefined && !(Math.abs(a - b) <= tolerance) && `${a} became ${b}`;

export interface Faute {
  regle: string;
  quoi: unknown;
}

const getPremiere = <T>(regles: Record<string, Regle<T>>, sur: T): Faute | undefined =>
  Object.entries(regles)
    .map(([regle, verifier]) => ({ regle, quoi: verifier(sur) }))
    .find(({ quoi }) => (Array.isArray(quoi) ? quoi.length : quoi));

export const getFaute = (parcours: Parcours) =>
  getPremiere(PARCOURS, parcours) ?? (parcours.ordre && getPremiere(ORDRES, parcours.ordre));
export const getFauteSuite = (suite: Suite) => getPremiere(SUITES, suite) ?? getPremiere(PROMESSES, suite);
