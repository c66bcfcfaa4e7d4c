import { type Periodicite } from '@vek/common';
import { getSomme } from '../utils/money';

/** The regular payments or withdrawals that go on beside a new one. */
export interface DejaRegulier {
  /** What they come to each time; absent where they come in another rhythm. */
  montant?: number;
  /** Where there is one only. */
  id?: string;
}

/** `isFerme`: it rests for now. */
export const getDejaRegulier = (
  anciens: readonly { id: string; montant: number; frequence?: string; isFerme?: boolean }[],
  periodicite?: Periodicite,
): DejaRegulier => ({
  montant: anciens.every(({ frequence, isFerme }) => frequence === periodicite && !isFerme)
    ? getSomme(anciens.map(({ montant }) => montant))
    : undefined,
  id: anciens.length === 1 ? anciens[0].id : undefined,
});
