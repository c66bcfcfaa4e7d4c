import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, RouterLink } from '@angular/router';
import { map } from 'rxjs';
import { TradComponent } from '../texte';

@Component({
  selector: 'app-not-found',
  imports: [RouterLink, TradComponent],
  template: `<main class="page">
    <h1><trad key="ui.page.introuvable.titre" /></h1>
    <p><trad key="ui.page.introuvable.texte" /></p>
    <p class="petit doux">{{ adresse() }}</p>
    <a class="bouton bouton--fort" routerLink="/dashboard"><trad key="ui.button.back_dashboard" /></a>
  </main>`,
  styles: `
    p {
      overflow-wrap: anywhere;
    }
  `,
})
export class NotFoundComponent {
  /** The address that was asked for. */
  protected readonly adresse = toSignal(inject(ActivatedRoute).url.pipe(map((parts) => `/${parts.join('/')}`)));
}
