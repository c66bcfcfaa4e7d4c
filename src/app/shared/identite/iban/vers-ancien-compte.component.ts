import { Component, computed, inject, input } from '@angular/core';
import { getVersComptes, isAnnulable } from '@app/core/operation';
import { masquerIban } from '@app/core/utils/iban';
import { EnCoursProvider } from '../../operation/en-cours.provider';
import { TradComponent } from '../../texte';
import { FormatPipe } from '../../texte/format.pipe';

/** After a change of account: the money that still arrives on a former one, or by cheque. Takes no room without any. */
@Component({
  selector: 'app-vers-ancien-compte',
  imports: [FormatPipe, TradComponent],
  providers: [EnCoursProvider],
  template: `@for (ancien of anciens(); track ancien.iban) {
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
  readonly actuel = input.required<string>();

  protected readonly anciens = computed(() => {
    const suivis = this.enCours()?.suivis ?? [];
    const ordres = suivis.flatMap((suivi) => {
      const { detail } = suivi;
      if (!detail || !('operation' in detail)) return [];
      return { operation: detail.operation, isAnnulable: isAnnulable(detail.operation, suivi) };
    });
    const annulables = getVersComptes(ordres.filter((ordre) => ordre.isAnnulable).map(({ operation }) => operation));
    return getVersComptes(ordres.map(({ operation }) => operation))
      .filter(({ iban }) => iban !== this.actuel())
      .map((vers) => ({
        ...vers,
        compte: masquerIban(vers.iban),
        isAnnulable: annulables.some(({ iban }) => iban === vers.iban),
        precision:
          (vers.iban ? '' : 'cheque_') + (vers.montant === undefined ? 'inconnu' : vers.isEstime ? 'estime' : 'exact'),
      }));
  });
}
