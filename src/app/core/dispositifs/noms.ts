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

type Recu = Nomme & Pick<Plan, 'libelleDispositif'>;

/**
 * Which money it is, wherever some is held, moves or is locked: the plan's name, with its pocket where the saver has others
 * of that plan, be they empty while their money is on its way.
 */
export function nommerPoche(plan: Recu, plans: readonly Recu[]): string {
  const { codeDispositifMetier: code, libelleDispositif: poche, libelleDispositifMetier: metier } = plan;
  // What all pockets are called is no name of one.
  const hasAutres = plans.some((autre) => autre.codeDispositifMetier === code && autre.libelleDispositif !== poche);
  const nom = nommerPlan(plan, plans);
  if (!hasAutres || poche === metier) return nom;
  return poche.includes(metier) ? nommerPlan(plan, plans, 'libelleDispositif') : `${nom}, ${poche}`;
}

/** The same, where its employer stands beside it. */
export const nommerSansEmployeur = <T extends Recu>(plan: T, plans: readonly T[]) =>
  nommerPoche(
    plan,
    plans.filter(({ idEntreprise }) => idEntreprise === plan.idEntreprise),
  );

/** The name of a fund does not say which money it is: another plan holds it too. */
export const isTenuAilleurs = (
  idFonds: string,
  idDispositif: string | undefined,
  plans: readonly Pick<Plan, 'idDispositif' | 'positionsSalarieFondsDto'>[],
): boolean =>
  plans.some(
    (plan) =>
      plan.idDispositif !== idDispositif &&
      plan.positionsSalarieFondsDto.some((fonds) => fonds.idFonds === idFonds && fonds.nbParts !== 0),
  );
