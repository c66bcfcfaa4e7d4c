import { type Plan } from './dispositifs.model';

/** A plan as some record tells it: the saver may hold nothing in it yet. */
type Nomme = Pick<Plan, 'codeDispositifMetier' | 'libelleDispositifMetier'> &
  Partial<Pick<Plan, 'libelleDispositif' | 'idEntreprise' | 'nomEntreprise' | 'numeroContratPER'>>;

/**
 * The name under which nobody takes a plan, or its pocket, for another: with its employer, or its contract's number among those
 * of one employer, where there is a namesake among `plans`.
 */
export function nommerPlan(
  plan: Nomme,
  plans: readonly Nomme[],
  label: 'libelleDispositifMetier' | 'libelleDispositif' = 'libelleDispositifMetier',
): string {
  const {
    codeDispositifMetier: code,
    libelleDispositifMetier,
    nomEntreprise,
    numeroContratPER,
    [label]: nom = '',
  } = plan;
  const homonymes = plans.filter(
    (autre) =>
      autre.codeDispositifMetier !== code &&
      (autre.libelleDispositifMetier === libelleDispositifMetier || autre[label] === nom),
  );
  const isVoisin = homonymes.some(({ idEntreprise }) => idEntreprise === plan.idEntreprise);
  const precision = homonymes.length && ((isVoisin && numeroContratPER) || nomEntreprise);
  return precision ? `${nom} (${precision})` : nom;
}
