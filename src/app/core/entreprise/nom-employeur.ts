import { createSelector } from '@ngxs/store';
import { DispositifsState } from '../dispositifs/dispositifs.state';
import { EntrepriseState } from './entreprise.state';
import { SalarieState } from './salaries.state';

/** Gives an employer's name by its id, from whatever has been loaded: a former one may be named by the savings alone. */
export const nomEmployeur = createSelector(
  [EntrepriseState.getAllEntreprises, DispositifsState.allDispositifs, SalarieState.salarieDto],
  (entreprises, plans = [], emplois = []) =>
    (id?: string): string | undefined =>
      [...entreprises, ...plans].find(({ idEntreprise }) => idEntreprise === id)?.nomEntreprise ??
      emplois.find(({ idEntreprise }) => idEntreprise === id)?.libelleEntreprise,
);
