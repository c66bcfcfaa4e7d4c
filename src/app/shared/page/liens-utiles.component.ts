import { Component, computed, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { ConfigState } from '@app/core/config';
import { Store } from '@ngxs/store';
import { LexivoState } from '@vek/texts';
import { LexivoDirective, TradComponent } from '../texte';
import { AppProvider } from '@app/core/app/app.provider';

const LINKS = [
  { route: '/contactez-nous', key: 'connexion#connexion.contact_footer', isContact: true },
  { route: '/info-utiles', key: 'connexion#connexion.info_utiles' },
  { route: '/info-utiles/mentions-legales', key: 'connexion#connexion.legal' },
  { route: '/info-utiles/donnees-personnelles', key: 'connexion#connexion.rgpd' },
  { route: '/info-utiles/informations-securite', key: 'connexion#connexion.security', isContact: true },
];

/** The pages that anyone may need, and the choice about measuring visits. */
@Component({
  selector: 'app-liens-utiles',
  imports: [LexivoDirective, RouterLink, TradComponent],
  template: `<ng-container *lexivo="'connexion'"
    ><footer>
      @for (link of links(); track link.route) {
        <a [routerLink]="link.route"><trad [key]="link.key" /></a>
      }
      @if (analytics()) {
        <button type="button" (click)="displayBaniere()"><trad key="connexion#connexion.cookies" /></button>
      }</footer
  ></ng-container>`,
  styles: `
    footer {
      display: flex;
      flex-wrap: wrap;
      justify-content: center;
      gap: var(--e1) var(--e4);
      padding: var(--e3) var(--e4) calc(var(--e3) + env(safe-area-inset-bottom));
      font-size: var(--t-petit);
      text-align: center;
    }
    a,
    button {
      min-height: 24px;
      padding: 0;
      border: 0;
      background: none;
      color: var(--encre-douce);
      font: inherit;
      text-decoration: none;
      cursor: pointer;
    }
    a:hover,
    button:hover {
      text-decoration: underline;
    }
  `,
})
export class LiensUtilesComponent {
  private readonly app = inject(AppProvider);
  private readonly store = inject(Store);
  protected readonly analytics = this.store.selectSignal(ConfigState.analytics);
  private readonly edition = this.store.selectSignal(ConfigState.edition);
  protected readonly links = computed(() => LINKS.filter(({ isContact }) => !isContact || this.edition().hasContact));

  protected displayBaniere() {
    this.app.oublierEchec();
    this.app.tag
      .showPrivacyCenter(this.store.selectSnapshot(LexivoState.activeLng))
      .catch(() => this.app.showSnackBar({}));
  }
}
