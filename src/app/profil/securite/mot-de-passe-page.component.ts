import { Component, inject, signal } from '@angular/core';
import { RouterLink } from '@angular/router';
import { PasswordChangeComponent } from '@app/shared/identite/mot-de-passe/password-change.component';
import { TradComponent } from '@app/shared/texte';
import { environment } from '@env';
import { AppProvider } from '@app/core/app/app.provider';

/** A new password, proved with the old one. */
@Component({
  selector: 'app-profil-password-page',
  imports: [PasswordChangeComponent, RouterLink, TradComponent],
  template: `
    @if (mdpSuccess()) {
      <section class="carte formulaire centre" role="status">
        <p><img [src]="icon" alt="" width="64" height="64" /></p>
        <h2><trad key="profil#ui.page.profil.password.change_succes" /></h2>
        <p><trad key="profil#ui.page.profil.password.suite" /></p>
        <a class="bouton bouton--fort" routerLink="/dashboard"><trad key="ui.button.back_dashboard" /></a>
      </section>
    } @else {
      <section class="carte formulaire">
        <p><trad key="profil#ui.page.profil.password.header_text1" /></p>
        <p class="doux"><trad key="profil#ui.page.profil.password.header_text2" /></p>
        <app-password-change context="MON_PROFIL" (Success)="mdpSuccess.set(true)" />
      </section>
    }
  `,
  host: { class: 'colonne' },
})
export class MotDePassePageComponent {
  protected readonly icon = `${environment.path.icon}done.svg`;
  protected readonly mdpSuccess = signal(false);

  constructor() {
    inject(AppProvider).setTc_vars({ name: 'modifier_mot_de_passe', chapter1: 'modifier', level2: 3 });
  }
}
