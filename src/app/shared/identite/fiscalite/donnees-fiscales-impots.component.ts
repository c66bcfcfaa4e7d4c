import { Component, computed, inject, input, model, signal } from '@angular/core';
import { IndividuState } from '@app/core/individu';
import { getAujourdhui } from '@app/core/utils/dates';
import { Store } from '@ngxs/store';
import { type Subscription } from 'rxjs';
import { LexivoComponent, TradComponent } from '../../texte';
import { FormatPipe } from '../../texte/format.pipe';
import { DonneesFiscalesProvider } from './donnees-fiscales.provider';

/** The amounts of a year for the income-tax return, each with its box. */
@Component({
  selector: 'app-donnees-fiscales-impots',
  imports: [LexivoComponent, FormatPipe, TradComponent],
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
  protected readonly failed = signal(false);
  private readonly donnees = signal<ReturnType<DonneesFiscalesProvider['getDonneesFiscales']> | undefined>(undefined);
  protected readonly lignes = computed(() => {
    const donnees = this.donnees();
    return (
      donnees && [
        { label: 'abd_percol', montant: donnees.montantAbdNetPerco, note: 'montant_net', case: '6qs' },
        { label: 'cet_percol', montant: donnees.congeCetVersPerco, note: 'montant_net', case: '1sm' },
        { label: 'vvdf_percol', montant: donnees.vvPersonnelDed, note: 'montant_net_frais', case: '6ns' },
      ]
    );
  });
  private request?: Subscription;

  constructor() {
    if (!this.isContratSeul) this.load(this.annee());
  }

  protected load(annee: number) {
    this.request?.unsubscribe();
    this.annee.set(annee);
    this.failed.set(false);
    this.donnees.set(undefined);
    this.request = this.provider.getOperationByYear(annee).subscribe({
      next: (operations) => this.donnees.set(this.provider.getDonneesFiscales(operations)),
      error: () => this.failed.set(true),
    });
  }
}
