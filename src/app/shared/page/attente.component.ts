import { Component, input, type Signal } from '@angular/core';
import { TradComponent } from '../texte';

/** Stands for what has not come yet: its place, or what went wrong and the way to try again. */
@Component({
  selector: 'app-attente',
  imports: [TradComponent],
  template: `
    @if (de().isLoading()) {
      <div class="attente" aria-busy="true" [style.height.px]="hauteur()"></div>
    } @else if (de().error()) {
      <p class="message message--erreur" role="alert"><trad [key]="erreur()" /></p>
      <div>
        <button type="button" class="bouton bouton--clair" (click)="de().reload()">
          <trad key="ui.button.reessayer" />
        </button>
      </div>
    }
  `,
  styles: `
    /* It has come, or was not asked for. */
    :host:empty {
      display: none;
    }
  `,
  host: { class: 'formulaire' },
})
export class AttenteComponent {
  readonly de = input.required<{ isLoading: Signal<boolean>; error: Signal<unknown>; reload(): unknown }>();
  readonly erreur = input('ui.component.cadre.erreur');
  readonly hauteur = input(240);
}
