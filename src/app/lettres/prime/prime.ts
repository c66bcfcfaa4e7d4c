import { type Operation } from '@app/core/operation/operation.model';
import { getArrondis, getReste } from '@app/core/utils/money';
import { type ChoixPrime, getPrime, type LigneInstruction } from '@app/core/operation/lettres';
import { type Enjeu } from '../lettre';

/** The two parts of a bonus, in euros: together they make it. */
export interface Partage {
  investi: number;
  recu: number;
}

type Prime = Pick<Operation, 'casDeGestion' | 'montantBrut' | 'montantNet' | 'operationCollective'>;

export function getEnjeuPrime(operation: Operation, exercice?: string): Enjeu {
  const { montantNet, montantBrut, prelevementSociaux, operationCollective } = operation;
  const { nomEtablissement, enveloppeGlobale, montantMoyen } = operationCollective ?? {};
  const cle = 'prime#prime.details.';
  return {
    montant: montantNet,
    lignes: [
      { key: `${cle}etablissement`, valeur: nomEtablissement },
      { key: `${cle}exercice`, valeur: exercice },
      {
        key: `quor-core:prime#prime.details.nature_prime.${getPrime(operation)}`,
        valeur: enveloppeGlobale,
        format: 'amount',
      },
      { key: `${cle}moyenne`, valeur: montantMoyen, format: 'amount' },
      { key: `${cle}brut`, valeur: montantBrut, format: 'amount' },
      { key: `${cle}prelevements`, valeur: prelevementSociaux, format: 'amount' },
    ],
  };
}

/** The least of a participation that must be invested, up to the next cent. */
export function getMinimumInvesti({ casDeGestion, montantNet = 0, operationCollective }: Prime): number {
  if (casDeGestion !== 'RSP') return 0;
  const centimes = getArrondis(montantNet * (operationCollective?.tauxInvestissementMinimumRSP ?? 0), 6);
  return Math.min(montantNet, Math.ceil(centimes) / 100);
}

/** The parts once the saver has said what to pay out, as far as the bonus allows it. */
export function getPartage(recu: number, prime: Prime): Partage {
  const { montantNet = 0 } = prime;
  const maximum = getReste(montantNet, [getMinimumInvesti(prime)]);
  const verse = Math.min(Math.max(0, getArrondis(recu, 2)), maximum);
  return { recu: verse, investi: getReste(montantNet, [verse]) };
}

export type ModePaiement = 'VIROUT' | 'CHQOUT' | 'ENTPAY';

/** The order, from the euros of each fund. */
export const getOrdrePrime = (
  { recu }: Partage,
  mode: ModePaiement,
  lignes: readonly { idDispositif?: string; idFonds: string; montant: number }[],
): ChoixPrime => ({
  ...(recu && { reglement: { type: mode, montant: recu } }),
  instructions: lignes.map(({ idDispositif = '', idFonds, montant }): LigneInstruction => ({
    idDispositif,
    idFonds,
    valeur: montant,
  })),
});
