import { Component, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { APP_PROVIDER } from '@app/core/app/app.model';
import { SubnavComponent } from '@app/shared/page/subnav.component';
import { ContenuComponent } from '@app/shared/texte/contenu.component';
import { DonneesService } from './donnees.service';
import { ENTREPRISE } from './noms';

/** What one client company has written for its savers: the menu, or a page of it. */
@Component({
  selector: 'app-documents-entreprise',
  imports: [ContenuComponent, SubnavComponent],
  template: `
    <main class="page page--lecture">
      <app-subnav [navInfo]="navInfo" />
      <app-contenu [nom]="name ?? 'menu-quilan'" [donnees]="donnees" />
    </main>
  `,
  host: { style: 'display: contents' },
})
export class DocumentsEntrepriseComponent {
  protected readonly name = inject(ActivatedRoute).snapshot.paramMap.get('name');
  private readonly nom = this.name && Object.hasOwn(ENTREPRISE, this.name) ? ENTREPRISE[this.name] : undefined;
  protected readonly navInfo = {
    text: { key: this.nom?.titre ?? 'ui.page.quilan.titre_menu' },
    backLink: this.name ? '/documents-entreprise' : '/dashboard',
  };
  protected readonly donnees = inject(DonneesService).communes;

  constructor() {
    if (this.nom) inject(APP_PROVIDER).setTc_vars({ name: this.nom.tag, chapter1: 'documents_quilan', level2: 5 });
  }
}
