import type { Frais, Operation } from '../../src/app/core/operation/operation.model.ts';
import type { MouvementParts } from '../commun/saver.ts';
import { round, somme } from './portefeuille.ts';

/** Social levies on gains, in percent. */
const PRELEVEMENTS = 17.2;

/** What is withdrawn, and what was paid in for it. */
type Retire = Pick<MouvementParts, 'montant' | 'verse'>;

/** Only gains are taxed. */
export const taxeOf = ({ montant, verse = montant }: Retire) =>
  round((Math.max(0, montant - verse) * PRELEVEMENTS) / 100);

export function leveesSur(retire: Retire): Frais[] {
  const montantTTC = taxeOf(retire);
  return montantTTC ? [{ nomProduit: 'PS', type: 'TAXES', montantTTC }] : [];
}

/** The part of a withdrawal that is no gain, as its levies tell. */
export function getPartVersee({ montantBrut = 0, frais = [] }: Operation): number {
  const taxes = somme(frais.map(({ type, montantTTC }) => (type === 'TAXES' ? montantTTC : 0)));
  return montantBrut ? 1 - (taxes * 100) / PRELEVEMENTS / montantBrut : 1;
}
