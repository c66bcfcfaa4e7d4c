import { Component, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { type Empechement } from '@app/core/individu';
import { AnnoncesComponent } from '../messages/annonces.component';
import { TelephoneComponent } from '../messages/telephone.component';
import { TradComponent } from '../texte';

/**
 * In place of an operation that the saver may not do: why, and whom to call.
 * `@if (motif(); as motif) { <app-empechement [motif]="motif" /> }`, with `getEmpechement`. A flow's own reasons
 * stand inside, without a `motif`. What the account keeper tells stands open above them, after them the orders that may have
 * taken it all, and the questions of the page.
 */
@Component({
  selector: 'app-empechement',
  imports: [AnnoncesComponent, RouterLink, TelephoneComponent, TradComponent],
  template: `<main class="page">
    <h1><trad [key]="titre()" /></h1>
    <app-annonces isOuvert />
    <ng-content select="app-inconnus" />
    <div class="message message--attention formulaire" role="alert">
      @if (motif(); as motif) {
        <trad [key]="'ui.component.empechement.' + motif" />
      }
      <ng-content />
    </div>
    <ng-content select="app-ordres-en-route" />
    <app-telephone />
    <a class="bouton bouton--fort" routerLink="/dashboard"><trad key="ui.button.back_dashboard" /></a>
    <ng-content select="app-questions-frequentes" />
  </main>`,
})
export class EmpechementComponent {
  readonly titre = input('ui.component.empechement.titre');
  readonly motif = input<Empechement | ''>('');
}
