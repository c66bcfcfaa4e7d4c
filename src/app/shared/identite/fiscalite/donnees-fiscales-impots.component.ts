import { Component, computed, inject, input, model } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { IndividuState } from '@app/core/individu';
import { getAujourdhui } from '@app/core/utils/dates';
import { Store } from '@ngxs/store';
import { AttenteComponent } from '../../page/attente.component';
import { LexivoDirective, TradComponent } from '../../texte';
import { FormatPipe } from '../../texte/format.pipe';
import { DonneesFiscalesProvider } from './donnees-fiscales.provider';

/** The amounts of a year for the income-tax return, each with its box. */
@Component({
  selector: 'app-donnees-fiscales-impots',
  imports: [AttenteComponent, LexivoDirective, FormatPipe, TradComponent],
  templateUrl: './donnees-fiscales-impots.component.html',
  styleUrl: './donnees-fiscales-impots.component.css',
})
export class DonneesFiscalesImpotsComponent {
  private readonly provider = inject(DonneesFiscalesProvider);

  /** A contract's payments are known to its insurer alone. */
  protected readonly isContratSeul = inject(Store).selectSnapshot(IndividuState.isMono83);

  /** Offers a choice of year. */
  readonly isProfil = input(false);

  protected readonly annees = [1, 2, 3, 4, 5].map((ecart) => getAujourdhui().getUTCFullYear() - ecart);
  readonly annee = model(this.annees[0]);
  protected readonly operations = rxResource({
    params: () => (this.isContratSeul ? undefined : this.annee()),
    stream: ({ params }) => this.provider.getOperationByYear(params),
  });
  protected readonly lignes = computed(() => {
    if (!this.operations.hasValue()) return undefined;
    const donnees = this.provider.getDonneesFiscales(this.operations.value());
    return [
      { label: 'abd_percol', montant: donnees.montantAbdNetPerco, note: 'montant_net', case: '6qs' },
      { label: 'cet_percol', montant: donnees.congeCetVersPerco, note: 'montant_net', case: '1sm' },
      { label: 'vvdf_percol', montant: donnees.vvPersonnelDed, note: 'montant_net_frais', case: '6ns' },
    ];
  });
}
