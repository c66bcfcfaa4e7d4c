import {
  type DispositifAbondable,
  type DispositifsAbondables,
  type LigneAbondement,
} from '@app/core/versement/abondement.model';
import { type OrigineAbondement, getOrigines } from './origines';
import { getOriginesRecues } from './recus';
import { getFamille } from '@app/core/dispositifs/types';
import { groupBy } from '@app/core/utils/lists';
import { getSomme } from '@app/core/utils/money';
import { removeDuplicates } from '@vek/common';

/** Plans of one business code to which the employer adds: what came, and what else earns something. */
export interface PlanAbondable {
  code: string;
  titre: string;
  isER: boolean;
  recu: number;
  recues: ReturnType<typeof getOriginesRecues>;
  /** Each origin of money once, though several plans of the code take it. */
  origines: OrigineAbondement[];
}

/** Retirement plans come last. Some get what is added to days alone. */
export function getPlansAbondables(
  { dispositifsAbondables }: DispositifsAbondables,
  lignes: readonly LigneAbondement[],
): PlanAbondable[] {
  const recus = lignes.map(({ titreDispositif: libelleDispositifMetier, ...ligne }): DispositifAbondable => {
    return { ...ligne, libelleDispositifMetier, modeDeGestion: '' };
  });
  const groupes = groupBy([...dispositifsAbondables, ...recus], 'codeDispositifMetier');
  const plans = Object.entries(groupes).map(([code, dispositifs]): PlanAbondable => {
    const origines = dispositifs.flatMap(getOrigines);
    const recues = getOriginesRecues(lignes, code);
    return {
      code,
      titre: dispositifs[0].libelleDispositifMetier,
      isER: getFamille(dispositifs[0]) === 'er',
      recu: getSomme(recues.map(({ montant }) => montant)),
      recues,
      origines: removeDuplicates(origines, 'label'),
    };
  });
  return plans.sort((a, b) => Number(a.isER) - Number(b.isER));
}

/** The most that the employer adds in a year, with the text of each line: plans of one family share it. */
export function getPlafonds(abondables: DispositifsAbondables, avecPactisation: boolean) {
  const { plafondPEEActionnariat: peeActions, plafondMultiDispActionnariat: multiActions } = abondables;
  const isPartage = (famille: 'es' | 'er') => {
    const siens = abondables.dispositifsAbondables.filter((plan) => getFamille(plan) === famille);
    return new Set(siens.map(({ codeDispositifMetier }) => codeDispositifMetier)).size > 1;
  };
  const pee = peeActions ? 'pee_hors_actions' : 'pee';
  const plafonds: [string, number | undefined][] = [
    [isPartage('es') ? `${pee}_ensemble` : pee, abondables.plafondPEENonActionnariat],
    ['pee_actions', peeActions],
    [isPartage('er') ? 'er_ensemble' : avecPactisation ? 'per' : 'perco', abondables.plafondPERCO],
    [multiActions ? 'multi_hors_actions' : 'multi', abondables.plafondMultiDispNonActionnariat],
    ['multi_actions', multiActions],
  ];
  return plafonds.flatMap(([texte, montant]) => (montant ? [{ texte, montant }] : []));
}
