import { Component, computed, effect, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { SubnavComponent } from '@app/shared/page/subnav.component';
import { ContenuComponent } from '@app/shared/texte/contenu.component';
import { map } from 'rxjs';
import { DonneesService } from './donnees.service';
import { ENTREPRISE, getNom } from './noms';
import { AppProvider } from '@app/core/app/app.provider';

/** The pages that a client company has written for its savers: their menu, or one of them. */
@Component({
  selector: 'app-documents-entreprise',
  imports: [ContenuComponent, SubnavComponent],
  template: `
    <main class="page">
      <app-subnav [navInfo]="navInfo()" />
      <app-contenu [class.entrees]="!name()" [nom]="name() ?? 'menu-quilan'" [donnees]="donnees" />
    </main>
  `,
  host: { style: 'display: contents' },
})
export class DocumentsEntrepriseComponent {
  private readonly app = inject(AppProvider);

  protected readonly name = toSignal(inject(ActivatedRoute).paramMap.pipe(map((params) => params.get('name'))), {
    requireSync: true,
  });
  private readonly nom = computed(() => getNom(ENTREPRISE, this.name()));
  protected readonly navInfo = computed(() => ({ text: { key: this.nom()?.titre ?? 'ui.page.quilan.titre_menu' } }));
  protected readonly donnees = inject(DonneesService).communes;

  constructor() {
    effect(() => this.app.titre.set(this.navInfo().text.key));
    effect(() => {
      const tag = this.nom()?.tag;
      if (tag) this.app.setTc_vars({ name: tag, chapter1: 'documents_quilan', level2: 5 });
    });
  }
}
