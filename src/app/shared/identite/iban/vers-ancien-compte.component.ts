import { Component, computed, inject, input } from '@angular/core';
import { type ChangementIban } from '@app/core/individu/iban.service';
import { isAnnulable } from '@app/core/operation';
import { EnCoursProvider } from '../../operation/en-cours.provider';
import { TradComponent } from '../../texte';
import { FormatPipe } from '../../texte/format.pipe';
import { direCompteEnRoute, getComptesEnRoute, isDebite } from './comptes-en-route';

/** With a change of account: what still arrives on a former one, or by cheque, or is debited there. Takes no room without. */
@Component({
  selector: 'app-vers-ancien-compte',
  imports: [TradComponent],
  template: `@for (ancien of anciens(); track ancien.cle) {
    <p class="message message--attention" role="status">
      <span>
        <trad [key]="ancien.texte.key" [interpolation]="ancien.texte.interpolation" />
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
  private readonly format = inject(FormatPipe);
  readonly nouveau = input.required<Pick<ChangementIban, 'iban' | 'type'>>();

  protected readonly anciens = computed(() => {
    const suivis = this.enCours()?.suivis ?? [];
    const ordres = suivis.flatMap((suivi) => {
      const { detail } = suivi;
      if (!detail || !('operation' in detail)) return [];
      return { operation: detail.operation, isAnnulable: isAnnulable(detail.operation, suivi) };
    });
    const { type, iban: actuel } = this.nouveau();
    const lire = (siens: typeof ordres) =>
      getComptesEnRoute(
        siens.map(({ operation }) => operation),
        type,
      ).filter(({ iban }) => iban !== actuel);
    const annulables = lire(ordres.filter((ordre) => ordre.isAnnulable));
    return lire(ordres).map((ancien) => ({
      cle: ancien.precision + ancien.iban,
      texte: direCompteEnRoute(ancien, this.format),
      isAnnulable: annulables.some((autre) => autre.iban === ancien.iban && isDebite(autre) === isDebite(ancien)),
    }));
  });
}
