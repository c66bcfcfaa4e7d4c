import type { Dispositif, Echeance, PositionFonds } from '../../src/app/core/dispositifs/dispositifs.model.ts';
import type { Poche } from '../../src/app/core/dispositifs/poches.ts';
import type { VersementProgramme } from '../../src/app/core/versement/versement.service.ts';
import { getArrondis, getRepartition as partager, getSomme as somme } from '../../libs/common/arrondis.ts';
import { getAnnee, getOrigine, jour, minuit } from '../commun/jours.ts';
import { bilingue } from '../commun/langue.ts';
import type { Avoir, GestionPer, Plan } from '../commun/saver.ts';
import {
  ATTENTE,
  EN_EUROS,
  FONDS,
  fondsOf,
  gainOf,
  getDernierPrix,
  getJourPrixAu,
  hasPrixFixe,
  prixAu,
  prixDu,
  valeurPartAu,
} from './fonds.ts';

/** The risk profiles of retirement contracts. */
export const PROFILS: Record<string, string> = { P: 'Prudent', E: 'Équilibré', D: 'Dynamique' };

/** The management that a compartment has until the saver changes it. */
export const gestionOf = ({ gestion }: Pick<Plan, 'gestion'>): GestionPer =>
  gestion ?? { codeInvestissement: 'DR', codeProfilInvestissement: 'E' };

const MODES = { LS: 'LIBRE', DR: 'PILOTE', GE: undefined } as const;

/** The management of a contract, as a plan tells it. */
function toPilotage(plan: Pick<Plan, 'dispositifArt83' | 'gestion'>): Partial<Dispositif> {
  if (!plan.dispositifArt83) return {};
  const { codeInvestissement, codeProfilInvestissement: code } = gestionOf(plan);
  return {
    modeGestionDispositif: MODES[codeInvestissement],
    ...(codeInvestissement === 'DR' && {
      profilePilotageDto: { profilDeRisque: PROFILS[code], codeProfilDeRisque: code },
    }),
  };
}

/** Money for which the saver chooses nothing goes where there is no risk. */
const FONDS_PAR_DEFAUT = '101';
/** A company's own shares take no new money, and are sold by another way. */
export const ACTIONNARIAT = '106';
/** Until when a plan keeps them in their fund; those that were available from the beginning stay there. */
export const getFinContrainte = ({ echeance }: Pick<Avoir, 'echeance'>) => echeance && `${echeance.slice(0, 4)}-02-15`;
export function isDeplacable(avoir: Avoir): boolean {
  const fin = getFinContrainte(avoir);
  return avoir.idFonds !== ACTIONNARIAT || (!!fin && fin <= jour());
}
/** The funds of a piloted plan. */
const HORIZON = ['107', '108'];
/** The funds of an insurer. */
const ASSURANCE = ['101', '105', '109'];

export const isPilote = ({ modeGestionDispositif }: Pick<Plan, 'modeGestionDispositif'>) =>
  modeGestionDispositif === 'PILOTE';

/** What a regular payment puts into a fund each time. */
export const ligneReguliere = (
  plan: Pick<Plan, 'idDispositif' | 'typeDispositif' | 'libelleDispositif'> & Partial<Plan>,
  idFonds: string,
  montantNet: number,
): NonNullable<VersementProgramme['vvpInstruction']>[number] => ({
  idDispositif: plan.idDispositif,
  titreDuDispositif: plan.libelleDispositif,
  libelleDispositifMetier: plan.libelleDispositifMetier ?? plan.libelleDispositif,
  typeDeDispositif: plan.typeDispositif,
  modeGestionDispositif: isPilote(plan) ? 'PILOTE' : 'LIBRE',
  naturePoche: plan.naturePoche,
  nomFonds: fondsOf(idFonds).libelle,
  montantNet,
});

/** The funds of a plan that take money. */
export function fondsOuverts(
  plan: Pick<Plan, 'modeGestionDispositif' | 'typeGestionnaire' | 'flagDispositifSousAutorise' | 'offre'>,
): string[] {
  if (plan.flagDispositifSousAutorise === false) return [];
  if (plan.offre) return plan.offre;
  if (isPilote(plan)) return HORIZON;
  if (plan.typeGestionnaire === 'ASSURANCE') return ASSURANCE;
  return [...FONDS.keys()].filter((id) => ![ACTIONNARIAT, '109', ...HORIZON].includes(id));
}

export { partager, somme };
export const round = (value: number, decimals = 2) => getArrondis(value, decimals);

/** The parts that an amount buys. */
export function avoir(idFonds: string, montant: number, echeance?: string): Avoir {
  const { vl, precisionParts } = fondsOf(idFonds);
  return { idFonds, nbParts: round(montant / vl, precisionParts || 4), echeance };
}

export const verseOf = ({ idFonds, nbParts, verse }: Avoir) =>
  verse ?? nbParts * prixDu(idFonds, getOrigine()) * (1 - gainOf(idFonds));

export const montantOf = ({ idFonds, nbParts }: Avoir) => round(nbParts * fondsOf(idFonds).vl);

/** The amounts of several holdings of one fund, at one price: they add up to the value of all their parts. */
export function montantsOf(avoirs: readonly Avoir[], vl = avoirs.length ? fondsOf(avoirs[0].idFonds).vl : 0): number[] {
  let vues = 0;
  return avoirs.map(({ nbParts }) => {
    const avant = round(vues * vl);
    vues = round(vues + nbParts, 6);
    return round(round(vues * vl) - avant);
  });
}

/** What holdings are worth: the parts of each fund are added up, priced, and rounded once. */
export const valeurOf = (avoirs: readonly Avoir[]) =>
  somme(
    [...new Set(avoirs.map(({ idFonds }) => idFonds))].flatMap((id) =>
      montantsOf(avoirs.filter((a) => a.idFonds === id)),
    ),
  );

const POCHES: Record<Poche, string> = {
  ES: bilingue('Épargne salariale', 'Employee savings'),
  VVDF: bilingue('Versements déduits', 'Payments deducted'),
  VVNDF: bilingue('Versements non déduits', 'Payments not deducted'),
  CO: bilingue('Cotisations de retraite', 'Retirement contributions'),
};

/** A new pocket beside another one of its plan. */
export const ouvrirPoche = ({ passe: _passe, ...plan }: Plan, naturePoche: Poche): Plan => ({
  ...plan,
  idDispositif: plan.idDispositif + naturePoche,
  naturePoche,
  libelleDispositif: POCHES[naturePoche],
  avoirs: [],
  ouvertLe: jour(),
});

/** The company pays into a pocket of its own. */
export const prendPrime = ({ naturePoche = 'ES' }: Pick<Plan, 'naturePoche'>) => naturePoche === 'ES';

/** That pocket of each retirement plan that has none yet. The first order that needs it opens it. */
export function pochesAOuvrir(plans: readonly Plan[]): Plan[] {
  const retraite = plans.filter(({ codeRegroupement }) => codeRegroupement === 'ER');
  const memes = [...new Set(retraite.map(({ codeDispositifMetier }) => codeDispositifMetier))].map((code) =>
    retraite.filter(({ codeDispositifMetier }) => codeDispositifMetier === code),
  );
  return memes.filter((poches) => !poches.some(prendPrime)).map(([premiere]) => ouvrirPoche(premiere, 'ES'));
}

/** Where an employer's bonus goes without a choice: into one fund of one plan, which takes it where there is such a one. */
export function defautOf(plans: readonly Plan[], idEnt: string, prime: 'INT' | 'RSP') {
  const ouverts = plans.filter(
    (plan) =>
      plan.idEntreprise === idEnt && plan.codeRegroupement !== 'RC' && prendPrime(plan) && fondsOuverts(plan).length,
  );
  const preneurs = ouverts.filter((plan) => plan.flagDispositifActif && plan[`flagDispositif${prime}`]);
  // Savings come before retirement, and what is shown first before the rest.
  const rang = ({ codeRegroupement, ordreAffichageDispositif = 0, ...plan }: Plan) =>
    Number(codeRegroupement !== 'ES') * 100 + ordreAffichageDispositif * 2 + Number(isPilote(plan));
  const [plan] = (preneurs.length ? preneurs : ouverts).sort((a, b) => rang(a) - rang(b));
  if (!plan) return undefined;
  return { idDispositif: plan.idDispositif, idFonds: fondsParDefaut(plan) };
}

/** The fund of a plan that takes money for which nobody has chosen one. */
export function fondsParDefaut(plan: Plan) {
  const fonds = fondsOuverts(plan);
  return fonds.includes(FONDS_PAR_DEFAUT) ? FONDS_PAR_DEFAUT : fonds[0];
}

export const isDisponible = ({ echeance }: Avoir) => !echeance || echeance <= jour();

/** A day in some years, so that the demo does not age. */
export const dansAnnees = (annees: number, jour = '06-01') => `${getAnnee() + annees}-${jour}`;

/** The plan as the back end tells it. */
export function toDispositif({
  avoirs,
  ouvertLe: _ouvertLe,
  passe: _passe,
  fondsSansRetrait = [],
  offre,
  gestion,
  dateRente: _dateRente,
  interetsAu: _interetsAu,
  pilotageSuivi: _pilotageSuivi,
  ...plan
}: Plan): Dispositif {
  const ids = [...new Set(avoirs.map(({ idFonds }) => idFonds))];
  const total = valeurOf(avoirs);
  const positions = ids.map((id) => {
    const siens = avoirs.filter(({ idFonds }) => idFonds === id);
    const position = toPosition(id, siens, total, fondsOuverts({ ...plan, offre }).includes(id));
    if (fondsSansRetrait.includes(id)) {
      for (const echeance of position.positionSalarieFondsEchDto) echeance.nbPartsBloqueRachat = echeance.nbParts;
    }
    return position;
  });
  return {
    ...plan,
    ...toPilotage({ ...plan, gestion }),
    mtBrut: total,
    mtBrutDispo: somme(positions.map(({ mtBrutDispo }) => mtBrutDispo)),
    positionsSalarieFondsDto: positions,
  };
}

/** How long money should stay in a fund, by its risk. */
const DUREES = {
  courte: bilingue('1 an', '1 year'),
  moyenne: bilingue('3 ans', '3 years'),
  longue: bilingue('5 ans', '5 years'),
};

/** A fund as a plan tells it, with what is held of it. `isOuvert`: it takes money there. */
export function toPosition(idFonds: string, avoirs: Avoir[], total: number, isOuvert = true): PositionFonds {
  const { libelle, vl, precisionParts, SRRI, periodiciteVl, performances } = fondsOf(idFonds);
  // What is available is priced first, as a withdrawal does.
  const tenus = [...avoirs].sort((a, b) => Number(isDisponible(b)) - Number(isDisponible(a)));
  const montants = montantsOf(tenus);
  const echeances: Echeance[] = tenus.map(({ echeance, nbParts }, i) => ({
    dtEcheance: echeance && minuit(echeance),
    mtBrut: montants[i],
    nbParts,
  }));
  const mtBrut = valeurOf(avoirs);
  const [unAn, cinqAns] = performances;
  const performanceDtoList = [
    { codeDonnee: 'BIP_PERF_1Y_N', valeur: unAn },
    { codeDonnee: 'PERF365_GLIS_5Y_N', valeur: cinqAns },
    { codeDonnee: 'PERF_GLIS_5Y_NA_N', valeur: round(((1 + cinqAns / 100) ** 5 - 1) * 100), source: 'CALCULE' },
  ].map((performance) => ({ ...performance, dtFin: minuit(jour()) }));
  return {
    idFonds,
    codeFonds: `F${idFonds}`,
    libelleFonds: libelle,
    mtBrut,
    mtBrutDispo: valeurOf(avoirs.filter(isDisponible)),
    mtPMV: round(mtBrut - avoirs.reduce((total, un) => total + verseOf(un), 0)),
    nbParts: somme(
      avoirs.map(({ nbParts }) => nbParts),
      precisionParts || 4,
    ),
    precisionParts,
    pourcentageSupport: total ? round((mtBrut * 100) / total) : 0,
    // Where there is none, a text says so.
    SRRI: (SRRI || '0 - Non Communiqué') as number,
    vl,
    dtVl: minuit(getDernierPrix(idFonds)),
    periodiciteVlFonds: periodiciteVl,
    ...(SRRI && { horizonPlacement: SRRI < 3 ? DUREES.courte : SRRI < 5 ? DUREES.moyenne : DUREES.longue }),
    ...(idFonds === EN_EUROS && { vlGarantie: vl, montantGaranti: mtBrut }),
    ...(idFonds === '103' && { idVideo: 'solidaire' }),
    urlFicheFonds: bilingue(`/public/fonds/${idFonds}/document`, `/public/fonds/${idFonds}/document?locale=en-GB`),
    positionSalarieFondsEchDto: echeances,
    performanceDtoList,
    statutFonds: 'Actif',
    fondsVerrouille: false,
    vvautoriseC: isOuvert,
    flagINT: isOuvert,
    flagRSP: isOuvert,
  };
}

/** A plan of `planAu` with the prices of that day, and the parts that made its amounts then. */
export function coterAu(dispositif: Dispositif, date: string): Dispositif {
  const positions = dispositif.positionsSalarieFondsDto.map((position) => {
    const { idFonds, nbParts, precisionParts } = position;
    if (idFonds === ATTENTE.id) return { ...position, nbParts: 0, vl: 0, performanceDtoList: [] };
    const vl = prixAu(idFonds, date);
    return {
      ...position,
      nbParts: round((nbParts * fondsOf(idFonds).vl) / vl, precisionParts || 4),
      vl,
      dtVl: minuit(getJourPrixAu(idFonds, date)),
    };
  });
  return { ...dispositif, positionsSalarieFondsDto: positions };
}

/**
 * The plan as it was on a day, at the price of that day. What it held before the demo began is made up: the same for a year, of
 * which no operation is told, and before that less and less.
 */
export function planAu(plan: Plan, date: string): Plan {
  const { ouvertLe, passe = [] } = plan;
  const debut = passe[0]?.jusque ?? jour();
  const { avoirs } = passe.find(({ jusque }) => date <= jusque) ?? plan;
  const [avant, age] = [monthsSince(date, debut), monthsSince(ouvertLe, debut)];
  const avantAn = Math.max(avant - 12, 0);
  const reste = avant > 0 && avant >= age ? 0 : avantAn ? (1 - avantAn / (age - 12)) ** 0.7 : 1;
  // Not in a straight line; but what has a fixed price never falls.
  const vague = 1 + 0.02 * Math.sin(avantAn);
  return {
    ...plan,
    avoirs: avoirs.map((avoir) => {
      const { vl, precisionParts } = fondsOf(avoir.idFonds);
      const part = hasPrixFixe(avoir.idFonds) ? reste : reste * vague;
      const nbParts = (avoir.nbParts * part * valeurPartAu(avoir.idFonds, date)) / vl;
      return { ...avoir, nbParts: round(nbParts, precisionParts || 4), verse: verseOf(avoir) * part };
    }),
  };
}

export function monthsSince(debut: string, fin = jour()): number {
  const [[year, month], [thisYear, thisMonth]] = [debut, fin].map((date) => date.split('-').map(Number));
  return (thisYear - year) * 12 + thisMonth - month;
}
