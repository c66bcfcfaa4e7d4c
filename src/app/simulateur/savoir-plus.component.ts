import { Component, inject } from '@angular/core';
import { ConfigState } from '@app/core/config';
import { TemplateService } from '@app/core/template';
import { TradComponent } from '@app/shared/texte';
import { Store } from '@ngxs/store';

/** Documents about the estimates, the analysis and the partner. */
@Component({
  selector: 'app-savoir-plus',
  imports: [TradComponent],
  template: `
    <ul class="carte entrees">
      @for (document of documents; track document.cle) {
        <li>
          <a target="_blank" rel="noreferrer" [href]="document.adresse"
            ><trad [key]="'simulateur#ui.page.simulateur_retraite.' + document.cle"
          /></a>
        </li>
      }
    </ul>
  `,
  host: { class: 'colonne' },
})
export class SavoirPlusComponent {
  private readonly templates = inject(TemplateService);
  private readonly config = inject(Store).selectSnapshot(ConfigState.config);

  protected readonly documents = [
    { cle: 'savoir_plus.resultats', adresse: this.templates.getAddress('simulateur_retraite_pdf') },
    { cle: 'subscribe_page.lire_cgv', adresse: this.templates.getAddress('cgv_simulateur_pdf') },
    { cle: 'consentements.lire_cgu', adresse: this.config?.sapiendoUrlCgu },
    { cle: 'consentements.confidentialite', adresse: this.config?.sapiendoUrlConfidentialite },
  ].filter(({ adresse }) => adresse);
}
