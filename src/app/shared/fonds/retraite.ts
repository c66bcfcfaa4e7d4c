import { type Disponibilite } from '@app/core/dispositifs';
import { DemandesRequest, DemandesState, getDemandesParActivite } from '@app/core/demandes';
import { SalarieContributionRequest, SalarieState } from '@app/core/entreprise/salaries.state';
import { IndividuState } from '@app/core/individu';
import { isRetraitBloque } from '@app/core/operation/ordres-ouverts';
import { isOuvert, OrganisationEnum, OrganisationRequest, OrganisationState } from '@app/core/organisation';
import { createSelector } from '@ngxs/store';

const PERCO = OrganisationEnum.ACTIVATION_MISE_EN_DISPO_PERCO;

/** What has to be known of a saver who may tell that he has retired. */
export const demanderRetraite = () => [
  new DemandesRequest(),
  new OrganisationRequest(PERCO),
  new SalarieContributionRequest(),
];

/**
 * The saver can tell online that he has retired, which frees his retirement savings, but nothing in a contract. Only the
 * record says whether he has: an employer left long ago, or who employs him still, never hears of it. What is not known
 * closes nothing.
 */
export const peutDeclarerRetraite = createSelector(
  [
    IndividuState.individu,
    IndividuState.isMono83,
    SalarieState.salarieDto,
    SalarieState.principal,
    OrganisationState.getParamOrga(PERCO),
    DemandesState.getDemandes,
  ],
  (individu, isMono83, salaries, principal, perco, demandes = []) =>
    isOuvert(perco) &&
    !isMono83 &&
    !!individu &&
    !individu.flagRetraiteJustifiee &&
    (!salaries || ['PRESENT', 'SORTI', 'RETRAITE'].includes(principal?.statut ?? '')) &&
    !getDemandesParActivite(demandes).dateRetraite,
);

/**
 * When money is free, as its texts are named: who has retired only has to ask for what a contract pays, and nothing is free now
 * while an opposition holds the account.
 */
export const cleQuand = createSelector(
  [IndividuState.individu, isRetraitBloque],
  (individu, isBloque) =>
    <Quand extends Disponibilite['quand']>(quand: Quand) => {
      if (quand === 'maintenant' && isBloque) return 'bloque';
      if (!individu?.flagRetraiteJustifiee) return quand;
      return quand === 'capital' ? 'capital_demande' : quand === 'rente' ? 'rente_demande' : quand;
    },
);
