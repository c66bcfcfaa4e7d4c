import { getArrondis, getArrondisInf, getRepartition, getReste, getSomme } from './money';

/** Time savings are shared out in half days. */
export type Unite = 'euros' | 'pourcentage' | 'jours';

/** Something that takes a share of an amount. */
export interface LigneRepartition {
  cle: string;
  libelle: string;
  detail?: string;
  /** Lines of one group follow each other under its name. */
  groupe?: string;
  /** The least and the most that it can take, in euros, or in days. */
  min?: number;
  max?: number;
  /** Takes nothing before the saver has read what stands against it. */
  isFermee?: boolean;
}

/** Amounts by line, in euros, in days, or in percent of the whole. */
export interface Repartition {
  unite: Unite;
  lignes: Record<string, number>;
  /** Values of the lines in euros and in percent when the unit last changed, so that going back changes nothing. */
  avant?: { total: number; lignes: Record<string, { euros: number; pourcentage: number }> };
  /** What was filled in for the saver: until he types in a line of it, that one gives way to the others. */
  proposee?: { unite: Unite; lignes: Record<string, number>; saisies: readonly string[] };
}

/** Euros or days to share out; absent when the lines make the total. */
export type Total = number | undefined;

export const RIEN_REPARTI: Repartition = { unite: 'euros', lignes: {} };

/** All of it is filled in for the saver. */
export const preremplir = (repartition: Repartition): Repartition => ({
  ...repartition,
  proposee: { unite: repartition.unite, lignes: repartition.lignes, saisies: [] },
});

/**
 * Euros or percent, as chosen for the plans before. A split in euros that was never in another unit may have been nobody's
 * choice.
 */
export const getUniteChoisie = (repartitions: Record<string, Repartition> = {}): Unite =>
  Object.values(repartitions)
    .filter(({ unite, avant }) => unite === 'pourcentage' || avant)
    .at(-1)?.unite ?? 'euros';

export const getTotal = (total: Total, { unite }: Pick<Repartition, 'unite'>): Total =>
  unite === 'pourcentage' ? 100 : total;

export const getReparti = ({ lignes }: Repartition) => getSomme(Object.values(lignes));

/** Only what is still offered: a line may be gone, or closed, since the saver shared out. It gets nothing back. */
export function getRepartitionOfferte(
  { proposee, ...repartition }: Repartition,
  offertes: readonly Pick<LigneRepartition, 'cle' | 'isFermee'>[],
): Repartition {
  const cles = new Set(offertes.filter(({ isFermee }) => !isFermee).map(({ cle }) => cle));
  const lignes = Object.entries(repartition.lignes).filter(([cle]) => cles.has(cle));
  const perdues = Object.keys(proposee?.lignes ?? {}).filter((cle) => !cles.has(cle));
  return {
    ...repartition,
    lignes: Object.fromEntries(lignes),
    proposee: proposee && { ...proposee, saisies: [...proposee.saisies, ...perdues] },
  };
}

/** The rest to share out, in the unit of the split; always 0 when the lines make the total. */
export function getResteARepartir(total: Total, repartition: Repartition): number {
  const plafond = getTotal(total, repartition);
  return plafond === undefined ? 0 : getReste(plafond, Object.values(repartition.lignes));
}

/**
 * Lines that were filled in for the saver give way to the others, in proportion to what was proposed, and get back what
 * they gave: never more.
 */
export function ceder(total: Total, repartition: Repartition): Repartition {
  const plafond = getTotal(total, repartition);
  const proposees = getProposees(total, repartition);
  const cles = Object.keys(proposees);
  if (plafond === undefined || !cles.length) return repartition;
  const autres = Object.entries(repartition.lignes).filter(([cle]) => !cles.includes(cle));
  const reste = getReste(
    plafond,
    autres.map(([, valeur]) => valeur),
  );
  const limites = Object.values(proposees);
  const parts = getRepartition(Math.max(0, Math.min(reste, getSomme(limites))), limites, { reste: 'chacun' });
  return {
    ...repartition,
    lignes: { ...repartition.lignes, ...Object.fromEntries(cles.map((cle, i) => [cle, parts[i]])) },
  };
}

/** What still gives way, in the unit of the split: a line that stands as it was proposed has one value in both. */
export function getProposees(total: Total, { unite, avant, proposee }: Repartition): Record<string, number> {
  if (!proposee) return {};
  const { lignes } = proposee.unite === unite ? proposee : changerUnite(total ?? 0, { ...proposee, avant });
  return Object.fromEntries(Object.entries(lignes).filter(([cle]) => !proposee.saisies.includes(cle)));
}

/** The euros, or days, of each line that takes some. They add up to what was shared out. Shares of nothing known stay. */
export function getEuros(total: Total, repartition: Repartition): Record<string, number> {
  const isPartage = repartition.unite === 'pourcentage' && total !== undefined;
  const euros = isPartage ? convertir(total, repartition, 'euros') : repartition.lignes;
  return Object.fromEntries(Object.entries(euros).filter(([, montant]) => montant > 0));
}

/**
 * Keeps the shares in the other unit: a complete split stays complete, and values that were typed come back as they
 * were.
 */
export function changerUnite(total: number, repartition: Repartition): Repartition {
  const unite = repartition.unite === 'euros' ? 'pourcentage' : 'euros';
  const lignes = convertir(total, repartition, unite);
  const [euros, pourcentage] = unite === 'euros' ? [lignes, repartition.lignes] : [repartition.lignes, lignes];
  const paires = Object.keys(lignes).map((cle) => [cle, { euros: euros[cle], pourcentage: pourcentage[cle] }]);
  return { unite, lignes, avant: { total, lignes: Object.fromEntries(paires) }, proposee: repartition.proposee };
}

function convertir(total: number, { unite, lignes, avant }: Repartition, vers: 'euros' | 'pourcentage') {
  const de = vers === 'euros' ? 'pourcentage' : 'euros';
  const toutDe = getTotal(total, { unite }) ?? 0;
  const toutVers = getTotal(total, { unite: vers }) ?? 0;
  const getConnue = (cle: string) => {
    const paire = avant?.total === total ? avant.lignes[cle] : undefined;
    return paire?.[de] === lignes[cle] ? paire[vers] : undefined;
  };
  const cles = Object.keys(lignes).filter((cle) => lignes[cle] > 0 || getConnue(cle));
  const parts = cles.map((cle) => lignes[cle]);
  const isFini = getSomme(parts) === toutDe;
  const enVers = (poids: number[]) =>
    isFini ? toutVers : toutDe ? getArrondis((toutVers * getSomme(poids)) / toutDe, 2) : 0;

  const connues = cles.map(getConnue);
  const aCalculer = parts.map((part, i) => (connues[i] === undefined ? part : 0));
  const place = getReste(toutVers, connues);
  const calculees = getRepartition(Math.max(0, Math.min(place, enVers(aCalculer))), aCalculer);
  const valeurs = connues.map((connue, i) => connue ?? calculees[i]);
  // A finished split stays finished, even where what was known of some lines no longer fits the others.
  const finales = isFini && getSomme(valeurs) !== toutVers ? getRepartition(toutVers, parts) : valeurs;
  return Object.fromEntries(cles.map((cle, i) => [cle, finales[i]]));
}

/** The most that a line can take besides the others, in the unit in which it is typed; absent when nothing limits it. */
export function getMaximum(total: Total, repartition: Repartition, { cle, max }: LigneRepartition): Total {
  const { lignes, unite } = repartition;
  const plafond = getTotal(total, repartition);
  const limites = [
    plafond !== undefined && Math.max(0, getReste(plafond, [getReparti(repartition), -(lignes[cle] ?? 0)])),
    max != null && (unite === 'pourcentage' ? (total ? getArrondisInf((max * 100) / total, 2) : 0) : max),
  ].filter((limite) => limite !== false);
  return limites.length ? Math.min(...limites) : undefined;
}

/** The least or the most that a line takes, in the unit in which it is typed. Shares of nothing known stay. */
export function getLimite(
  total: Total,
  { unite }: Pick<Repartition, 'unite'>,
  { min = 0.01, max = 0 }: LigneRepartition,
  defaut: 'minimum' | 'maximum',
): number {
  const limite = defaut === 'minimum' ? min : max;
  if (unite !== 'pourcentage' || !total) return limite;
  const part = (limite * 100) / total;
  return defaut === 'minimum' ? -getArrondisInf(-part, 2) : getArrondisInf(part, 2);
}

/** How many decimals the saver may type: days come by half, unless there are quarters to share out. */
export const getDecimales = (total: Total, { unite }: Pick<Repartition, 'unite'>) =>
  unite === 'jours' && !isEnQuarts(total) ? 1 : 2;

const isEnQuarts = (total: Total = 0) => getArrondis((total * 2) % 1, 6) > 0;

/**
 * The line takes less than it can, more than it can, or a part of a day that is not half of it. Days that don't come by
 * half can be shared out all the same.
 */
export function getDefaut(montant: number, unite: Unite, { min = 0.01, max }: LigneRepartition, total?: Total) {
  if (unite === 'jours' && !isEnQuarts(total) && (montant * 2) % 1) return 'demi';
  return montant < min ? 'minimum' : max != null && montant > max ? 'maximum' : '';
}

/** Nothing can be shared out before the saver has read what there is to know. */
export const isToutFerme = (lignes: readonly Pick<LigneRepartition, 'isFermee'>[]) =>
  lignes.length > 0 && lignes.every(({ isFermee }) => isFermee);

/**
 * The reason why the saver can't go on: something is to be read first, nothing is shared out, something is left, or a line
 * can't take its part.
 */
export function getDefautRepartition(
  total: Total,
  saisie: Repartition,
  lignes: readonly LigneRepartition[],
): '' | 'lecture' | 'vide' | 'reste' | 'trop' | 'minimum' | 'maximum' | 'demi' {
  if (isToutFerme(lignes)) return 'lecture';
  const repartition = getRepartitionOfferte(saisie, lignes);
  const reste = getResteARepartir(total, repartition);
  if (reste) return reste > 0 ? 'reste' : 'trop';
  // In percent of something that has no price, the shares are all that is known.
  const euros = getEuros(total ?? (repartition.unite === 'pourcentage' ? 100 : undefined), repartition);
  if (!Object.keys(euros).length) return 'vide';
  const prenantes = lignes.filter(({ cle }) => repartition.lignes[cle] > 0 || euros[cle]);
  return (
    prenantes.map((ligne) => getDefaut(euros[ligne.cle] ?? 0, repartition.unite, ligne, total)).find(Boolean) ?? ''
  );
}

/** The key of the text of `getDefautRepartition`, for `<app-etape [raison]>`. */
export function getRaisonRepartition(...args: Parameters<typeof getDefautRepartition>): string {
  const defaut = getDefautRepartition(...args);
  return defaut && `ui.component.repartition.raison.${defaut}`;
}
