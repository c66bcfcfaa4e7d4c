import { type Texte } from '@app/core/flux';
import { type ChangementIban } from '@app/core/individu/iban.service';
import { getComptesDebites, getVersComptes, type Operation } from '@app/core/operation';
import { masquerIban } from '@app/core/utils/iban';
import { type FormatPipe } from '../../texte/format.pipe';

/**
 * What orders still bring to each account, or by cheque, or debit there. An account that is only debited gets no money, and the
 * other way round.
 */
export function getComptesEnRoute(operations: readonly Operation[], type: ChangementIban['type']) {
  const vers = type === 'PREL' ? [] : getVersComptes(operations);
  const debites = type === 'PREL' || type === 'TOUS' ? getComptesDebites(operations) : [];
  return [
    ...vers.map(({ iban, montant, isEstime }) => {
      const precision = montant === undefined ? 'inconnu' : isEstime ? 'estime' : 'exact';
      return { iban, montant, precision: (iban ? '' : 'cheque_') + precision };
    }),
    ...debites.map(({ iban, nombre }) => ({ iban, montant: undefined, precision: nombre > 1 ? 'debits' : 'debit' })),
  ];
}

export type CompteEnRoute = ReturnType<typeof getComptesEnRoute>[number];

export const isDebite = ({ precision }: CompteEnRoute) => precision.startsWith('debit');

export const direCompteEnRoute = ({ iban, montant, precision }: CompteEnRoute, format: FormatPipe): Texte => ({
  key: `profil#ui.page.profil.donnees_bancaires.en_route.${precision}`,
  interpolation: { montant: format.transform(montant, 'amount'), compte: masquerIban(iban) },
});
