import { Component } from '@angular/core';
import { RouterLink } from '@angular/router';
import { TradComponent } from '../texte';

/** The way back to the dashboard at the foot of a flow. */
@Component({
  selector: 'app-retour-synthese',
  imports: [RouterLink, TradComponent],
  template: `<a class="bouton bouton--lien" routerLink="/dashboard"><trad key="ui.button.back_dashboard" /></a>`,
  styles: `
    :host {
      display: grid;
      justify-items: center;
    }
  `,
})
export class RetourSyntheseComponent {}
