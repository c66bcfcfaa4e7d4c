import { type Plan } from '../dispositifs/dispositifs.model';
import { type Entreprise } from '../entreprise/entreprise.model';
import { type SalarieDto } from '../entreprise/salaries.state';
import { isQuotidien } from '../fonds/fonds.model';
import { prendArgent } from '../fonds/fonds-offerts';
import { addDaysToDate, addWorkingDaysToDate, getAujourdhui } from '../utils/dates';
import { getSommeEntiere } from '../utils/money';
import { type VersementPropose } from './abondement.model';
import { getPlansOuverts, getVersables, isFrequenceOuverte, isPourPlusTard, isVerrouille, type Offre } from './plans';
import { getAbondement } from './regles-abondement';

interface Contexte {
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
  emploi?.sousStatut !== 'EXPATRIE' &&
  !emploi?.etablissementDto?.flagVvNonAutorise &&
  !isPourPlusTard(emploi?.dtAccessVV);

/**
 * The next price is known the day after: then the payment is placed, and its year counts. Where a fund has none each day, the
 * next one can be a week away: a piloted plan buys all of its funds, elsewhere one that earns the top-up is enough. What an
 * empty plan buys may not be known.
 */
function isPlaceCetteAnnee({ gestion, positionsSalarieFondsDto: fonds }: Plan) {
  const isPilote = gestion === 'pilote';
  const rapides = fonds
    .filter((un) => prendArgent(un, 'VV') && (isPilote || un.flagAbondableVV))
    .map(({ periodiciteVlFonds }) => isQuotidien(periodiciteVlFonds));
  const isLent = isPilote ? rapides.includes(false) : !rapides.includes(true);
  const aujourdhui = getAujourdhui();
  const placement = addWorkingDaysToDate(addDaysToDate(aujourdhui, isLent ? 7 : 1), 1);
  return placement.getUTCFullYear() === aujourdhui.getUTCFullYear();
}

/** The plans that take a payment today, in time for this year. */
const getOuverts = ({ plans, offre }: Contexte) =>
  (offre ? getPlansOuverts(plans, offre).filter((plan) => !isVerrouille(plan)) : getVersables(plans)).filter(
    (plan) => plan.flagVVE && !isPourPlusTard(plan.dtAccessEntVV) && isPlaceCetteAnnee(plan),
  );

/** Of the payments that earn most, those that can be made today, and still earn this year's top-up. */
export function getGagnables(proposes: readonly VersementPropose[], contexte: Contexte): VersementPropose[] {
  if (!isOuvert(contexte)) return [];
  const ouverts = getOuverts(contexte);
  return proposes.filter((propose) => ouverts.some(({ idDispositif }) => idDispositif === propose.idDispositif));
}

/** What they earn: nothing is left, or `undefined`, as nobody knows, or it can't be earned any more. */
export function getAbondementGagnable(
  proposes: readonly VersementPropose[] | undefined,
  contexte: Contexte,
): number | undefined {
  const getSommeNette = (versements: readonly VersementPropose[]) =>
    getSommeEntiere(versements.map(({ mtAbondementNet }) => mtAbondementNet));
  const reste = proposes && getSommeNette(proposes);
  if (!reste) return reste;
  return getSommeNette(getGagnables(proposes, contexte)) || undefined;
}
