import { afterNextRender, Component, computed, inject, Injector, input, signal } from '@angular/core';
import { RouterLink } from '@angular/router';
import { attendChoix, type GenreOrdre, getNombreVisible } from '@app/core/operation';
import { LexivoComponent, TradComponent } from '../texte';
import { EnCoursProvider } from './en-cours.provider';
import { LigneSuiviComponent } from './ligne-suivi.component';

/** Money on its way, and what waits for the saver, of the page's `EnCoursProvider`. Takes no room without any. */
@Component({
  selector: 'app-en-cours',
  imports: [LexivoComponent, LigneSuiviComponent, RouterLink, TradComponent],
  template: `@if (suivis().length || isRegulier() || enCours()?.isIncomplet) {
    <lexivo ns="suivi,quor-core:operations"
      ><ng-template>
        <section class="carte">
          @if (lettres().length) {
            <h2><trad key="suivi#a_choisir" /></h2>
            <ul class="lignes">
              @for (suivi of lettres(); track suivi.id) {
                <li><app-ligne-suivi [suivi]="suivi" /></li>
              }
            </ul>
          }
          @if (autres().length || isRegulier() || enCours()?.isIncomplet) {
            <h2><trad key="suivi#titre" /></h2>
          }
          @if (visibles().length || isRegulier()) {
            <ul class="lignes" #liste>
              @for (suivi of visibles(); track suivi.id) {
                <li><app-ligne-suivi [suivi]="suivi" /></li>
              }
              @if (isRegulier()) {
                <li>
                  <a class="bouton bouton--lien" routerLink="/profil/operations" [queryParams]="{ type: 'retrait' }">
                    <trad key="suivi#retraits_reguliers" />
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
            <button type="button" class="bouton bouton--lien" (click)="provider.reload()">
              <trad key="ui.button.reessayer" />
            </button>
          }</section></ng-template
    ></lexivo>
  }`,
  styles: `
    .lignes li {
      padding: 0;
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

  /** The page tells of regular withdrawals itself. */
  readonly isSansReguliers = input(false);
  protected readonly isRegulier = computed(
    () =>
      !this.isSansReguliers() &&
      !!this.enCours()?.hasRetraitsReguliers &&
      (!this.genres().length || this.genres().includes('retrait')),
  );

  protected readonly suivis = computed(() => {
    const suivis = this.enCours()?.suivis ?? [];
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
    const atteindre = () => liste.children[premier].querySelector<HTMLElement>('a, button')?.focus();
    afterNextRender(atteindre, { injector: this.injector });
  }
}
