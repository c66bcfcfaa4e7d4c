import { type Plan } from '../dispositifs/dispositifs.model';
import { getFamille } from '../dispositifs/types';
import { type Entreprise } from '../entreprise/entreprise.model';
import { type Individu } from '../individu/individu.model';
import { getSomme } from '../utils/money';
import { getMinimumTotal, type LimitesProgramme } from './echeancier';
import { type PositionsProgramme } from './rachat.model';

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

/** The least that a new one has to draw on, where no employer's plans hold that much, neither for retirement nor beside it. */
export function getMinimumManquant(
  limites: LimitesProgramme,
  positions: readonly PositionsProgramme[],
  plans: readonly Plan[],
): number | undefined {
  const minimum = getMinimumTotal(limites, 'Mensuelle');
  const isPourRetraite = (id: string) => plans.some((plan) => plan.idDispositif === id && getFamille(plan) === 'er');
  const epargnes = positions.flatMap(({ dispositifs }) =>
    [true, false].map((isRetraite) =>
      getSomme(
        dispositifs
          .filter(({ idDispositif }) => isPourRetraite(idDispositif) === isRetraite)
          .map(({ montantEligible }) => montantEligible),
      ),
    ),
  );
  return epargnes.every((epargne) => epargne < minimum) ? minimum : undefined;
}
