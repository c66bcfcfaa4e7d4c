import { Component, computed, inject, model } from '@angular/core';
import { TemplateService } from '@app/core/template';
import { TradComponent } from '@app/shared/texte';

const PAGE = 'simulateur#ui.page.simulateur_retraite.subscribe_page.';

/** The terms of sale of what the saver pays to the partner: `<app-conditions-vente #conditions [(accepte)]="cgv" />`. */
@Component({
  selector: 'app-conditions-vente',
  imports: [TradComponent],
  template: `
    <a target="_blank" rel="noreferrer" [href]="adresse"><trad [key]="page + 'lire_cgv'" /></a>
    <label class="case">
      <input
        type="checkbox"
        required
        aria-invalid="false"
        [checked]="accepte()"
        (change)="accepte.set($any($event.target).checked)"
      />
      <trad [key]="page + 'cgv'" />
    </label>
  `,
  host: { class: 'carte formulaire' },
})
export class ConditionsVenteComponent {
  protected readonly page = PAGE;
  protected readonly adresse = inject(TemplateService).getAddress('cgv_simulateur_pdf');
  readonly accepte = model(false);
  readonly raison = computed(() => (this.accepte() ? '' : `${PAGE}raison_cgv`));
}
