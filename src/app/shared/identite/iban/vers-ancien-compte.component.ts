import { Component, computed, inject, input } from '@angular/core';
import { type ChangementIban } from '@app/core/individu/iban.service';
import { getComptesDebites, getVersComptes, isAnnulable, type Operation } from '@app/core/operation';
import { masquerIban } from '@app/core/utils/iban';
import { EnCoursProvider } from '../../operation/en-cours.provider';
import { TradComponent } from '../../texte';
import { FormatPipe } from '../../texte/format.pipe';

type Compte = Pick<ChangementIban, 'iban' | 'type'>;

/**
 * What orders still bring to other accounts than the saver's present one, or by cheque, or debit there. An account that is only
 * debited gets no money, and the other way round.
 */
export function getAnciensComptes(operations: readonly Operation[], { type, iban: actuel }: Compte) {
  const vers = type === 'PREL' ? [] : getVersComptes(operations);
  const debites = type === 'PREL' || type === 'TOUS' ? getComptesDebites(operations) : [];
  return [
    ...vers.map(({ iban, montant, isEstime }) => {
      const precision = montant === undefined ? 'inconnu' : isEstime ? 'estime' : 'exact';
      return { iban, montant, precision: (iban ? '' : 'cheque_') + precision };
    }),
    ...debites.map((iban) => ({ iban, montant: undefined, precision: 'debit' })),
  ].filter(({ iban }) => iban !== actuel);
}

export type AncienCompte = ReturnType<typeof getAnciensComptes>[number];

/** With a change of account: what still arrives on a former one, or by cheque, or is debited there. Takes no room without. */
@Component({
  selector: 'app-vers-ancien-compte',
  imports: [FormatPipe, TradComponent],
  template: `@for (ancien of anciens(); track ancien.precision + ancien.iban) {
    <p class="message message--attention" role="status">
      <span>
        <trad
          [key]="'profil#ui.page.profil.donnees_bancaires.en_route.' + ancien.precision"
          [interpolation]="{ montant: ancien.montant | format: 'amount', compte: ancien.compte }"
        />
        @if (ancien.isAnnulable) {
          &ngsp;<trad key="profil#ui.page.profil.donnees_bancaires.en_route.annulable" />
        }
      </span>
    </p>
  }`,
  host: { style: 'display: contents' },
})
export class VersAncienCompteComponent {
  private readonly enCours = inject(EnCoursProvider).enCours;
  readonly nouveau = input.required<Compte>();

  protected readonly anciens = computed(() => {
    const suivis = this.enCours()?.suivis ?? [];
    const ordres = suivis.flatMap((suivi) => {
      const { detail } = suivi;
      if (!detail || !('operation' in detail)) return [];
      return { operation: detail.operation, isAnnulable: isAnnulable(detail.operation, suivi) };
    });
    const isDebit = ({ precision }: { precision: string }) => precision === 'debit';
    const lire = (siens: typeof ordres) =>
      getAnciensComptes(
        siens.map(({ operation }) => operation),
        this.nouveau(),
      );
    const annulables = lire(ordres.filter((ordre) => ordre.isAnnulable));
    return lire(ordres).map((ancien) => ({
      ...ancien,
      compte: masquerIban(ancien.iban),
      isAnnulable: annulables.some((autre) => autre.iban === ancien.iban && isDebit(autre) === isDebit(ancien)),
    }));
  });
}
