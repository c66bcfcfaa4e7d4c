import { Component, inject } from '@angular/core';
import { ActivatedRoute, RouterLink } from '@angular/router';
import { TradComponent } from '@app/shared/texte';
import { ConnexionFrameComponent } from '../frame/connexion-frame.component';

@Component({
  selector: 'app-connexion-expired-token',
  imports: [ConnexionFrameComponent, RouterLink, TradComponent],
  template: `<app-connexion-frame
    ><ng-template>
      <h1><trad [key]="'connexion#ui.page.connexion.expire.' + titre" /></h1>
      <p><trad key="connexion#ui.page.connexion.expire.texte" /></p>
      <a class="bouton bouton--fort" routerLink="/connexion/pwd-recovery">
        <trad key="connexion#ui.page.connexion.motdepasse.nouveau" />
      </a>
      <a class="bouton bouton--clair" routerLink="/connexion"
        ><trad key="connexion#connexion.go-back-connection"
      /></a> </ng-template
  ></app-connexion-frame>`,
})
export class ConnexionExpiredTokenComponent {
  /** Without its token nobody knows whether the link still works. */
  protected readonly titre = inject(ActivatedRoute).snapshot.data['isSansJeton'] ? 'rouvrir' : 'titre';
}
