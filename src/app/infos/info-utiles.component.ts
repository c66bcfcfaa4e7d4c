import { Component, computed, inject } from '@angular/core';
import { isOuvert, OrganisationEnum, OrganisationRequest, OrganisationState } from '@app/core/organisation';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { FooterComponent } from '@app/shared/page/footer.component';
import { SubnavComponent } from '@app/shared/page/subnav.component';
import { ContenuComponent } from '@app/shared/texte/contenu.component';
import { Store } from '@ngxs/store';
import { LexivoState } from '@vek/texts';
import { classe, DonneesService } from './donnees.service';
import { AppProvider } from '@app/core/app/app.provider';

const { ACTIVATION_DOC_CONTRAT_PER: DOC_PER } = OrganisationEnum;

/** The way to all pages of information, logged in or not. */
@Component({
  selector: 'app-info-utiles',
  imports: [ContenuComponent, FooterComponent, InconnusComponent, SubnavComponent],
  template: `
    <main class="page">
      <app-subnav [navInfo]="navInfo" />
      <app-contenu class="entrees" nom="info_utiles" [donnees]="donnees()" (click)="ouvrirCookies($event)" />
      <app-inconnus
        [textes]="service.isInconnu() ? ['ui.component.infos.documents_per_inconnus'] : []"
        (reessayer)="reessayer()"
      />
      <app-footer />
    </main>
  `,
  host: { style: 'display: contents' },
})
export class InfoUtilesComponent {
  private readonly app = inject(AppProvider);
  private readonly store = inject(Store);
  private readonly langue = this.store.selectSignal(LexivoState.activeLng);
  protected readonly service = inject(DonneesService);

  protected readonly navInfo = { text: { key: 'ui.component.nav_header.infos_utiles' } };
  private readonly docPer = this.store.selectSignal(OrganisationState.getParamOrga(DOC_PER));
  protected readonly donnees = computed(() => this.getDonnees());

  constructor() {
    if (this.service.isConnecte)
      this.store.dispatch(new OrganisationRequest(DOC_PER)).subscribe({ error: () => undefined });
    this.app.setTc_vars({ name: 'liste', chapter1: 'informations_utiles', level2: 5 });
  }

  protected reessayer() {
    this.service.loadFamilles().subscribe({ error: () => undefined });
  }

  private getDonnees() {
    const { kivBaseUrl, pathIcon, hasCookies } = this.service.communes;
    const { isPel, isOnlyPel } = this.service.familles();
    const hasDocuments = this.service.isConnecte && (isOnlyPel || (isPel && isOuvert(this.docPer())));
    return {
      kivBaseUrl,
      pathIcon,
      authenticated: classe(this.service.isConnecte),
      gestionCookie: classe(hasCookies),
      isOnlyPel: classe(hasDocuments),
      isVekOrPel: classe(!hasDocuments && !this.service.isInconnu()),
      pathDocumentsPer: hasDocuments ? '#/profil/documents-per' : `${kivBaseUrl}#guide-tarifaire-pel`,
    };
  }

  protected ouvrirCookies(event: Event) {
    if (!(event.target as Element).closest('#gestion-cookies')) return;
    event.preventDefault();
    this.app.oublierEchec();
    this.app.tag.showPrivacyCenter(this.langue()).catch(() => this.app.showSnackBar({}));
  }
}
