import { Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { IndividuState } from '@app/core/individu';
import { LexivoComponent, TradComponent } from '@app/shared/texte';
import { Store } from '@ngxs/store';

/** Where a saver stands whose first use is not finished. */
@Component({
  selector: 'app-accueil',
  imports: [LexivoComponent, RouterLink, TradComponent],
  template: `<lexivo ns="accueil"
    ><ng-template>
      <main class="page page--etroite">
        <h1><trad key="accueil#ui.page.accueil.titre" [interpolation]="{ prenom }" /></h1>
        <p><trad key="accueil#ui.page.accueil.texte" /></p>
        <a class="bouton bouton--clair" routerLink="/logout"><trad key="ui.page.indisponible.logout" /></a>
      </main> </ng-template
  ></lexivo>`,
})
export class AccueilComponent {
  protected readonly prenom = inject(Store).selectSnapshot(IndividuState.individu)?.prenom;
}
