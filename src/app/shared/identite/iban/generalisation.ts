import { attendEpargnant } from '@app/core/demandes';
import { getCompte } from '@app/core/individu/comptes';
import { type CompteBancaire } from '@app/core/individu/iban.service';
import { type IbanDto } from '@app/core/individu';
import { type DemandesIban } from './iban-prelevement.component';

/** A new account may serve both uses while the saver has none, or when neither of the two is being changed. */
export function isGeneralizationAllowed(comptes: readonly IbanDto[] = [], demandes: DemandesIban = {}): boolean {
  const virement = comptes.find(({ flux }) => flux === 'VIR');
  const prelevement = comptes.find(({ flux }) => flux === 'PREL');
  if (!virement && !prelevement) return true;
  const isStable = !demandes.ibanVirement && !demandes.ibanPrelevement;
  return isStable && !!virement?.iban && !!prelevement?.iban;
}

/** A BIC names the head office with or without "XXX". */
const abreger = (bic?: string) => bic?.replace(/XXX$/, '');

/** It is the account on record for this use, as it stands. One whose documents are awaited can be given again with them. */
export function isEnregistre(
  { iban, bic }: CompteBancaire,
  flux: IbanDto['flux'],
  ibanDto: IbanDto[] = [],
  { ibanVirement, ibanPrelevement }: DemandesIban = {},
): boolean {
  const compte = getCompte({ ibanDto }, flux);
  const isAttendu = attendEpargnant(flux === 'VIR' ? ibanVirement : ibanPrelevement);
  return !isAttendu && compte?.iban === iban && abreger(compte.codeBic) === abreger(bic);
}
