import { Component, computed, inject, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { EgainService, type KbTopic, type Teneur } from '@app/core/egain/egain.service';
import { AttenteComponent } from '@app/shared/page/attente.component';
import { IconeComponent } from '@app/shared/page/icone.component';
import { TradComponent } from '@app/shared/texte';
import { ArticlesComponent } from './articles/articles.component';

const PAR_PAGE = 10;

/** The knowledge base by themes, level by level, down to the articles. */
@Component({
  selector: 'app-themes',
  imports: [ArticlesComponent, AttenteComponent, IconeComponent, TradComponent],
  template: `
    @if (chemin().at(-1); as theme) {
      <div>
        <button type="button" class="bouton bouton--lien" (click)="remonter()">
          <app-icone nom="arrow_simple_prev.svg" /><trad
            key="customer-service#component.customer-service.topics.back"
          />
        </button>
      </div>
      <h2>{{ theme.topic.name }}</h2>
    }
    @if (feuille()) {
      @if (articles.hasValue() && !articles.isLoading()) {
        <app-articles [articles]="articles.value()" [teneur]="teneur" />
        @if (!articles.value().length) {
          <p><trad key="customer-service#component.customer-service.topics.none" /></p>
        }
      } @else {
        <app-attente [de]="articles" erreur="customer-service#component.customer-service.services_error" />
      }
    } @else if (themes.hasValue()) {
      <ul class="entrees">
        @for (theme of niveau().slice(0, nombre()); track theme.topic.id) {
          <li>
            <button type="button" (click)="descendre(theme)">
              {{ theme.topic.name }}<app-icone nom="arrow_simple_next.svg" />
            </button>
          </li>
        }
      </ul>
      @if (niveau().length > nombre()) {
        <div class="centre">
          <button type="button" class="bouton bouton--clair" (click)="nombre.set(nombre() + 10)">
            <trad key="customer-service#component.customer-service.topics.next" /><app-icone
              nom="arrow_simple_down.svg"
            />
          </button>
        </div>
      }
    } @else {
      <app-attente [de]="themes" erreur="customer-service#component.customer-service.services_error" />
    }
  `,
  host: { class: 'carte formulaire' },
})
export class ThemesComponent {
  private readonly egain = inject(EgainService);
  private readonly params = inject(ActivatedRoute).snapshot.queryParamMap;
  protected readonly teneur: Teneur = this.params.get('filterTcc') === 'bqa' ? 'bqa' : 'vek';
  private readonly portail = this.params.get('portalId') ?? this.egain.getPortail(this.teneur) ?? '';

  protected readonly themes = rxResource({ stream: () => this.egain.getTopics(this.portail) });
  /** The opened themes, from the top down. */
  protected readonly chemin = signal<KbTopic[]>([]);
  protected readonly nombre = signal(PAR_PAGE);
  protected readonly niveau = computed(
    () => this.chemin().at(-1)?.topicTree ?? (this.themes.hasValue() ? this.themes.value() : []),
  );
  /** A theme without others in it holds articles. */
  protected readonly feuille = computed(() => {
    const theme = this.chemin().at(-1);
    return theme && !theme.topicTree?.length ? theme.topic : undefined;
  });
  protected readonly articles = rxResource({
    params: () => this.feuille(),
    stream: ({ params }) => this.egain.getArticlesOfTopic(params.id, this.portail),
  });

  protected descendre(theme: KbTopic) {
    this.chemin.set([...this.chemin(), theme]);
    this.nombre.set(PAR_PAGE);
  }

  protected remonter() {
    this.chemin.set(this.chemin().slice(0, -1));
    this.nombre.set(PAR_PAGE);
  }
}
