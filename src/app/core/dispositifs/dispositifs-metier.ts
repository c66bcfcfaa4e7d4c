import { groupBy } from '../utils/lists';
import { type Plan } from './dispositifs.model';
import { comparerPlans, getFondsSort, type Rang } from './familles';
import { isGestionProfilee } from './plan';
import { getFaqType } from './questions';

/** The plans under one business code, as a payment or a bonus is shared out among them. */
export interface DispositifMetier extends Pick<
  Plan,
  | 'typeDispositif'
  | 'codeDispositifMetier'
  | 'libelleDispositifMetier'
  | 'nom'
  | 'isContrat'
  | 'isAssurantiel'
  | 'nomEntreprise'
  | 'idEntreprise'
  | 'dureeBlocage'
  | 'codeRegroupement'
  | 'idContratPER'
  | 'numeroAffilieRetraite'
  | 'numeroContratPER'
> {
  listDispos: Plan[];
  /** 0 without one. */
  ordreAffichage: number;
  flagDeployePacte: boolean;
  /** Topic of the knowledge base. */
  faqEgain: string;
}

/** Groups plans by their business code, in the order in which they come. */
export function grouperPlans(plans: readonly Plan[]): DispositifMetier[] {
  const codes = new Set(plans.map(({ codeDispositifMetier }) => codeDispositifMetier));
  const groups = groupBy(plans, 'codeDispositifMetier');
  return [...codes].map((code) => toDispositifMetier(groups[code]));
}

function toDispositifMetier(listDispos: Plan[]): DispositifMetier {
  const [first] = listDispos;
  const flagDeployePacte = listDispos.some((plan) => plan.flagDeployePacte);
  return {
    typeDispositif: first.typeDispositif,
    codeDispositifMetier: first.codeDispositifMetier,
    libelleDispositifMetier: first.libelleDispositifMetier,
    nom: first.nom,
    listDispos,
    isContrat: first.isContrat,
    isAssurantiel: first.isAssurantiel,
    nomEntreprise: first.nomEntreprise,
    idEntreprise: first.idEntreprise,
    dureeBlocage: first.dureeBlocage,
    codeRegroupement: first.codeRegroupement,
    ordreAffichage: Math.max(...listDispos.map((plan) => plan.ordreAffichageDispositif ?? 0)),
    flagDeployePacte,
    faqEgain: getFaqType({ ...first, flagDeployePacte }),
    idContratPER: first.idContratPER,
    numeroAffilieRetraite: first.numeroAffilieRetraite,
    numeroContratPER: first.numeroContratPER,
  };
}

/** The order in which a payment shows its plans; one for the employer's top-up starts with employee savings. */
export const ordreDispositifs = <T extends Rang>(plans: readonly T[], typeVersement: string): T[] =>
  [...plans].sort((a, b) => comparerPlans(a, b, typeVersement === 'abondement' ? 1 : -1));

/** Sorts the funds of each plan. */
export const ordreSupports = (plans: readonly Plan[]): Plan[] =>
  plans.map((plan) => ({ ...plan, positionsSalarieFondsDto: getFondsSort(plan) }));

/** A piloted plan takes money only once the saver has said how it is to be run. */
export function isProfilComplet(plan: Plan): boolean {
  const { profilDeRisque, dateHorizonPlacement } = plan.profilePilotageDto ?? {};
  return !!profilDeRisque && (!!dateHorizonPlacement || isGestionProfilee(plan));
}

/** The plan accepts a payment that is made once, or one that comes back. */
export const checkVV = ({ flagVVE, flagVVP }: Plan, frequence: 'unique' | 'programme') =>
  !!(frequence === 'unique' ? flagVVE : flagVVP);
