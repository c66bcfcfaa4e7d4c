import { Component, computed, inject, input } from '@angular/core';
import { Router } from '@angular/router';
import { commeQuittee } from '@app/core/app/page-quittee';
import { lireMarque } from '@app/core/app/page-session';
import { getPagesAvant } from '@app/core/app/pages-avant';
import { DemandesState, getDemandesParActivite } from '@app/core/demandes';
import { FluxState } from '@app/core/flux';
import { Store } from '@ngxs/store';
import { TradComponent } from '../texte';

/**
 * An order was left for a change of the saver's record. Once that is made, it comes next: else nobody sends it. Where the session
 * has ended meanwhile, it begins anew.
 */
@Component({
  selector: 'app-ordre-a-finir',
  imports: [TradComponent],
  template: `@if (page(); as page) {
    <div class="message message--attention formulaire">
      <p role="status"><trad key="ui.component.envoi.tard.a_finir" /></p>
      <button type="button" class="bouton bouton--fort" (click)="finir(page)">
        <trad [key]="'ui.component.envoi.tard.' + (page === pageAvant() ? 'recommencer' : 'finir')" />
      </button>
    </div>
  }`,
  host: { style: 'display: contents' },
})
export class OrdreAFinirComponent {
  private readonly store = inject(Store);
  private readonly router = inject(Router);
  private readonly laisses = this.store.selectSignal(FluxState.pagesLaissees);
  private readonly avant = this.store.selectSignal(FluxState.laisseAvant);
  private readonly demandes = this.store.selectSignal(DemandesState.getDemandes);

  /** Something was just done here; a change that is on its way says so by itself. */
  readonly isFait = input(false);

  /** Of the order that this saver had left in the last session. */
  protected readonly pageAvant = computed(() => {
    const avant = this.avant();
    return avant?.marque === lireMarque(this.store) ? avant.page : undefined;
  });

  /** Of several orders, that of the last one. */
  protected readonly page = computed(() => {
    const changements = Object.values(getDemandesParActivite(this.demandes() ?? []));
    if (!this.isFait() && !changements.some(Boolean)) return undefined;
    return getPagesAvant().find((page) => this.laisses().includes(page)) ?? this.pageAvant();
  });

  protected finir(page: string) {
    void this.router.navigateByUrl(page, commeQuittee(page));
  }
}
