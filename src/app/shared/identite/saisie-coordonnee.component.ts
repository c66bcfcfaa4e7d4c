import { afterRenderEffect, Component, type ElementRef, input, output, viewChild } from '@angular/core';
import { CloneurPermDirective } from '../page/cloneur-perm.directive';
import { TradComponent } from '../texte';

/** The form around a new e-mail address or mobile number: its fields stand inside, and the way back as `retour`. */
@Component({
  selector: 'app-saisie-coordonnee',
  imports: [CloneurPermDirective, TradComponent],
  template: `<form class="formulaire" novalidate (submit)="valider($event)">
    <ng-content />
    @if (erreur(); as key) {
      <p #raison id="erreur-coordonnee" class="message message--erreur" role="alert"><trad [key]="key" /></p>
    }
    <div class="actions">
      <ng-content select="[retour]" />
      <button class="bouton bouton--fort" [appCloneurPerm]="['individuEmail.modifier']" [disabled]="pending()">
        @if (pending()) {
          <span class="roue" aria-hidden="true"></span>
        }
        <trad key="ui.button.suivant" />
      </button>
    </div>
  </form>`,
})
export class SaisieCoordonneeComponent {
  /** As a translation key. */
  readonly erreur = input<string>();
  readonly pending = input(false);
  readonly valide = output();
  private readonly raison = viewChild<ElementRef<HTMLElement>>('raison');

  constructor() {
    // In large letters it stands further down.
    afterRenderEffect(() => this.raison()?.nativeElement.scrollIntoView({ block: 'nearest' }));
  }

  protected valider(event: Event) {
    event.preventDefault();
    this.valide.emit();
  }
}
