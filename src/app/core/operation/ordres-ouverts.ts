import { createSelector } from '@ngxs/store';
import { type Plan } from '../dispositifs/dispositifs.model';
import { DispositifsState } from '../dispositifs/dispositifs.state';
import { type Entreprise } from '../entreprise/entreprise.model';
import { EntrepriseState } from '../entreprise/entreprise.state';
import { IndividuState } from '../individu/individu.state';
import { type Individu } from '../individu/individu.model';
import { getEmpechement, type Empechement } from '../individu/empechement';
import { isOuvert, OrganisationEnum, type ParametreOrganisation } from '../organisation/organisation.model';
import { OrganisationState } from '../organisation/organisation.state';
import { versementOuvert } from '../versement/ouverture';

export const ORDRES = ['versement', 'rachat', 'arbitrage'] as const;

/** An amount that is not told may be there. */
const isTenu = ({ mtBrut }: { mtBrut?: number }) => mtBrut === undefined || mtBrut > 0;

const hasEpargne = (plans: readonly Pick<Plan, 'mtBrut'>[]) => plans.some(isTenu);

type PlanTenu = Pick<Plan, 'mtBrut' | 'idEntreprise' | 'isContrat'>;
type Employeur = Pick<Entreprise, 'idEntreprise' | 'habilitationEntreprise'>;

/** The employer lets its savers change funds. One that is not known closes nothing. */
export function isArbitrageAutorise(entreprises: readonly Employeur[], id: string): boolean {
  const employeur = entreprises.find(({ idEntreprise }) => idEntreprise === id);
  return !employeur || !!employeur.habilitationEntreprise.flagInternetARB;
}

/** Contracts change funds online where one of the employers lets them. One that is not known closes nothing. */
export const isContratArbitrable = (
  entreprises: readonly Employeur[],
  plans: readonly PlanTenu[],
  principale?: string,
) =>
  entreprises.some((une) => une.habilitationEntreprise.flagArbitrageEpargneRetraiteWeb) ||
  [principale, ...plans.map(({ idEntreprise }) => idEntreprise)].some(
    (id) => id && !entreprises.some(({ idEntreprise }) => idEntreprise === id),
  );

/** There is something to move, and an employer who lets it; in contracts, the account keeper too. */
export const isArbitrageOuvert = (
  plans: readonly PlanTenu[],
  entreprises: readonly Employeur[],
  principale?: string,
  activation?: ParametreOrganisation,
) =>
  plans
    .filter(isTenu)
    .some(({ idEntreprise, isContrat }) =>
      isContrat
        ? isOuvert(activation) && isContratArbitrable(entreprises, plans, principale)
        : isArbitrageAutorise(entreprises, idEntreprise),
    );

/** Why the saver can't take money out. First what makes the others idle: nothing held, the main employer, then the saver. */
export function getEmpechementRetrait(
  plans: readonly Pick<Plan, 'mtBrut'>[],
  principale?: Pick<Entreprise, 'habilitationEntreprise'>,
  individu?: Individu,
): '' | 'rien' | 'flag_rachat_non_autorisee' | Empechement {
  if (!hasEpargne(plans)) return 'rien';
  if (principale && !principale.habilitationEntreprise.flagInternetRachat) return 'flag_rachat_non_autorisee';
  return individu ? getEmpechement('rachat', individu, principale) : '';
}

/** Nothing leaves the account: an opposition holds it, regular withdrawals too. */
export const isRetraitBloque = createSelector(
  [IndividuState.individu],
  (individu) => !!individu && !!getEmpechement('rachat', individu),
);

/** Advice can begin, or be looked at where there is a project: an employer who opens no new one stops none. */
export const isConseilOuvert = (
  hasProjet: boolean,
  individu?: Individu,
  principale?: Pick<Entreprise, 'habilitationEntreprise'>,
) =>
  !!individu &&
  !getEmpechement('conseil', individu, principale) &&
  (hasProjet || !!principale?.habilitationEntreprise.flagInternetDivep);

/** The orders that the saver can give: whoever leads to others leads to a refusal. */
export const ordresOuverts = createSelector(
  [
    IndividuState.individu,
    DispositifsState.allDispositifs,
    EntrepriseState.getAllEntreprises,
    EntrepriseState.getEntrepriseIndividu,
    versementOuvert,
    OrganisationState.getParamOrga(OrganisationEnum.ACTIVATION_ARBITRAGE_PER),
  ],
  (individu, plans, entreprises, principale, isVersementOuvert, activation) => {
    const isPermis = (ordre: 'versement' | 'arbitrage') => !individu || !getEmpechement(ordre, individu, principale);
    const ouverts = {
      versement: isVersementOuvert && isPermis('versement'),
      rachat: !plans || !getEmpechementRetrait(plans, principale, individu),
      arbitrage:
        (!plans || isArbitrageOuvert(plans, entreprises, individu?.idEntreprise, activation)) && isPermis('arbitrage'),
    };
    return ORDRES.filter((ordre) => ouverts[ordre]);
  },
);
