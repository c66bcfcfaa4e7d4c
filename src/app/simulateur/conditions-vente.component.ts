import { Component, computed, inject, model } from '@angular/core';
import { TemplateService } from '@app/core/template';
import { AccordComponent } from '@app/shared/flux/accord.component';
import { TradComponent } from '@app/shared/texte';

const PAGE = 'simulateur#ui.page.simulateur_retraite.subscribe_page.';

/** The terms of sale of what the saver pays to the partner: `<app-conditions-vente #conditions [(accepte)]="cgv" />`. */
@Component({
  selector: 'app-conditions-vente',
  imports: [AccordComponent, TradComponent],
  template: `
    <a target="_blank" rel="noreferrer" [href]="adresse"><trad [key]="page + 'lire_cgv'" /></a>
    <app-accord [texte]="page + 'cgv'" [raison]="page + 'raison_cgv'" [(donne)]="accepte" />
  `,
  host: { class: 'carte formulaire' },
})
export class ConditionsVenteComponent {
  protected readonly page = PAGE;
  protected readonly adresse = inject(TemplateService).getAddress('cgv_simulateur_pdf');
  readonly accepte = model(false);
  readonly raison = computed(() => (this.accepte() ? '' : `${PAGE}raison_cgv`));
}
