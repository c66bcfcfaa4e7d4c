import { Component, computed, effect, inject, input } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import { AppProvider } from '@app/core/app/app.provider';
import { type Chercher } from '@app/core/envoi';
import { type Flux, type Texte } from '@app/core/flux';
import { TradComponent } from '../texte';
import { SortEnvoiComponent } from './sort-envoi.component';

/** Where something shows once it is recorded, and the text of the way there. */
export interface LieuSuivi {
  adresse: string;
  texte: string;
}
export const OPERATIONS: LieuSuivi = { adresse: '/operations', texte: 'ui.button.operations' };

/** Tells the outcome of an order that has left, when its confirmation did not open by itself. */
@Component({
  selector: 'app-issue-envoi',
  imports: [RouterLink, SortEnvoiComponent, TradComponent],
  template: `<main class="page">
    <h1><trad [key]="titre()" /></h1>
    @if (flux().isAccepte()) {
      <a class="bouton bouton--fort" [routerLink]="suite()"><trad key="ui.component.envoi.voir" /></a>
    } @else {
      <app-sort-envoi #sort [flux]="flux()" [chercher]="chercher()" [texte]="sansReponse()" (trouve)="ouvrirSuite()" />
      @if (precision(); as precision) {
        <p><trad [key]="precision" /></p>
      }
      <a class="bouton bouton--clair" [routerLink]="suivi().adresse"><trad [key]="suivi().texte" /></a>
      @if (flux().isAilleurs() || sort.etat() !== 'recherche') {
        <button type="button" class="bouton bouton--lien" (click)="recommencer()">
          <trad key="ui.component.envoi.autre_demande" />
        </button>
      }
    }
    <a class="bouton bouton--lien" routerLink="/dashboard"><trad key="ui.button.back_dashboard" /></a>
  </main>`,
})
export class IssueEnvoiComponent {
  private readonly router = inject(Router);
  private readonly app = inject(AppProvider);

  readonly flux = input.required<Flux>();
  /** The address of the confirmation. */
  readonly suite = input.required<string>();
  readonly chercher = input<Chercher>();
  readonly suivi = input(OPERATIONS);
  /** A rule of this order that holds even when nobody knows whether it arrived, as a text's key. */
  readonly precision = input('');
  /** See `<app-sort-envoi>`. */
  readonly sansReponse = input<Texte>();

  protected readonly titre = computed(() => {
    if (this.flux().isAccepte()) return 'ui.component.envoi.accepte';
    return `ui.component.envoi.${this.flux().isAilleurs() ? 'ailleurs' : 'inconnu'}.titre`;
  });

  constructor() {
    effect(() => this.app.titre.set(this.titre()));
  }

  /** The next page can fail without the order: this page then tells that it was accepted. */
  protected ouvrirSuite() {
    return this.router.navigateByUrl(this.suite(), { replaceUrl: true }).catch(() => false);
  }

  /** Gives up the order in doubt. The guard of the confirmation then leads to the first step. */
  protected recommencer() {
    this.flux().recommencer();
    void this.ouvrirSuite();
  }
}
