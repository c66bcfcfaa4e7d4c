import { afterRenderEffect, Component, type ElementRef, inject, input, viewChild } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { TemplateService } from '@app/core/template';
import { Store } from '@ngxs/store';
import { LexivoState } from '@vek/texts';
import { AttenteComponent } from '../page/attente.component';
import { EventSSODirective } from './event-sso.directive';
import { PanneauxDirective } from './panneaux.directive';

/** A page that the account keeper writes, filled in for the saver. */
@Component({
  selector: 'app-contenu',
  imports: [AttenteComponent, EventSSODirective, PanneauxDirective],
  template: `
    @if (html.hasValue()) {
      <div #page appEventSSO appPanneaux [innerHTML]="html.value()"></div>
    } @else {
      <app-attente [de]="html" erreur="ui.component.contenu.erreur" />
    }
  `,
  host: { class: 'carte formulaire' },
})
export class ContenuComponent {
  private readonly template = inject(TemplateService);
  private readonly langue = inject(Store).selectSignal(LexivoState.activeLng);

  readonly nom = input.required<string>();
  readonly donnees = input<object>({});
  /** The id, or the name, of the place that is shown first. */
  readonly ancre = input<string | null>();

  protected readonly html = rxResource({
    params: () => ({ nom: this.nom(), donnees: { ...this.donnees(), langue: this.langue() } }),
    stream: ({ params }) => this.template.loadPage(params.nom, params.donnees),
  });
  private readonly page = viewChild<ElementRef<HTMLElement>>('page');

  constructor() {
    let isPlaced = false;
    afterRenderEffect(() => {
      const [page, ancre] = [this.page()?.nativeElement, this.ancre()];
      if (!page || isPlaced) return;
      isPlaced = true;
      if (ancre) page.querySelector(`[id="${CSS.escape(ancre)}"], [name="${CSS.escape(ancre)}"]`)?.scrollIntoView();
    });
  }
}
