import { createSelector } from '@ngxs/store';
import { IndividuState } from '../individu/individu.state';
import { isPourTransfertIci } from './demandes.model';
import { DemandesState } from './demandes.state';

/** The employer whose plans will get the savings of former ones, where that is asked for. */
export const employeurRejoint = createSelector(
  [DemandesState.getDemandes, IndividuState.individu],
  (demandes, individu) => (demandes?.some(isPourTransfertIci) ? individu?.idEntreprise : undefined),
);
