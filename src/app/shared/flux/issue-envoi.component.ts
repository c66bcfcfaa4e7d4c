import { Component, computed, effect, inject, input, untracked } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { RouterLink } from '@angular/router';
import { AppProvider } from '@app/core/app/app.provider';
import { type Chercher } from '@app/core/envoi';
import { type Flux } from '@app/core/flux';
import { TradComponent } from '../texte';
import { SortEnvoiComponent } from './sort-envoi.component';

/** Where something shows once it is recorded, and the text of the way there. */
export interface LieuSuivi {
  adresse: string;
  texte: string;
}
export const OPERATIONS: LieuSuivi = { adresse: '/operations', texte: 'ui.button.operations' };

/** What became of an order that has left, when its confirmation did not open by itself. */
@Component({
  selector: 'app-issue-envoi',
  imports: [RouterLink, SortEnvoiComponent, TradComponent],
  template: `<main class="page">
    <h1><trad [key]="titre()" /></h1>
    @if (flux().isAccepte()) {
      <a class="bouton bouton--fort" [routerLink]="suite()"><trad key="ui.component.envoi.voir" /></a>
    } @else {
      <app-sort-envoi [flux]="flux()" [chercher]="chercher()" />
      @if (precision(); as precision) {
        <p><trad [key]="precision" /></p>
      }
      <a class="bouton bouton--clair" [routerLink]="suivi().adresse"><trad [key]="suivi().texte" /></a>
    }
    <a class="bouton bouton--lien" routerLink="/dashboard"><trad key="ui.button.back_dashboard" /></a>
  </main>`,
})
export class IssueEnvoiComponent {
  private readonly app = inject(AppProvider);
  private readonly navigation = toSignal(this.app.getNavigationData());

  readonly flux = input.required<Flux>();
  /** The address of the confirmation. */
  readonly suite = input.required<string>();
  readonly chercher = input<Chercher>();
  readonly suivi = input(OPERATIONS);
  /** What holds for this order even when nobody knows whether it arrived, as a text's key. */
  readonly precision = input('');

  protected readonly titre = computed(() => {
    if (this.flux().isAccepte() || this.flux().traces().length) return 'ui.component.envoi.accepte';
    return `ui.component.envoi.${this.flux().isAilleurs() ? 'ailleurs' : 'inconnu'}.titre`;
  });

  constructor() {
    effect(() => {
      const title = this.titre();
      untracked(() => this.app.setNavigationData({ ...this.navigation(), title }));
    });
  }
}
