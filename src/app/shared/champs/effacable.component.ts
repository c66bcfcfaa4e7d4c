import { Component, ElementRef, inject, input, output } from '@angular/core';
import { IconeComponent } from '../page/icone.component';
import { TradComponent } from '../texte';

/**
 * A cross in a field, once something stands there: it empties it, and the next figures go there. Tab passes it by: it
 * leads on to the next field.
 * `<app-effacable [nom]="libelle" [isRempli]="!!saisie()" (efface)="saisie.set('')"><input … /></app-effacable>`
 */
@Component({
  selector: 'app-effacable',
  imports: [IconeComponent, TradComponent],
  template: `<ng-content />
    @if (isRempli()) {
      <button type="button" tabindex="-1" (click)="effacer()">
        <span class="sr"><trad key="ui.button.effacer" />&nbsp;: {{ nom() }}</span>
        <app-icone nom="close.svg" />
      </button>
    }`,
  styles: `
    :host {
      display: grid;
      align-content: start;
      align-items: center;
    }
    :host > ::ng-deep * {
      grid-area: 1 / 1;
    }
    button {
      display: grid;
      place-items: center;
      justify-self: end;
      width: 48px;
      height: 48px;
      border: 0;
      background: none;
      color: var(--encre-douce);
      cursor: pointer;
    }
    :host(.rempli) ::ng-deep input {
      padding-right: 48px;
    }
    :host(.debut) button {
      justify-self: start;
      width: 40px;
    }
    :host(.rempli.debut) ::ng-deep input {
      padding-left: 36px;
      padding-right: var(--e4);
    }
  `,
  host: { '[class.rempli]': 'isRempli()', '[class.debut]': 'isDebut()' },
})
export class EffacableComponent {
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  readonly nom = input.required<string>();
  readonly isRempli = input.required<boolean>();
  /** The cross comes first: figures stand at the end of their field, and stay there. */
  readonly isDebut = input(false);
  readonly efface = output();

  protected effacer() {
    this.efface.emit();
    this.element.querySelector('input')?.focus();
  }
}
