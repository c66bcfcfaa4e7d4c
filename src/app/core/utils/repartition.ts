import { getArrondis, getRepartition, getReste, getSomme } from './money';

/** Something that takes a share of an amount. */
export interface LigneRepartition {
  cle: string;
  libelle: string;
  detail?: string;
  /** The least that it can take, in euros. */
  min?: number;
}

/** Amounts by line, in euros or in percent of the whole. */
export interface Repartition {
  unite: 'euros' | 'pourcentage';
  lignes: Record<string, number>;
}

export const getTotal = (total: number, { unite }: Repartition) => (unite === 'euros' ? total : 100);

/** What is still to be shared out, in the unit in which it is done. */
export const getResteARepartir = (total: number, repartition: Repartition) =>
  getReste(getTotal(total, repartition), Object.values(repartition.lignes));

/** The euros of each line that takes some. They add up to what was shared out. */
export function getEuros(total: number, { unite, lignes }: Repartition): Record<string, number> {
  const entries = Object.entries(lignes).filter(([, valeur]) => valeur > 0);
  if (unite === 'euros') return Object.fromEntries(entries);
  const parts = entries.map(([, valeur]) => valeur);
  const euros = getRepartition(getArrondis((total * getSomme(parts)) / 100, 2), parts);
  return Object.fromEntries(entries.map(([cle], i) => [cle, euros[i]]));
}

/** The same shares in the other unit; when all is shared out, it stays so. */
export function changerUnite(total: number, repartition: Repartition): Repartition {
  const unite = repartition.unite === 'euros' ? 'pourcentage' : 'euros';
  const entries = Object.entries(repartition.lignes).filter(([, valeur]) => valeur > 0);
  const parts = entries.map(([, valeur]) => valeur);
  const avant = getTotal(total, repartition);
  const apres = getTotal(total, { unite, lignes: {} });
  const valeurs = getRepartition(getArrondis((apres * getSomme(parts)) / avant, 2), parts);
  return { unite, lignes: Object.fromEntries(entries.map(([cle], i) => [cle, valeurs[i]])) };
}

/** What keeps the saver from going on: something is left, or a line takes too little. */
export function getEmpechement(
  total: number,
  repartition: Repartition,
  lignes: readonly LigneRepartition[],
): '' | 'reste' | 'trop' | 'minimum' {
  const reste = getResteARepartir(total, repartition);
  if (reste) return reste > 0 ? 'reste' : 'trop';
  const euros = getEuros(total, repartition);
  return lignes.some(({ cle, min = 0 }) => cle in euros && euros[cle] < min) ? 'minimum' : '';
}
