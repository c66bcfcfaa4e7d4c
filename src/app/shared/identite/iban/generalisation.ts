import { type IbanDto } from '@app/core/individu';
import { type DemandesIban } from './iban-prelevement.component';

/** A new account may serve both uses while the saver has none, or when neither of the two is being changed. */
export function isGeneralizationAllowed(comptes: readonly IbanDto[] = [], demandes: DemandesIban = {}): boolean {
  const virement = comptes.find(({ flux }) => flux === 'VIR');
  const prelevement = comptes.find(({ flux }) => flux === 'PREL');
  if (!virement && !prelevement) return true;
  const isStable = !demandes.ibanVirement?.state && !demandes.ibanPrelevement?.state;
  return isStable && !!virement?.iban && !!prelevement?.iban;
}
