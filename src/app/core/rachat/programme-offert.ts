import { type Plan } from '../dispositifs/dispositifs.model';
import { type Entreprise } from '../entreprise/entreprise.model';
import { type Individu } from '../individu/individu.model';

/** Open to retired savers, or those old enough, when an employer offers it. One that is not known closes nothing. */
export function isProgrammeOffert(
  { flagRetraiteJustifiee, rachatProgrammeAgeLegal }: Partial<Individu> = {},
  plans: readonly Pick<Plan, 'idEntreprise'>[] = [],
  entreprises: readonly Pick<Entreprise, 'idEntreprise' | 'habilitationEntreprise'>[] = [],
): boolean {
  const isOffertParEntreprise = plans.some(({ idEntreprise: id }) => {
    const entreprise = entreprises.find(({ idEntreprise }) => idEntreprise === id);
    const { flagRachatProg, hasPrestationRP } = entreprise?.habilitationEntreprise ?? {};
    return !entreprise || (flagRachatProg && hasPrestationRP);
  });
  return !!(flagRetraiteJustifiee || rachatProgrammeAgeLegal) && isOffertParEntreprise;
}
