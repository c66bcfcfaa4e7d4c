import { type Plan } from '@app/core/dispositifs';
import { type SalarieDto } from '@app/core/entreprise/salaries.state';

/** The name of an employer by its id. Whose savings have all left has no plan there any more. */
export const getNomEmployeur =
  (plans: readonly Plan[] = [], emplois: readonly SalarieDto[] = []) =>
  (idEnt?: string) =>
    plans.find(({ idEntreprise }) => idEntreprise === idEnt)?.nomEntreprise ??
    emplois.find(({ idEntreprise }) => idEntreprise === idEnt)?.libelleEntreprise;
