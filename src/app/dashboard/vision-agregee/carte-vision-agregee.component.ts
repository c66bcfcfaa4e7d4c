import { Component, inject, input } from '@angular/core';
import { IndividuState } from '@app/core/individu';
import { HandOffService } from '@app/core/security';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { CloneurPermDirective } from '@app/shared/page/cloneur-perm.directive';
import { PriceDirective } from '@app/shared/texte/price.directive';
import { TradComponent } from '@app/shared/texte';
import { Store } from '@ngxs/store';

/** An account that the saver holds on a sister site: its amount, or the way to link it. */
@Component({
  selector: 'app-cartes-visionagregee',
  imports: [CloneurPermDirective, PriceDirective, TradComponent],
  template: `
    <section class="carte dispositif famille--er">
      <span>
        <strong><trad key="dashboard#dashboard.vision_agreg_carte_title" /></strong><br />
        <span class="doux petit">{{ individu()?.nomEntreprise }}</span>
      </span>
      @if (individu()?.loginVisionAgregee; as username) {
        @if (isEnAttente()) {
          <div class="attente" style="height: 32px; width: 160px" aria-busy="true"></div>
        } @else if (montant() === undefined) {
          <span class="montant" role="status"><trad key="dashboard#dashboard.vision_agreg_indisponible" /></span>
        } @else {
          <span class="grand" id="montantVisionAgregee" appPrice [price]="montant()"></span>
        }
        <button type="button" class="bouton bouton--lien" (click)="doSsoPel(username)">
          <trad key="dashboard#dashboard.carte.btn_detail" /><span class="sr"
            >&nbsp;: <trad key="dashboard#dashboard.vision_agreg_carte_title"
          /></span>
        </button>
      } @else {
        <p class="petit"><trad key="dashboard#dashboard.vision_agreg_carte_description" /></p>
        <button
          type="button"
          class="bouton bouton--clair"
          [appCloneurPerm]="['individuOperation.valider']"
          (click)="showModalLogin()"
        >
          <trad key="dashboard#dashboard.vision_agreg_carte_saisir" />
        </button>
      }
    </section>
  `,
  styles: `
    section {
      align-content: start;
      justify-items: start;
    }
    .grand {
      font-size: 1.375rem;
    }
  `,
})
export class CarteVisionAgregeeComponent {
  private readonly store = inject(Store);
  private readonly handOff = inject(HandOffService);
  private readonly dialogs = inject(Dialogs);
  protected readonly individu = this.store.selectSignal(IndividuState.individu);
  /** Absent where it is not known. */
  readonly montant = input<number>();
  readonly isEnAttente = input(false);

  protected async showModalLogin() {
    await this.dialogs.open(
      import('./connexion-vision-agregee.component').then((m) => m.ConnexionVisionAgregeeComponent),
    );
  }

  protected doSsoPel(username: string) {
    this.handOff.openLinkedAccount(username);
  }
}
