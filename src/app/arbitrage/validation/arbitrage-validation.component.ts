import { Component, computed, inject, signal } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import { ArbitrageState, ClearArbitrage } from '@app/core/arbitrage';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { SecurisationService } from '@app/shared/flux/securisation/securisation.service';
import { Store } from '@ngxs/store';
import { ARBITRAGE_PROVIDER, ETAPES } from '../arbitrage.provider';

/** The last step: consent, proof, submission. */
@Component({
  selector: 'app-arbitrage-validation',
  imports: [EtapeComponent, FormatPipe, RouterLink, TradComponent],
  templateUrl: './arbitrage-validation.component.html',
})
export class ArbitrageValidationComponent {
  private readonly router = inject(Router);
  private readonly store = inject(Store);
  private readonly securisation = inject(SecurisationService);
  protected readonly provider = inject(ARBITRAGE_PROVIDER);
  protected readonly total = ETAPES;
  protected readonly tag = { name: 'timeline', chapter1: 'modifier_mes_placements', level2: 2 };

  protected readonly montant = this.provider.reponses().source!.montant;
  protected readonly terms = signal(false);
  protected readonly usPerson = signal(false);
  readonly pending = signal(false);
  protected readonly failed = signal(false);
  /** The order left, and nobody knows whether it arrived: also when the page was reloaded before the answer came. */
  protected readonly isUnknown = signal(this.store.selectSnapshot(ArbitrageState.isEnvoye));
  protected readonly raison = computed(() =>
    this.terms() && (this.usPerson() || !this.provider.displayCheckUsPerson())
      ? ''
      : 'arbitrage#ui.page.arbitrage.raison.consentement',
  );

  protected async validate() {
    if (this.raison() || this.pending()) return;
    this.pending.set(true);
    this.failed.set(false);
    try {
      const ordre = this.provider.getOrdre();
      const issue = await this.securisation.securiser('ARBITRAGE', (proof) =>
        this.provider.postArbitrage(ordre, proof),
      );
      if (issue?.etat === 'accepte') await this.router.navigateByUrl('/arbitrage/synthese', { replaceUrl: true });
      if (issue?.etat === 'inconnu') this.leaveUnknown();
    } catch {
      this.failed.set(true);
    } finally {
      this.pending.set(false);
    }
  }

  /** The order can't be sent again from here. */
  private leaveUnknown() {
    this.isUnknown.set(true);
    this.store.dispatch(new ClearArbitrage());
  }
}
