import { Component, computed, inject, signal } from '@angular/core';
import { ConfigState } from '@app/core/config';
import { TradComponent } from '@app/shared/texte';
import { Store } from '@ngxs/store';
import { LexivoState } from '@vek/texts';
import { AppProvider } from '@app/core/app/app.provider';

/** Whether visits may be measured: the page shows the choice that this device keeps. */
@Component({
  selector: 'app-profil-cookies-page',
  imports: [TradComponent],
  template: `
    <section class="carte formulaire">
      @if (analytics()) {
        <h2><trad key="profil#ui.page.profil.cookies.titre" /></h2>
        <p><trad key="profil#ui.page.profil.cookies.texte" /></p>
        <p class="message message--info" role="status">
          <trad [key]="'profil#ui.page.profil.cookies.choix_' + choix()" />
        </p>
        <div class="boutons">
          <button type="button" class="bouton bouton--clair" (click)="tag.choose('all-off')">
            <trad key="profil#ui.page.profil.cookies.refuser" />
          </button>
          <button type="button" class="bouton bouton--clair" (click)="customize()">
            <trad key="profil#ui.page.profil.cookies.choisir" />
          </button>
          <button type="button" class="bouton bouton--clair" (click)="tag.choose('all-on')">
            <trad key="profil#ui.page.profil.cookies.accepter" />
          </button>
        </div>
        @if (failed()) {
          <p class="message message--erreur" role="alert"><trad key="profil#ui.page.profil.cookies.erreur" /></p>
        }
      } @else {
        <p><trad key="profil#ui.page.profil.cookies.aucune_mesure" /></p>
      }
    </section>
  `,
  styles: `
    .boutons {
      display: flex;
      flex-wrap: wrap;
      gap: var(--e3);
    }
  `,
  host: { class: 'colonne' },
})
export class CookiesPageComponent {
  private readonly store = inject(Store);
  protected readonly tag = inject(AppProvider).tag;
  protected readonly analytics = this.store.selectSignal(ConfigState.analytics);
  protected readonly choix = computed(() => {
    const consent = this.tag.consent();
    if (!consent) return 'aucun';
    return { 'all-on': 'accepte', 'all-off': 'refuse', mixed: 'partiel' }[consent.status];
  });
  protected readonly failed = signal(false);

  constructor() {
    this.tag.readConsent();
  }

  protected customize() {
    this.failed.set(false);
    this.tag.showPrivacyCenter(this.store.selectSnapshot(LexivoState.activeLng)).catch(() => this.failed.set(true));
  }
}
