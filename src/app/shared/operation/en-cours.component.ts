import { afterNextRender, Component, computed, inject, Injector, input, output, signal } from '@angular/core';
import { RouterLink } from '@angular/router';
import { donnerFocus } from '@app/core/app/focus';
import { type Demande } from '@app/core/demandes';
import { attendChoix, type GenreOrdre, getDossier, getNombreVisible, type Suivi } from '@app/core/operation';
import { LexivoDirective, TradComponent } from '../texte';
import { EnCoursProvider } from './en-cours.provider';
import { LigneSuiviComponent } from './ligne-suivi.component';

/** Money on its way, and what waits for the saver, of the page's `EnCoursProvider`. Takes no room without any. */
@Component({
  selector: 'app-en-cours',
  imports: [LexivoDirective, LigneSuiviComponent, RouterLink, TradComponent],
  template: `@if (suivis().length || reguliers().length || enCours()?.isIncomplet) {
    <ng-container *lexivo="'suivi,quor-core:operations'">
      <section class="carte">
        @if (lettres().length) {
          <h2><trad key="suivi#a_choisir" /></h2>
          <ul class="lignes">
            @for (suivi of lettres(); track suivi.id) {
              <li><app-ligne-suivi [suivi]="suivi" /></li>
            }
          </ul>
        }
        @if (autres().length || reguliers().length || enCours()?.isIncomplet) {
          <h2><trad [key]="titre() || 'suivi#titre'" /></h2>
        }
        @if (visibles().length || reguliers().length) {
          <ul class="lignes" #liste>
            @for (suivi of visibles(); track suivi.id) {
              <li><app-ligne-suivi [suivi]="suivi" /></li>
            }
            @for (type of reguliers(); track type) {
              <li>
                <a class="bouton bouton--lien" routerLink="/profil/operations" [queryParams]="{ type }">
                  <trad [key]="'suivi#' + type + 's_reguliers'" />
                </a>
              </li>
            }
          </ul>
          @if (caches(); as count) {
            <button type="button" class="bouton bouton--lien" (click)="montrerTout(liste)">
              <trad key="suivi#autres" [interpolation]="{ count }" />
            </button>
          }
        }
        @if (enCours()?.isIncomplet) {
          <p class="doux petit"><trad key="suivi#incomplet" /></p>
          <button type="button" class="bouton bouton--lien" (click)="provider.reload(); reessayer.emit()">
            <trad key="ui.button.reessayer" />
          </button>
        }</section
    ></ng-container>
  }`,
  styles: `
    .lignes li {
      padding: 0;
    }
    .lignes .bouton {
      padding-block: var(--e2);
    }
    ul + h2 {
      margin-top: var(--e4);
    }
  `,
  host: { style: 'display: contents' },
})
export class EnCoursComponent {
  private readonly injector = inject(Injector);
  protected readonly provider = inject(EnCoursProvider);
  protected readonly enCours = this.provider.enCours;
  protected readonly isOuvert = signal(false);
  /** Only such orders; without any, all. */
  readonly genres = input<readonly GenreOrdre[]>([]);
  /** Only those whose papers this request takes, and those that still wait for theirs. */
  readonly demande = input<Demande>();
  /** In place of the usual one, above what does not wait for an answer. */
  readonly titre = input('');
  /** The page asks again for what it tells of them elsewhere. */
  readonly reessayer = output();

  /** The page tells of regular ones itself. */
  readonly isSansReguliers = input(false);
  protected readonly reguliers = computed(() => {
    const reguliers = this.isSansReguliers() ? [] : (this.enCours()?.reguliers ?? []);
    return this.genres().length ? reguliers.filter((type) => this.genres().includes(type)) : reguliers;
  });

  protected readonly suivis = computed(() => {
    const demande = this.demande();
    const isPour = ({ etat, detail }: Suivi) =>
      !demande ||
      etat === 'papiers' ||
      (!!detail && 'operation' in detail && !!getDossier(detail.operation, [demande]));
    const suivis = (this.enCours()?.suivis ?? []).filter(isPour);
    const genres: readonly (GenreOrdre | undefined)[] = this.genres();
    return genres.length ? suivis.filter(({ ordre }) => genres.includes(ordre)) : suivis;
  });
  /** Letters that wait for an answer. */
  protected readonly lettres = computed(() => this.suivis().filter(attendChoix));
  protected readonly autres = computed(() => this.suivis().filter((suivi) => !attendChoix(suivi)));
  protected readonly visibles = computed(() =>
    this.isOuvert() ? this.autres() : this.autres().slice(0, getNombreVisible(this.autres())),
  );
  protected readonly caches = computed(() => this.autres().length - this.visibles().length);

  /** The keyboard goes on with the first of those that come. */
  protected montrerTout(liste: HTMLElement) {
    const premier = this.visibles().length;
    this.isOuvert.set(true);
    const atteindre = () => donnerFocus(liste.children[premier].querySelector<HTMLElement>('a, button'));
    afterNextRender(atteindre, { injector: this.injector });
  }
}
