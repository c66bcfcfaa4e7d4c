import { DemandesRequest, DemandesState, getDemandesParActivite } from '@app/core/demandes';
import { SalarieContributionRequest, SalarieState } from '@app/core/entreprise/salaries.state';
import { IndividuState } from '@app/core/individu';
import { isActif, OrganisationEnum, OrganisationRequest, OrganisationState } from '@app/core/organisation';
import { createSelector } from '@ngxs/store';

const PERCO = OrganisationEnum.ACTIVATION_MISE_EN_DISPO_PERCO;

/** What has to be known of a saver who may tell that he has retired. */
export const demanderRetraite = () => [
  new DemandesRequest(),
  new OrganisationRequest(PERCO),
  new SalarieContributionRequest(),
];

/** The saver can tell online that he has retired, which frees his retirement savings. */
export const peutDeclarerRetraite = createSelector(
  [IndividuState.individu, SalarieState.principal, OrganisationState.getParamOrga(PERCO), DemandesState.getDemandes],
  (individu, principal, perco, demandes) => {
    const isAttendue =
      ['PRESENT', 'SORTI'].includes(principal?.statut ?? '') ||
      (principal?.statut === 'RETRAITE' && individu?.flagRetraiteJustifiee === false);
    return isActif(perco) && isAttendue && !getDemandesParActivite(demandes).dateRetraite;
  },
);
