import { getJour } from '../utils/dates';

/** What a fund may give on one due date. */
export interface EcheanceArbitrable {
  dateEcheance: string;
  nbPartsArbitrable: number;
  mntArbitrable: number;
}

/**
 * The answers of the source screen by plan: `fond` is the key of the line chosen there, a fund or, after "pilote-", a
 * piloted plan as a whole; what was typed on a line stands under its key.
 */
export type FondsSource = Record<string, { fond?: string; [cle: string]: { montant?: number } | string | undefined }>;

const getChoix = (form: FondsSource) => Object.entries(form).find(([, plan]) => plan.fond);

/** The key of the line that the saver switches from. */
export const getFondSource = (form: FondsSource) => getChoix(form)?.[1].fond;

/** The plan of that line. */
export const getDispoSource = (form: FondsSource) => getChoix(form)?.[0];

/** The amount typed on that line. */
export function getSourceAmount(form: FondsSource): number | undefined {
  const plan = getChoix(form)?.[1];
  const ligne = plan?.fond ? plan[plan.fond] : undefined;
  return typeof ligne === 'object' ? ligne.montant : undefined;
}

interface FondsArbitrable {
  echeances: readonly EcheanceArbitrable[];
}

/** The days in play, in order: those chosen or, without a choice, every one of the funds. */
export function getListEcheances(fonds: readonly FondsArbitrable[], choisies: readonly string[]): string[] {
  const dates = choisies.length
    ? choisies
    : fonds.flatMap(({ echeances }) => echeances.map(({ dateEcheance }) => dateEcheance));
  return [...new Set(dates.map(getJour))].sort();
}

/** What a fund may give on some days. */
export const getEcheancesFiltrees = ({ echeances }: FondsArbitrable, jours: readonly string[]) =>
  echeances.filter(({ dateEcheance }) => jours.includes(getJour(dateEcheance)));
