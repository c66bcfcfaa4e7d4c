import { Component, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { TradComponent } from '../texte';

/** The request was accepted, but its confirmation could not open by itself. */
@Component({
  selector: 'app-envoi-accepte',
  imports: [RouterLink, TradComponent],
  template: `<main class="page page--etroite">
    <h1><trad key="ui.component.envoi.accepte" /></h1>
    <a class="bouton bouton--fort" [routerLink]="suite()"><trad key="ui.component.envoi.voir" /></a>
    <a class="bouton bouton--lien" routerLink="/dashboard"><trad key="ui.button.back_dashboard" /></a>
  </main>`,
})
export class EnvoiAccepteComponent {
  readonly suite = input.required<string>();
}
