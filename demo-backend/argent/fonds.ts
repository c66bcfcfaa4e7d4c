import { getArrondis } from '../../libs/common/arrondis.ts';
import { getJourPrix } from '../../libs/common/jours-ouvres.ts';
import { getOrigine, hasAvance, jour, joursOuvresApres, veille } from '../commun/jours.ts';
import { bilingue, traduire } from '../commun/langue.ts';

/** The funds of the demo, with the last known price of a part. */
export interface FondsCatalogue {
  id: string;
  libelle: string;
  vl: number;
  /** Decimals of the parts; 0 stands for four. */
  precisionParts: number;
  /** 1 to 7; 0 when it is not told. */
  SRRI: number;
  periodiciteVl: string;
  /** Yearly performance over one and five years, in percent. */
  performances: [number, number];
}

const fonds = (
  id: string,
  libelle: string,
  vl: number,
  precisionParts: number,
  SRRI: number,
  performances: FondsCatalogue['performances'],
  periodiciteVl = 'quotidien',
): FondsCatalogue => ({ id, libelle, vl, precisionParts, SRRI, periodiciteVl, performances });

export const EN_EUROS = '109';

export const FONDS = new Map(
  [
    fonds('101', bilingue('Monétaire', 'Money market fund'), 24.318, 4, 1, [1.1, 1.1]),
    fonds('102', bilingue('Obligations Europe', 'European bonds'), 31.47, 4, 2, [0.4, 0.4]),
    fonds('103', bilingue('Solidaire Équilibre', 'Balanced solidarity fund'), 42.156, 4, 3, [3.2, 3.1]),
    fonds('104', bilingue('Actions Monde', 'World shares'), 87.92, 4, 5, [11.9, 10.6]),
    fonds('105', bilingue('Actions Europe Durables', 'Sustainable European shares'), 63.05, 4, 4, [6.7, 6.3]),
    fonds('106', bilingue('Actionnariat du Lac', 'Ateliers du Lac shares'), 9.84, 3, 7, [6.3, 5.9], 'hebdomadaire'),
    fonds('107', bilingue('Horizon Sérénité', 'Horizon Serenity'), 18.203, 4, 2, [1.2, 1.2]),
    fonds('108', bilingue('Horizon Croissance', 'Horizon Growth'), 55.611, 4, 5, [9.9, 9.0]),
    fonds(EN_EUROS, bilingue('Fonds en euros', 'Guaranteed euro fund'), 1, 2, 1, [2.6, 2.5]),
  ].map((fond) => [fond.id, fond]),
);

/** More funds than anyone can read, for measuring. No plan offers them. */
export const FONDS_NOMBREUX = new Map(
  Array.from({ length: 600 }, (_, i) =>
    fonds(`N${i}`, bilingue(`Fonds n°\u00a0${i + 1}`, `Fund no.\u00a0${i + 1}`), 10 + i, 4, 1 + (i % 7), [
      (i % 19) - 5,
      (i % 11) - 2,
    ]),
  ).map((fond) => [fond.id, fond]),
);

/** Dear and cheap parts, cut finely or not: for plans that name their funds. */
export const FONDS_DIVERS = new Map(
  [
    fonds('201', bilingue('Pierre et Patrimoine', 'Property'), 200, 2, 4, [4.1, 2.2]),
    fonds('202', bilingue('Forêts', 'Forests'), 1543.27, 3, 6, [8.2, 7.1], 'hebdomadaire'),
    fonds('203', bilingue('Trésorerie', 'Cash fund'), 0.973, 4, 3, [1.2, 0.9]),
    fonds('204', bilingue('Obligations Vertes', 'Green bonds'), 100, 3, 2, [2.5, 1.4]),
    fonds('205', bilingue('Petites Entreprises', 'Small companies'), 12.3457, 5, 5, [6.3, 4.4]),
    fonds('206', bilingue('Pays Émergents', 'Emerging markets'), 48.11, 4, 7, [-12.4, -3.2], 'hebdomadaire'),
    fonds('207', bilingue('Prudence', 'Cautious fund'), 152.45, 2, 1, [2.1, 1]),
  ].map((fond) => [fond.id, fond]),
);

/** A fund that has a price. */
export const getCote = (id: string) => FONDS.get(id) ?? FONDS_DIVERS.get(id);
export const idFondsDe = (nom?: string) =>
  [...FONDS.values(), ...FONDS_DIVERS.values()].find(({ libelle }) => libelle === nom)?.id;

/** Money lent to the employer: held, never on offer. */
export const COMPTES_BLOQUES = new Map([
  ['CCB1', fonds('CCB1', bilingue('Compte bloqué CCB', 'Blocked account (CCB)'), 1, 2, 0, [2, 2])],
]);

/** Money that is sold, and has bought nothing yet: a plan tells it on an earlier day. */
export const ATTENTE = fonds('ATTENTE', bilingue('En cours de placement', 'Being invested'), 1, 2, 0, [0, 0]);

/** What they earn comes as parts. */
export const hasPrixFixe = (id: string) => [EN_EUROS, ATTENTE.id].includes(id) || COMPTES_BLOQUES.has(id);

function getCatalogue(id: string): FondsCatalogue {
  const fond =
    getCote(id) ?? COMPTES_BLOQUES.get(id) ?? FONDS_NOMBREUX.get(id) ?? (id === ATTENTE.id ? ATTENTE : undefined);
  if (!fond) throw new Error(`No fund ${id}`);
  return fond;
}

export const fondsOf = (id: string): FondsCatalogue =>
  hasAvance() ? { ...getCatalogue(id), vl: prixDu(id, getDernierPrix(id)) } : getCatalogue(id);

/** For a sentence in English. */
export const getNomAnglais = (id: string) => traduire('en-GB', getCatalogue(id).libelle);

/**
 * The price of a day. Up to the origin it is that of the table; then it moves, the more the riskier the fund is: the least risky
 * ones only rise.
 */
export function prixDu(id: string, jour: string): number {
  const { vl, SRRI } = getCatalogue(id);
  if (hasPrixFixe(id)) return vl;
  const jours = (Date.parse(jour) - Date.parse(getOrigine())) / 86_400_000;
  const vague = SRRI > 1 ? (SRRI / 400) * Math.sin(jours * 1.7) : 0;
  return jours > 0 ? getArrondis(vl * (1 + vague + (SRRI * jours) / 20_000), 3) : vl;
}

/** The first day after another on which a fund has a price. */
const prixApres = (id: string, apres: string) =>
  getJourPrix(new Date(apres), getCatalogue(id).periodiciteVl === 'quotidien')
    .toISOString()
    .slice(0, 10);

/** A price is known on the next open day. */
export const isPrixConnu = (prix: string) => joursOuvresApres(prix, 1) <= jour();

/** Working it out takes longer than reading it, and a list has hundreds of funds. */
const derniers = new Map<string, string>();

/** The day of the last price that is known. */
export function getDernierPrix(id: string): string {
  const cle = `${jour()} ${getCatalogue(id).periodiciteVl}`;
  if (!derniers.has(cle)) {
    let dernier = prixApres(id, jour(-20));
    for (let prix = dernier; isPrixConnu(prix); prix = prixApres(id, prix)) dernier = prix;
    derniers.set(cle, dernier);
  }
  return derniers.get(cle)!;
}

/** The last day up to another one on which a fund had a price that is known by now. */
export function getJourPrixAu(id: string, date: string): string {
  const dernier = getDernierPrix(id);
  if (date >= dernier) return dernier;
  const cle = `${date} au plus ${getCatalogue(id).periodiciteVl}`;
  if (!derniers.has(cle)) {
    const avant = veille(date);
    derniers.set(cle, prixApres(id, avant) === date ? date : getJourPrixAu(id, avant));
  }
  return derniers.get(cle)!;
}

/** What was held when the demo began has gained this part of its worth in the year before. */
export const gainOf = (idFonds: string) => fondsOf(idFonds).performances[1] / 100;

/** The last price when the demo begins is not older, in days. */
const RECENT = 20;

/** What today's holding of one part was worth on a day: before the demo begins it rises by what is told as gain. */
export function valeurPartAu(id: string, date: string): number {
  const jourPrix = getJourPrixAu(id, date);
  const prix = prixDu(id, jourPrix);
  const jours = (Date.parse(getOrigine()) - Date.parse(jourPrix)) / 86_400_000 - RECENT;
  return jours <= 0 ? prix : getArrondis(prix * (1 - gainOf(id) * Math.min(jours / (365 - RECENT), 1)), 3);
}

/** The last price up to a day. Where it stays, gains come as parts. */
export const prixAu = (id: string, date: string): number => (hasPrixFixe(id) ? fondsOf(id).vl : valeurPartAu(id, date));

/** The next day on which a fund has a price, and the day on which an order placed then is settled. */
export function prochaineVl(id: string, depuis = jour()) {
  const execution = prixApres(id, depuis.slice(0, 10));
  return { execution, denouement: joursOuvresApres(execution, 2) };
}
