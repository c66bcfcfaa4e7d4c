import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, RouterLink } from '@angular/router';
import { PasswordChangeComponent } from '@app/shared/identite/mot-de-passe/password-change.component';
import { TradComponent } from '@app/shared/texte';
import { environment } from '@env';
import { AppProvider } from '@app/core/app/app.provider';
import { map } from 'rxjs';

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
        <app-password-change
          context="MON_PROFIL"
          ancien="profil#ui.page.profil.password.old_pwd_label"
          (Success)="terminer()"
        />
      </section>
    }
  `,
  host: { class: 'colonne' },
})
export class MotDePassePageComponent {
  protected readonly icon = `${environment.path.icon}done.svg`;
  private readonly app = inject(AppProvider);
  /** The address tells it: who comes back to the page, after the next login too, finds no empty form. */
  protected readonly mdpSuccess = toSignal(
    inject(ActivatedRoute).queryParamMap.pipe(map((query) => query.has('fait'))),
  );

  constructor() {
    this.app.setTc_vars({ name: 'modifier_mot_de_passe', chapter1: 'modifier', level2: 3 });
  }

  protected terminer() {
    this.app.navigate(['/profil/mot-de-passe'], { fait: true }, { replaceUrl: true });
  }
}
