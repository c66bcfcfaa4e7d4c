import { Component, input, output, signal } from '@angular/core';
import { TradComponent, TranslatePipe } from '../texte';

/** Milliseconds in which a message arrives: who sees none yet would ask for one after the other. */
const REPOS = 30_000;

/** Asks for another code, then rests and says so. It keeps the focus, which a `disabled` button loses. */
@Component({
  selector: 'app-renvoi-code',
  imports: [TradComponent, TranslatePipe],
  template: `<button
    type="button"
    class="bouton bouton--lien"
    [attr.aria-disabled]="isAttendu() || isEnRepos() || null"
    [attr.title]="isEnRepos() ? ('ui.component.securisation.renvoi_repos' | translate) : null"
    (click)="presser()"
  >
    <trad key="ui.component.securisation.renvoyer" />
  </button>`,
})
export class RenvoiCodeComponent {
  /** Something is on its way already. */
  readonly isAttendu = input(false);
  readonly renvoyer = output();
  protected readonly isEnRepos = signal(false);

  protected presser() {
    if (this.isAttendu() || this.isEnRepos()) return;
    this.isEnRepos.set(true);
    setTimeout(() => this.isEnRepos.set(false), REPOS);
    this.renvoyer.emit();
  }
}
