/*
 * Works out the figures shown for an advised plan: which funds a profile should hold, what the
 * advice may move, a projected range of values, a fund's make-up and yearly results. The fixed
 * tables are tied by position alone: a profile's place in PROFILS picks a row of GRILLES, and a
 * column of that row picks a fund in FONDS_CONSEILLES. Apart from the saver's project and orders
 * and the current day, results depend on arguments and these tables, and no function here changes
 * the saver.
 */
import type { FondsConseille, LigneFonds, PerformanceDivep, Projection } from '../../src/app/core/divep/divep.model.ts';
import type { Dispositif, ProjetDivep } from '../../src/app/core/dispositifs/dispositifs.model.ts';
import { fondsOf } from '../argent/fonds.ts';
import { ACTIONNARIAT, round, somme } from '../argent/portefeuille.ts';
import { jour, jourDansMois, minuit } from '../commun/jours.ts';
import { bilingue } from '../commun/langue.ts';
import type { Plan, Saver } from '../commun/saver.ts';
import { enRoute, retenues } from './ordres.ts';

/**
 * From most careful to boldest, in the same order as the rows of GRILLES. Moving one entry without
 * its row changes the advice.
 */
export const PROFILS = ['PRUDENT-1', 'PRUDENT-2', 'EQUILIBRE', 'DYNAMIQUE-1', 'DYNAMIQUE-2'].map(
  (code) => `DIVEP-${code}`,
);
/**
 * These are the columns of GRILLES, and 105 stands before 104. Sorting them would swap the last
 * two percentages of each profile.
 */
const FONDS_CONSEILLES = ['101', '102', '103', '105', '104'];
/** Percent of each fund, by profile. */
const GRILLES = [
  [70, 25, 5, 0, 0],
  [45, 35, 15, 5, 0],
  [20, 30, 20, 15, 15],
  [5, 20, 20, 25, 30],
  [0, 10, 15, 30, 45],
];
/** Years below which money is placed one step more safely. */
const HORIZON_COURT = 3;

export const projetOf = ({ projetsDivep }: Saver, id: string) =>
  projetsDivep?.find(({ idDispositif }) => idDispositif === id);

/** Where money of a profile should be for a horizon in years. */
export function conseil(profil: string, horizon: number): FondsConseille[] {
  // One rank down for a horizon under 3 years, with 0 as the floor: EQUILIBRE is rank 2, so a
  // horizon of 2 gives rank 1 (45, 35, 15, 5), while 3 keeps rank 2. An unknown profile has index
  // -1 and so also gets the most careful row.
  const rang = Math.max(0, PROFILS.indexOf(profil) - (horizon < HORIZON_COURT ? 1 : 0));
  return GRILLES[rang].flatMap((pourcentage, i) => {
    const { id, performances, SRRI } = fondsOf(FONDS_CONSEILLES[i]);
    // Funds at 0 percent get no line, but idLigne keeps the column number: the first line of
    // DIVEP-DYNAMIQUE-2 is G5-2.
    if (!pourcentage) return [];
    return {
      idFonds: id,
      idLigne: `G${rang + 1}-${i + 1}`,
      pourcentage,
      rendement: round(performances[1] / 100, 4),
      volatilite: round(SRRI * 0.03, 4),
    };
  });
}

/** Orders change what the plan holds, until they are booked. */
export const isEnMouvement = (saver: Saver, id: string) => [...retenues(saver, id), ...enRoute(saver, id)].length > 0;

/** Marks in a plan what advice may move. The company's own shares stay where they are. */
export function marquerConseil(saver: Saver, plan: Plan, dispositif: Dispositif): Dispositif {
  // Without a project the very same object comes back, with no advice fields added.
  if (!projetOf(saver, plan.idDispositif)) return dispositif;
  const positionsSalarieFondsDto = dispositif.positionsSalarieFondsDto.map((position) =>
    position.idFonds === ACTIONNARIAT ? position : { ...position, modeAdhesionDivEp: 'D' },
  );
  return {
    ...dispositif,
    positionsSalarieFondsDto,
    mtBrutDivEp: somme(positionsSalarieFondsDto.map((p) => (p.idFonds === ACTIONNARIAT ? 0 : p.mtBrut))),
    flagAlerteOpeEnCoursDivEp: isEnMouvement(saver, plan.idDispositif),
  };
}

/** How far from the median each line runs, the lowest first. */
const ECARTS = [0, -1.8, -0.5, 0.5, 1.8];

/**
 * Each line has mois + 1 points, from today to the last month included. At month 0 they all start
 * at the amount itself, and they spread with the square root of time. The median comes first in
 * the series.
 */
export function projeter(rendement: number, volatilite: number, montant: number, mois: number): Projection {
  // With 1000, a return of 0.04 and a volatility of 0.12, the median after one year is 1040, and
  // the lines at -1.8 and 1.8 are about 838 and 1291. The return has to stay above -1 for the
  // logarithm to exist.
  const valeur = (ecart: number, annees: number) =>
    round(montant * Math.exp(Math.log(1 + rendement) * annees + ecart * volatilite * Math.sqrt(annees)));
  return {
    serie: ECARTS.map((ecart) => ({ data: Array.from({ length: mois + 1 }, (_, i) => valeur(ecart, i / 12)) })),
  };
}

/** The composition of funds, by their risk. */
const COMPOSITIONS: Record<string, [monetaires: number, obligations: number, actions: number]> = {
  '101': [1, 0, 0],
  '102': [0.05, 0.95, 0],
  '103': [0.1, 0.45, 0.45],
  '104': [0, 0, 1],
  '105': [0.02, 0, 0.98],
  '107': [0.7, 0.3, 0],
  '108': [0, 0.2, 0.8],
};
const SECTEURS: [string, number][] = [
  [bilingue('Industrie', 'Manufacturing'), 0.3],
  [bilingue('Technologie', 'Technology'), 0.25],
  [bilingue('Santé', 'Health care'), 0.2],
  [bilingue('Banques et assurances', 'Banks and insurance'), 0.15],
];
const ZONES: [string, number][] = [
  ['Europe', 0.6],
  [bilingue('Amérique du Nord', 'North America'), 0.3],
  [bilingue('Asie', 'Asia'), 0.1],
];

/**
 * Shares are fractions of the whole fund, not of the class: the 0.45 of bonds in fund 103 gives
 * 0.135 for the first sector and 0.27 for Europe. A fund that the table doesn't know gives an
 * empty list.
 */
export function composition(idFonds: string): LigneFonds[] {
  const classes = ['Monetaires', 'Obligations', 'Actions'] as const;
  return (COMPOSITIONS[idFonds] ?? [0, 0, 0]).flatMap((taux, i): LigneFonds[] => {
    if (!taux) return [];
    const codeSousType = classes[i];
    const lignes = (type: LigneFonds['type'], parts: [string, number][]) =>
      parts.map(([libelleType, part]) => ({ type, libelleType, codeSousType, taux: round(taux * part, 4) }));
    // Index 0 is the money market class, which gets zones but no sectors.
    return [
      { type: 'CLASSES_ACTIFS', codeType: codeSousType, codeSousType, taux },
      ...(i ? lignes('SECTEURS', SECTEURS) : []),
      ...lignes('ZONES', ZONES),
    ];
  });
}

const PAR_AN = [0.031, -0.012, 0.046];

/** The whole time of a project, then each of its years. */
export function performances({ dtPremiereCompta }: ProjetDivep): PerformanceDivep[] {
  // A project that has booked nothing yet has no period to show.
  if (!dtPremiereCompta) return [];
  const debut = dtPremiereCompta.slice(0, 10);
  const annees: PerformanceDivep[] = [];
  for (let i = 0; i < PAR_AN.length; i++) {
    const [dtDebut, dtFin] = [i, i + 1].map((ans) => jourDansMois(12 * ans, debut));
    // Only complete years count. Days are compared as text, which works because they are written
    // year first.
    if (dtFin > jour()) break;
    annees.push({ dtDebut: minuit(dtDebut), dtFin: minuit(dtFin), perfGlobale: PAR_AN[i] });
  }
  // Years compound instead of adding up: 1.031 × 0.988 × 1.046 - 1 gives 0.0655. Without a
  // complete year the product stays 1 and the result is 0.
  const perfGlobale = round(annees.reduce((total, annee) => total * (1 + annee.perfGlobale!), 1) - 1, 4);
  return [{ dtDebut: minuit(debut), dtFin: annees.at(-1)?.dtFin ?? minuit(jourDansMois(0)), perfGlobale }, ...annees];
}
