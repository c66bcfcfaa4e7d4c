import type { Reglement } from '../../src/app/core/operation/operation.model.ts';
import type { Saver } from '../commun/saver.ts';
import { somme } from './portefeuille.ts';

/** Creditors are paid first, as far as the money goes. */
export function payerDettes(saver: Saver, disponible: number): Reglement[] {
  let reste = disponible;
  const payees = (saver.dettes ?? []).map((dette) => {
    const montant = Math.min(dette.montant, reste);
    reste = somme([reste, -montant]);
    return { dette, montant };
  });
  saver.dettes = payees
    .map(({ dette, montant }) => ({ ...dette, montant: somme([dette.montant, -montant]) }))
    .filter(({ montant }) => montant);
  return payees
    .filter(({ montant }) => montant)
    .map(({ dette, montant }) => ({ type: 'CREANCE', nomBeneficiaire: dette.nomCreancier, montant }));
}

/** What these payments would have paid is owed again. */
export function rendreDettes(saver: Saver, reglements: readonly Reglement[] = []) {
  for (const { type, nomBeneficiaire: nomCreancier, montant = 0 } of reglements) {
    if (type !== 'CREANCE') continue;
    const dette = saver.dettes?.find((autre) => autre.nomCreancier === nomCreancier);
    if (dette) dette.montant = somme([dette.montant, montant]);
    else saver.dettes = [...(saver.dettes ?? []), { nomCreancier, montant }];
  }
}
