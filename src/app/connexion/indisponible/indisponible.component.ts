import { Component, inject } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import { NavigationService } from '@app/core/app/navigation.service';
import { TradComponent } from '@app/shared/texte';

/** In place of a page whose data could not be loaded. */
@Component({
  selector: 'app-indisponible',
  imports: [RouterLink, TradComponent],
  template: `<main class="page page--etroite">
    <h1><trad key="ui.page.indisponible.title" /></h1>
    <p role="alert"><trad [key]="'ui.page.indisponible.' + (isRetourCarte ? 'retour_carte' : 'text')" /></p>
    <button type="button" class="bouton bouton--fort" (click)="retry()"><trad key="ui.button.reessayer" /></button>
    <a class="bouton bouton--lien" routerLink="/logout"><trad key="ui.button.logout" /></a>
  </main>`,
})
export class IndisponibleComponent {
  private readonly router = inject(Router);
  private readonly url = inject(NavigationService).state['url'] ?? '/dashboard';
  /** The bank has just led here: who has paid must not do so again. */
  protected readonly isRetourCarte = /^\/versement\/retour-carte|[?&]status=/.test(this.url);

  protected retry() {
    this.router.navigateByUrl(this.url);
  }
}
