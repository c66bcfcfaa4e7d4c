import { Component, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { type Flux } from '@app/core/flux';
import { type Observable } from 'rxjs';
import { TradComponent } from '../texte';
import { SortInconnuComponent, type Trace } from './sort-inconnu.component';

/** What became of an order that has left, when its confirmation did not open by itself. */
@Component({
  selector: 'app-issue-envoi',
  imports: [RouterLink, SortInconnuComponent, TradComponent],
  template: `@if (flux().isAccepte()) {
      <main class="page">
        <h1><trad key="ui.component.envoi.accepte" /></h1>
        <a class="bouton bouton--fort" [routerLink]="suite()"><trad key="ui.component.envoi.voir" /></a>
        <a class="bouton bouton--lien" routerLink="/dashboard"><trad key="ui.button.back_dashboard" /></a>
      </main>
    } @else {
      <app-sort-inconnu
        [typeOI]="typeOI()"
        [chercher]="chercher()"
        [precision]="precision()"
        [partiLe]="flux().partiLe()"
      />
    }`,
})
export class IssueEnvoiComponent {
  readonly flux = input.required<Pick<Flux, 'isAccepte' | 'partiLe'>>();
  /** The address of the confirmation. */
  readonly suite = input.required<string>();
  readonly typeOI = input<string>();
  readonly chercher = input<() => Observable<Trace[]>>();
  readonly precision = input('');
}
