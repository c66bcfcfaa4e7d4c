import { afterNextRender, Component, computed, effect, inject, Injector, linkedSignal } from '@angular/core';
import { rxResource, toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, RouterLink } from '@angular/router';
import { EgainService, type KbTopic, type Teneur } from '@app/core/aide/egain.service';
import { AttenteComponent } from '@app/shared/page/attente.component';
import { CadrePagesComponent } from '@app/shared/page/cadre-pages.component';
import { IconeComponent } from '@app/shared/page/icone.component';
import { TradComponent } from '@app/shared/texte';
import { ArticlesComponent } from './articles/articles.component';
import { AppProvider } from '@app/core/app/app.provider';
import { donnerFocus } from '@app/core/app/focus';

const PAR_PAGE = 10;
const THEMES = '/customerService/themes';

/** The knowledge base by themes, level by level, down to the articles. The address names the themes that are open. */
@Component({
  selector: 'app-themes',
  imports: [ArticlesComponent, AttenteComponent, IconeComponent, RouterLink, TradComponent],
  template: `
    @let attendu = themes.hasValue() ? articles : themes;
    @if (attendu.isLoading() || attendu.error()) {
      <app-attente [de]="attendu" erreur="customer-service#component.customer-service.services_error" />
    } @else if (articles.hasValue() && articles.value().length) {
      <app-articles [articles]="articles.value()" />
    } @else if (niveau().length) {
      <ul class="entrees" #liste>
        @for (theme of niveau().slice(0, nombre()); track theme.topic.id) {
          <li>
            <button type="button" (click)="ouvrir(theme)">
              <span>{{ theme.topic.name }}</span><app-icone nom="arrow_simple_next.svg" />
            </button>
          </li>
        }
      </ul>
      @if (niveau().length > nombre()) {
        <div class="centre">
          <button type="button" class="bouton bouton--clair" (click)="montrerPlus(liste)">
            <trad key="customer-service#component.customer-service.topics.next" /><app-icone
              nom="arrow_simple_down.svg"
            />
          </button>
        </div>
      }
    } @else {
      <p><trad key="customer-service#component.customer-service.topics.empty" /></p>
      <div>
        <a class="bouton bouton--clair" routerLink="/customerService"
          ><trad key="customer-service#component.customer-service.title"
        /></a>
      </div>
    }
  `,
  host: { class: 'carte formulaire' },
})
export class ThemesComponent {
  private readonly app = inject(AppProvider);
  private readonly egain = inject(EgainService);
  private readonly injector = inject(Injector);
  private readonly route = inject(ActivatedRoute);
  private readonly query = toSignal(this.route.queryParamMap, { requireSync: true });
  private readonly teneur: Teneur = this.query().get('filterTcc') === 'bqa' ? 'bqa' : 'vek';
  /** The one that was asked for, where the language has any. */
  private readonly portail =
    this.egain.getPortail(this.teneur) && (this.query().get('portalId') || this.egain.getPortail(this.teneur));

  protected readonly themes = rxResource({
    params: () => this.portail,
    stream: ({ params }) => this.egain.getTopics(params),
  });
  private readonly racine = computed(() => (this.themes.hasValue() ? this.themes.value() : []));
  /** The opened themes, from the top down. */
  private readonly chemin = computed(() => {
    const chemin: KbTopic[] = [];
    let niveau = this.racine();
    for (const id of this.query().getAll('theme')) {
      const theme = niveau.find(({ topic }) => String(topic.id) === id);
      if (!theme) break;
      chemin.push(theme);
      niveau = theme.topicTree ?? [];
    }
    return chemin;
  });
  private readonly theme = computed(() => this.chemin().at(-1));
  protected readonly niveau = computed(() => {
    const theme = this.theme();
    return theme ? (theme.topicTree ?? []) : this.racine();
  });
  protected readonly nombre = linkedSignal({ source: this.niveau, computation: () => PAR_PAGE });

  /** A theme without others in it holds articles. */
  protected readonly articles = rxResource({
    params: () => (this.niveau().length ? undefined : this.theme()?.topic),
    stream: ({ params }) => this.egain.getArticlesOfTopic(params.id, this.portail!),
  });

  constructor() {
    // The head of the page names the theme.
    const cadre = inject(CadrePagesComponent);
    const { data } = this.route.snapshot;
    effect(() => cadre.page.set({ ...data, titre: this.theme()?.topic.name ?? data['titre'] }));
  }

  protected ouvrir(theme: KbTopic) {
    // The second of two quick clicks finds the theme open.
    if (this.niveau().includes(theme)) this.app.navigate([THEMES], this.getParams([...this.chemin(), theme]));
  }

  /** The keyboard goes on with the first of those that come. */
  protected montrerPlus(liste: HTMLElement) {
    const premier = this.nombre();
    this.nombre.set(premier + PAR_PAGE);
    afterNextRender(() => donnerFocus(liste.querySelectorAll('button')[premier]), { injector: this.injector });
  }

  private getParams(chemin: KbTopic[]) {
    return { ...this.route.snapshot.queryParams, theme: chemin.map(({ topic }) => topic.id) };
  }
}
