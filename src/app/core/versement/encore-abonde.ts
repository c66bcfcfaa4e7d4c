import { getJourPrix } from '@vek/common';
import { type Plan } from '../dispositifs/dispositifs.model';
import { type Entreprise } from '../entreprise/entreprise.model';
import { type SalarieDto } from '../entreprise/salaries.state';
import { isQuotidien } from '../fonds/fonds.model';
import { prendArgent } from '../fonds/fonds-offerts';
import { getJourPrevu } from '../operation/lettres';
import { type Instruction, type Operation } from '../operation/operation.model';
import { getMoyen } from '../operation/reglements';
import { addWorkingDaysToDate, getAujourdhui, getJour } from '../utils/dates';
import { getSommeEntiere } from '../utils/money';
import { type VersementPropose } from './abondement.model';
import {
  getPlansOuverts,
  getVersables,
  isEmploiFerme,
  isFrequenceOuverte,
  isPourPlusTard,
  isVerrouille,
  type Offre,
} from './plans';
import { getAbondement } from './regles-abondement';

export interface Contexte {
  entreprise?: Entreprise;
  emploi?: SalarieDto;
  plans: readonly Plan[];
  /** The funds that the employer opens to payments, where they are known: a plan in which none takes money takes none. */
  offre?: Offre;
}

/** A payment given today can be made, and earn something. */
const isOuvert = ({ entreprise, emploi }: Contexte) =>
  !!entreprise &&
  getAbondement({ entreprise, emploi }) !== 'aucun' &&
  isFrequenceOuverte(entreprise, 'unique') &&
  !emploi?.etablissementDto?.flagVvNonAutorise &&
  !isEmploiFerme(emploi);

/** The next price is known the day after: then a payment given today is placed at the earliest, and its year counts. */
export const getPremierPlacement = (isRapide = true, donne: Date | string = getAujourdhui()) =>
  addWorkingDaysToDate(getJourPrix(new Date(donne), isRapide), 1);

/** The same for what an order places, given again today, or on another day. */
export const getPlacement = ({ instructions = [] }: Operation, donne?: Date | string) =>
  getPremierPlacement(
    instructions.every(({ periodVLFonds }) => isQuotidien(periodVLFonds)),
    donne,
  );

/** The year of this day is that of its top-up: for money that is awaited the day on which it could have been placed at once. */
export function getJourAjout(ordre: Operation): string {
  const { reglements, dateDeLaDemande } = ordre;
  const isAttendu = reglements?.some(({ type }) => getMoyen(type)?.argent === 'attendu');
  return getJour((!isAttendu && getJourPrevu(ordre)) || getPlacement(ordre, dateDeLaDemande));
}

/**
 * Where a fund has no price each day, the next one can be a week away: a piloted plan buys all of its funds, elsewhere one
 * that earns the top-up is enough. What an empty plan buys may not be known.
 */
function isPlaceCetteAnnee({ gestion, positionsSalarieFondsDto: fonds }: Plan) {
  const isPilote = gestion === 'pilote';
  const rapides = fonds
    .filter((un) => prendArgent(un, 'VV') && (isPilote || un.flagAbondableVV))
    .map(({ periodiciteVlFonds }) => isQuotidien(periodiciteVlFonds));
  const isLent = isPilote ? rapides.includes(false) : !rapides.includes(true);
  return getPremierPlacement(!isLent).getUTCFullYear() === getAujourdhui().getUTCFullYear();
}

/** The plans that take a payment today. */
const getOuverts = ({ plans, offre }: Contexte) =>
  (offre ? getPlansOuverts(plans, offre).filter((plan) => !isVerrouille(plan)) : getVersables(plans)).filter(
    (plan) => plan.flagVVE && !isPourPlusTard(plan.dtAccessEntVV),
  );

/** Of what a payment places, the lines that could earn something today. Of a fund that is not known nobody can say. */
export function getAbondables(lignes: readonly Instruction[], contexte: Contexte): Instruction[] {
  const ouverts = isOuvert(contexte) ? getOuverts(contexte) : [];
  return lignes.filter((ligne) => {
    const plan = ouverts.find(({ idDispositif }) => idDispositif === ligne.idDispositif);
    const fonds = plan?.positionsSalarieFondsDto.find(({ idFonds }) => idFonds === ligne.idFonds);
    return !!plan && ligne.origineAvoirs !== 'ABD' && (!fonds || !!fonds.flagAbondableVV);
  });
}

/** Of the payments that earn most, those that can be made today. */
function getPossibles(proposes: readonly VersementPropose[], contexte: Contexte) {
  const ouverts = isOuvert(contexte) ? getOuverts(contexte) : [];
  return proposes.flatMap((propose) => {
    const plan = ouverts.find(({ idDispositif }) => idDispositif === propose.idDispositif);
    return plan ? [{ propose, isATemps: isPlaceCetteAnnee(plan) }] : [];
  });
}

/** Those that still earn this year's top-up. */
export const getGagnables = (proposes: readonly VersementPropose[], contexte: Contexte): VersementPropose[] =>
  getPossibles(proposes, contexte).flatMap(({ propose, isATemps }) => (isATemps ? propose : []));

/** What they earn: nothing is left, or it is too late for this year; `undefined` where nobody knows, or no payment can be made. */
export function getAbondementGagnable(
  proposes: readonly VersementPropose[] | undefined,
  contexte: Contexte,
): number | undefined {
  const getSommeNette = (versements: readonly VersementPropose[]) =>
    getSommeEntiere(versements.map(({ mtAbondementNet }) => mtAbondementNet));
  const reste = proposes && getSommeNette(proposes);
  if (!reste) return reste;
  const possibles = getPossibles(proposes, contexte);
  return possibles.length ? getSommeNette(getGagnables(proposes, contexte)) : undefined;
}
