import { type Periodicite } from '@vek/common';
import { getSomme } from '../utils/money';

/** The regular payments or withdrawals that go on beside a new one. */
export interface DejaRegulier {
  /** What they come to each time: nothing while all of them rest. Absent where some do, or come in another rhythm. */
  montant?: number;
  /** Where there is one only. */
  id?: string;
}

/** `isFerme`: it rests for now. */
export const getDejaRegulier = (
  anciens: readonly { id: string; montant: number; frequence?: string; isFerme?: boolean }[],
  periodicite?: Periodicite,
): DejaRegulier => {
  const actifs = anciens.filter(({ isFerme }) => !isFerme);
  const isTotal = !actifs.length || anciens.every((un) => un.frequence === periodicite && !un.isFerme);
  return {
    montant: isTotal ? getSomme(actifs.map(({ montant }) => montant)) : undefined,
    id: anciens.length === 1 ? anciens[0].id : undefined,
  };
};
