import { Component, inject } from '@angular/core';
import { FooterComponent } from '@app/shared/page/footer.component';
import { SubnavComponent } from '@app/shared/page/subnav.component';
import { ContenuComponent } from '@app/shared/texte/contenu.component';
import { Store } from '@ngxs/store';
import { LexivoState } from '@vek/texts';
import { classe, DonneesService } from './donnees.service';
import { AppProvider } from '@app/core/app/app.provider';

/** The way to all pages of information, logged in or not. */
@Component({
  selector: 'app-info-utiles',
  imports: [ContenuComponent, FooterComponent, SubnavComponent],
  template: `
    <main class="page">
      <app-subnav [navInfo]="navInfo" />
      <app-contenu class="entrees" nom="info_utiles" [donnees]="donnees" (click)="ouvrirCookies($event)" />
      <app-footer />
    </main>
  `,
  host: { style: 'display: contents' },
})
export class InfoUtilesComponent {
  private readonly app = inject(AppProvider);
  private readonly langue = inject(Store).selectSignal(LexivoState.activeLng);
  private readonly service = inject(DonneesService);

  protected readonly navInfo = {
    text: { key: 'ui.component.nav_header.infos_utiles' },
    backLink: this.service.isConnecte ? '/dashboard' : '/connexion',
  };
  protected readonly donnees = this.getDonnees();

  constructor() {
    this.app.setNavigationData({ title: this.navInfo.text.key });
    this.app.setTc_vars({ name: 'liste', chapter1: 'informations_utiles', level2: 5 });
  }

  private getDonnees() {
    const { kivBaseUrl, pathIcon, hasCookies } = this.service.communes;
    const { isOnlyPel } = this.service.familles;
    const isSaverOnlyPel = this.service.isConnecte && isOnlyPel;
    return {
      kivBaseUrl,
      pathIcon,
      authenticated: classe(this.service.isConnecte),
      gestionCookie: classe(hasCookies),
      isOnlyPel: classe(isSaverOnlyPel),
      isVekOrPel: classe(!isSaverOnlyPel),
      pathDocumentsPer: isSaverOnlyPel ? '#/profil/documents-per' : `${kivBaseUrl}#guide-tarifaire-pel`,
    };
  }

  protected ouvrirCookies(event: Event) {
    if (!(event.target as Element).closest('#gestion-cookies')) return;
    event.preventDefault();
    this.app.tag.showPrivacyCenter(this.langue()).catch(() => this.app.showSnackBar({}));
  }
}
