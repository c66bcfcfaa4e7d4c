import { Component, computed, DestroyRef, effect, inject } from '@angular/core';
import { rxResource, toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, RouterLink, RouterOutlet } from '@angular/router';
import { LexivoDirective, TradComponent } from '@app/shared/texte';
import { TagProvider } from '@app/core/atinternet';
import { ArgentEnRouteProvider } from '@app/shared/operation/argent-en-route.provider';
import { EnCoursProvider } from '@app/shared/operation/en-cours.provider';
import { DispositifsProvider } from './dispositif.provider';

/** The frame of the screens of a plan, in the colour of its family. They open once the plan is there. */
@Component({
  selector: 'app-dispositifs',
  imports: [LexivoDirective, RouterLink, RouterOutlet, TradComponent],
  template: `<ng-container *lexivo="'dispositif'">
    <main [class]="'page famille--' + provider.famille()">
      @if (provider.carte()) {
        <router-outlet />
      } @else if (manque() === 'inconnu') {
        <h1><trad key="dispositif#ui.page.dispositif.inconnu" /></h1>
        <a class="bouton bouton--clair" routerLink="/dashboard"><trad key="ui.button.back_dashboard" /></a>
      } @else if (manque() === 'echec') {
        <h1><trad key="dispositif#ui.page.dispositif.titre_echec" /></h1>
        <p class="message message--erreur" role="alert"><trad key="dispositif#ui.page.dispositif.erreur" /></p>
        <button type="button" class="bouton bouton--clair" (click)="reessayer()">
          <trad key="ui.button.reessayer" />
        </button>
        <a class="bouton bouton--lien" routerLink="/dashboard"><trad key="ui.button.back_dashboard" /></a>
      } @else {
        <div class="attente" style="height: 48px" aria-busy="true"></div>
        <div class="attente" style="height: 180px"></div>
        <div class="attente" style="height: 260px"></div>
      }
    </main>
  </ng-container>`,
  providers: [EnCoursProvider, ArgentEnRouteProvider],
})
export class DispositifsComponent {
  private readonly visites = inject(TagProvider);
  protected readonly provider = inject(DispositifsProvider);
  private readonly params = toSignal(inject(ActivatedRoute).paramMap);
  private readonly ordres = inject(EnCoursProvider);
  private readonly argent = inject(ArgentEnRouteProvider);
  private readonly plans = rxResource({ stream: () => this.provider.load() });
  /** Why there is no plan. Without the orders, nobody knows whether money is on its way to a closed one. */
  protected readonly manque = computed(() => {
    if (this.plans.status() === 'error') return 'echec';
    const enCours = this.ordres.enCours();
    if (!this.provider.cartes() || !enCours) return undefined;
    return enCours.isEnRouteInconnu ? 'echec' : 'inconnu';
  });

  constructor() {
    effect(() => this.provider.code.set(this.params()?.get('id') ?? ''));
    effect(() => this.provider.cartes.set(this.argent.cartes()));
    effect(() => this.visites.setDispositif(`[${this.provider.carte()?.codeRegroupement ?? ''}]`));
    inject(DestroyRef).onDestroy(() => this.visites.setDispositif(''));
  }

  protected reessayer() {
    this.ordres.reload();
    this.plans.reload();
  }
}
