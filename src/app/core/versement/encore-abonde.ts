import { type Plan } from '../dispositifs/dispositifs.model';
import { type Entreprise } from '../entreprise/entreprise.model';
import { type SalarieDto } from '../entreprise/salaries.state';
import { addDaysToDate, addWorkingDaysToDate, getAujourdhui } from '../utils/dates';
import { getSommeEntiere } from '../utils/money';
import { type VersementPropose } from './abondement.model';
import { getVersables, isFrequenceOuverte, isPourPlusTard, isVerrouille } from './plans';
import { getAbondement } from './regles-abondement';

/** The payments that earn most, without those into a plan that takes none today. */
export const getPossibles = (proposes: readonly VersementPropose[], plans: readonly Plan[]) =>
  proposes.filter(
    ({ idDispositif }) =>
      !plans.some(
        (plan) => plan.idDispositif === idDispositif && (isVerrouille(plan) || isPourPlusTard(plan.dtAccessEntVV)),
      ),
  );

interface Contexte {
  entreprise?: Entreprise;
  emploi?: SalarieDto;
  plans: readonly Plan[];
}

/** A payment given today can be made, and earn something. */
const isOuvert = ({ entreprise, emploi }: Contexte) =>
  !!entreprise &&
  getAbondement({ entreprise, emploi }) !== 'aucun' &&
  isFrequenceOuverte(entreprise, 'unique') &&
  emploi?.sousStatut !== 'EXPATRIE' &&
  !emploi?.etablissementDto?.flagVvNonAutorise &&
  !isPourPlusTard(emploi?.dtAccessVV);

/** The next price is known the day after: then the payment is placed, and its year counts. */
function isPlaceCetteAnnee() {
  const aujourdhui = getAujourdhui();
  const placement = addWorkingDaysToDate(addDaysToDate(aujourdhui, 1), 1);
  return placement.getUTCFullYear() === aujourdhui.getUTCFullYear();
}

/**
 * What payments given today can still earn of this year's top-up, in plans that take them: nothing is left, or `undefined`,
 * as nobody knows, or it can't be earned any more. `proposes`: the payments that earn most.
 */
export function getAbondementGagnable(
  proposes: readonly VersementPropose[] | undefined,
  contexte: Contexte,
): number | undefined {
  const reste = proposes && getSommeEntiere(proposes.map(({ mtAbondementNet }) => mtAbondementNet));
  if (!reste) return reste;
  const ouverts = getVersables(contexte.plans).filter((plan) => plan.flagVVE && !isPourPlusTard(plan.dtAccessEntVV));
  const gagnables = proposes.filter((propose) =>
    ouverts.some(({ idDispositif }) => idDispositif === propose.idDispositif),
  );
  if (!gagnables.length || !isOuvert(contexte) || !isPlaceCetteAnnee()) return undefined;
  return getSommeEntiere(gagnables.map(({ mtAbondementNet }) => mtAbondementNet));
}
