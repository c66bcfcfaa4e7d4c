import { groupBy } from '../utils/lists';
import { getRepartition, getReste, getSomme, valoriser } from '../utils/money';
import { type Instruction, type Operation } from './operation.model';
import { getCotes, getMontantInstruction, getPartsInstruction, getRetenues, isAVendre } from './reglements';

const partager = (lignes: readonly Instruction[], total: number, poids: readonly number[]): Instruction[] =>
  getRepartition(total, poids).map((montant, i) => ({
    ...lignes[i],
    montantNet: getReste(montant, [lignes[i].montantAbondementNet]),
  }));

/** A switch keeps the amounts of the day on which it was asked for. Until it sells, it is worth its parts at the last price. */
export function auxPrixConnus(operation: Operation): Operation {
  const { instructions = [], montantBrut, montantNet } = operation;
  const getMontant = (ligne: Instruction) => getMontantInstruction(ligne, operation);
  const { ventes, achats } = getCotes(getRetenues(operation).filter(({ dateVlReel }) => !dateVlReel));
  const isConnu = ventes.every((vente) => vente.derniereVl && getPartsInstruction(vente)) && achats.every(getMontant);
  if (!isAVendre(operation) || !isConnu) return operation;
  const cles = ventes.map((vente) => ({ vente, fonds: `${vente.idDispositif}/${vente.idFonds}` }));
  // The sale of a fund has one price.
  const vendues = Object.values(groupBy(cles, 'fonds')).flatMap((siennes) => {
    const lignes = siennes.map(({ vente }) => vente);
    const parts = lignes.map(getPartsInstruction);
    return partager(lignes, valoriser([{ ...lignes[0], nombreDeParts: getSomme(parts, 6) }]), parts);
  });
  const change = getReste(getSomme(vendues.map(getMontant)), ventes.map(getMontant));
  const placees = partager(achats, getSomme([...achats.map(getMontant), change]), achats.map(getMontant));
  const nouvelles = new Map([...vendues, ...placees].map((ligne) => [ligne.idInstruction, ligne]));
  return {
    ...operation,
    instructions: instructions.map((ligne) => nouvelles.get(ligne.idInstruction) ?? ligne),
    ...(montantBrut !== undefined && { montantBrut: getSomme([montantBrut, change]) }),
    ...(montantNet !== undefined && { montantNet: getSomme([montantNet, change]) }),
  };
}
