import { afterRenderEffect, Component, type ElementRef, inject, input, linkedSignal, viewChild } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { type SafeHtml } from '@angular/platform-browser';
import { TemplateService } from '@app/core/template';
import { Store } from '@ngxs/store';
import { LexivoState } from '@vek/texts';
import { AttenteComponent } from '../page/attente.component';
import { EventSSODirective } from './event-sso.directive';

/** A page that the account keeper writes, filled in for the saver. */
@Component({
  selector: 'app-contenu',
  imports: [AttenteComponent, EventSSODirective],
  template: `
    @if (texte().html; as html) {
      <div #page appEventSSO [innerHTML]="html"></div>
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
  /** Filled in anew, a text stays until the new one is there. */
  protected readonly texte = linkedSignal<{ nom: string; html?: SafeHtml }, { nom: string; html?: SafeHtml }>({
    source: () => ({ nom: this.nom(), html: this.html.hasValue() ? this.html.value() : undefined }),
    computation: (nouveau, ancien) => (!nouveau.html && ancien?.value.nom === nouveau.nom ? ancien.value : nouveau),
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
