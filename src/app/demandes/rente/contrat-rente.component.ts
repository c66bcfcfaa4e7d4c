import { Component, inject } from '@angular/core';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { RenteProvider } from './rente.provider';

/** The chosen contract, and what it holds where that is known. */
@Component({
  selector: 'app-contrat-rente',
  imports: [FormatPipe],
  template: `<ul class="lignes">
    @if (provider.contrat(); as contrat) {
      <li>
        <span>
          {{ contrat.nomEntreprise }}<br />
          <span class="doux petit">{{ contrat.numeroContrat }}</span>
        </span>
        @if (provider.getEpargne(contrat); as epargne) {
          <strong class="montant">{{ epargne | format: 'amount' }}&nbsp;€</strong>
        }
      </li>
    }
    <ng-content />
  </ul>`,
})
export class ContratRenteComponent {
  protected readonly provider = inject(RenteProvider);
}
