import { getFinBlocage } from '../../libs/common/blocage.ts';
import type { Operation } from '../../src/app/core/operation/operation.model.ts';
import { jour, joursOuvresApres, minuit } from '../commun/jours.ts';
import type { Execution, Plan, Saver } from '../commun/saver.ts';

/** The day on which what is locked until retirement falls due. */
export const RETRAITE = '2100-01-01';

/**
 * The last day on which a plan frees something that its parts hold, on its own day of the year: that of what it has held
 * longest. Money of another plan keeps the day on which that one frees it, and stands behind.
 */
export function liberationOf({ plans }: Saver, { codeDispositifMetier }: Plan): string {
  const bloques = plans
    .filter((plan) => plan.codeDispositifMetier === codeDispositifMetier)
    .flatMap(({ avoirs }) => avoirs.map(({ echeance = '' }) => echeance))
    .filter((echeance) => echeance > jour());
  const siens = bloques.filter((echeance) => echeance.slice(5) === bloques[0].slice(5));
  return siens.sort().at(-1) ?? '';
}

export const isPourRetraite = ({ codeRegroupement }: Plan) => !['ES', 'HES'].includes(codeRegroupement);

/**
 * Until when new money is locked that is placed at the price of a day: some years later, on the day of the year on which the
 * plan frees what it held when the money was ordered, if that is still locked. Who has retired finds it available in a plan
 * for that.
 */
export function blocageOf(
  saver: Saver,
  plan: Plan,
  prix = joursOuvresApres(jour(), 1),
  liberation = liberationOf(saver, plan),
) {
  const { codeRegroupement, dureeBlocage = 5 } = plan;
  if (codeRegroupement === 'ER' && saver.individu.flagRetraiteJustifiee) return undefined;
  if (isPourRetraite(plan)) return RETRAITE;
  return getFinBlocage(prix, dureeBlocage, liberation > prix ? liberation : undefined);
}

/** The order tells until when what it places is locked: what its plan holds by then may be gone, or free on other days. */
export function noterBlocages(saver: Saver, { instructions = [] }: Operation, mouvements: Execution['mouvements']) {
  for (const { isNeuf, idDispositif, ligne, execution, liberation } of mouvements) {
    const plan = saver.plans.find((un) => un.idDispositif === idDispositif);
    const instruction = instructions.find(({ idInstruction }) => idInstruction === ligne);
    const fin = isNeuf && plan && execution && blocageOf(saver, plan, execution, liberation);
    if (instruction && fin) instruction.dateEcheance = minuit(fin);
  }
}
