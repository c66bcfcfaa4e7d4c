import { getFamille, type Nature } from '@app/core/dispositifs/types';
import { type ChoixEcheance } from '@app/core/operation/lettres';
import { getArrondis, getRepartition, getReste, getSomme } from '@app/core/utils/money';
import { getPourcentages, parTaille } from '../pourcentages';

/** The topic of the questions about a plan that keeps money, or takes it anew. */
export const getSujet = (plan: Nature, libelle: string, usage: 'ARB' | 'VV') =>
  `ZARV_AMED_${getFamille(plan) === 'er' ? (libelle === 'PER COL' ? 'PERCOL' : 'PERCO') : `PEE_${usage}`}`;

/** The uses of money that falls due, in euros that make all of it. */
export interface UsagesEcheance {
  rembourse: number;
  garde: number;
  /** The form's own lines, for each plan that relocks it or takes it. */
  plans: readonly (readonly { idInstruction: string; montant: number }[])[];
}

/**
 * The order in percent of the whole, exactly 100. Each plan gets its share, and then each of its funds: the largest takes
 * what rounding leaves.
 */
export function getOrdreEcheance(
  { rembourse, garde, plans }: UsagesEcheance,
  idRemboursement: string | undefined,
): ChoixEcheance {
  const montantsOf = (lignes: UsagesEcheance['plans'][number]) => lignes.map(({ montant }) => montant);
  const montants = plans.map((lignes) => getSomme(montantsOf(lignes)));
  const autres = parTaille([garde, rembourse]).map((place) => montants.length + place);
  const parts = getPourcentages([...montants, garde, rembourse], [...parTaille(montants), ...autres], {
    nombres: plans.map((lignes) => lignes.length),
  });
  const [pourcentageDefaut, part] = parts.slice(-2);
  const instructions = plans.flatMap((lignes, i) => {
    const siennes = getPourcentages(montantsOf(lignes), parTaille(montantsOf(lignes)), { tout: parts[i] });
    return lignes.map(({ idInstruction }, j) => ({ idInstruction, pourcentage: siennes[j] }));
  });
  if (part) {
    if (!idRemboursement) throw new Error('This maturity offers no repayment');
    instructions.push({ idInstruction: idRemboursement, pourcentage: part });
  }
  return { instructions, pourcentageDefaut };
}

/** The amounts of an order, in euros: the part that stays, and each line. */
export function getMontantsEcheance(total: number, { instructions, pourcentageDefaut }: ChoixEcheance) {
  const part = getArrondis((total * (100 - pourcentageDefaut)) / 100, 2);
  return {
    garde: getReste(total, [part]),
    lignes: getRepartition(
      part,
      instructions.map(({ pourcentage }) => pourcentage),
    ),
  };
}
