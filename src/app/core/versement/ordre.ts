import { type InitVersementPer } from './per.service';
import { type LigneVersement } from './versement.service';
import { type FondsOffert, getCleFonds, getFondsChoisis } from '../fonds';
import { getRepartition, getReste, getSomme } from '../utils/money';
import { type Repartition } from '../utils/repartition';
import { type Support } from './plans';
import { type MontantPlan } from './versement.model';

/** The payment into a fund: debited, and invested once its share of the fee is taken. */
export interface PartSupport {
  idDispositif: string;
  idFonds: string;
  libelle: string;
  SRRI?: number;
  brut: number;
  net: number;
}

type Ligne = Omit<PartSupport, 'brut' | 'net'>;

/** Shares the debited and the invested amount out over the funds. Both add up, to the cent. */
export function getPartsVersement(
  montant: MontantPlan,
  supports: readonly Support[],
  repartition: Repartition,
): PartSupport[] {
  const choisis = getFondsChoisis(montant.montant, repartition, supports);
  const bruts = choisis.map((fonds) => fonds.montant);
  return investir(
    montant,
    choisis.map(({ idDispositif, idFonds, libelleFonds: libelle, SRRI }) => ({ idDispositif, idFonds, libelle, SRRI })),
    bruts,
    bruts,
  );
}

/** Shares a payment out where the contract fixes the split. */
export function getPartsContrat(montant: MontantPlan, init: InitVersementPer, idDispositif: string): PartSupport[] {
  const supports = init.listeSupport?.supports ?? [];
  const poids = supports.map(({ pourcentageSupport }) => pourcentageSupport);
  const lignes = supports.map(({ idFonds, nomSupport: libelle }) => ({ idDispositif, idFonds, libelle }));
  return investir(montant, lignes, getRepartition(montant.montant, poids), poids);
}

/** The fee is taken from each line in proportion; one too small to be debited takes nothing. */
function investir({ montant, frais }: MontantPlan, lignes: readonly Ligne[], bruts: number[], poids: number[]) {
  const nets = getRepartition(
    getReste(montant, [frais]),
    poids.map((part, i) => (bruts[i] ? part : 0)),
  );
  return lignes.map((ligne, i): PartSupport => ({ ...ligne, brut: bruts[i], net: nets[i] })).filter(({ brut }) => brut);
}

export const getInstructionsVersement = (parts: readonly PartSupport[]): LigneVersement[] =>
  parts.map(({ idDispositif, idFonds, brut }) => ({ idDispositif, idFonds, valeur: brut }));

/**
 * Shares a payment out as the money that is there already. What rounding leaves goes to the largest share, the first by
 * plan and fund among equals. Nothing where nothing is held.
 */
export function repartirCommeAvoirs(total: number, supports: readonly Support[]): Record<string, number> {
  const tenus = supports
    .map((fonds) => ({ ...fonds, mtBrut: fonds.mtBrut ?? 0 }))
    .filter(({ mtBrut }) => mtBrut > 0)
    .sort((a, b) => compareIds(a.idDispositif, b.idDispositif) || compareIds(a.idFonds, b.idFonds));
  const parts = getRepartition(
    total,
    tenus.map(({ mtBrut }) => mtBrut),
    { reste: 'plus_grande' },
  );
  return Object.fromEntries(tenus.map((fonds, i) => [getCleFonds(fonds), parts[i]]).filter(([, part]) => part));
}

/** What a fund is worth in some pocket. */
type Tenu = Pick<FondsOffert, 'idFonds' | 'mtBrut'>;

/**
 * Shares a payment out as far as the funds can take it: one whose share would be below its minimum leaves it to the
 * others. The smallest goes first, so that as many as possible stay. `ailleurs`: held in what takes no money. Its share goes
 * into the same fund in another pocket, else to the saver (`restent`) or to the others.
 */
export function repartirSelonMinimum(
  total: number,
  offerts: readonly Support[],
  ailleurs: readonly Tenu[] = [],
  restent = ailleurs,
): Record<string, number> {
  const preneurOf = ({ idFonds }: Tenu) => offerts.find((fonds) => fonds.idFonds === idFonds);
  const supports = offerts.map((fonds) => {
    const siens = ailleurs.filter((tenu) => preneurOf(tenu) === fonds);
    return { ...fonds, mtBrut: getSomme([fonds, ...siens].map(({ mtBrut }) => mtBrut)) };
  });
  const [montant] = getRepartition(
    total,
    [supports, restent.filter((tenu) => !preneurOf(tenu))].map((tenus) => getSomme(tenus.map(({ mtBrut }) => mtBrut))),
  );
  const lignes = repartirCommeAvoirs(montant, supports);
  const tenus = supports.filter(({ mtBrut }) => mtBrut).sort((a, b) => a.mtBrut - b.mtBrut);
  const petit = tenus.find((fonds) => (lignes[getCleFonds(fonds)] ?? 0) < (fonds.min || 0.01));
  if (!petit) return lignes;
  return repartirSelonMinimum(
    montant,
    supports.filter((fonds) => fonds !== petit),
  );
}

const compareIds = (a: string, b: string) => a.localeCompare(b, 'fr', { numeric: true });
