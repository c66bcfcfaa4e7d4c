import { Component, inject, signal } from '@angular/core';
import { rxResource, toSignal } from '@angular/core/rxjs-interop';
import { RouterLink } from '@angular/router';
import { AttenteComponent } from '@app/shared/page/attente.component';
import { CloneurPermDirective } from '@app/shared/page/cloneur-perm.directive';
import { PriceDirective } from '@app/shared/texte/price.directive';
import { TradComponent } from '@app/shared/texte';
import { IndividuWesaveService } from './individu-wesave.service';
import { WesaveService } from './wesave.service';

/** The saver's other accounts, as the account-aggregation partner sees them. */
@Component({
  selector: 'kiv-wesave',
  imports: [AttenteComponent, CloneurPermDirective, PriceDirective, RouterLink, TradComponent],
  template: `
    <section class="carte formulaire">
      <h2><trad key="dashboard#dashboard.wesave.title" /></h2>
      @if (!consentement.hasValue()) {
        <app-attente erreur="dashboard#dashboard.wesave.erreur" [de]="consentement" [hauteur]="80" />
      } @else if (consentement.value().statut) {
        @switch (total()) {
          @case (undefined) {
            <div class="attente" style="height: 32px" aria-busy="true"></div>
          }
          @case (-1) {
            <p class="montant">--</p>
          }
          @default {
            <p class="montant" appPrice [price]="total()"></p>
            <p class="doux petit"><trad key="dashboard#dashboard.wesave.disclaimer" /></p>
          }
        }
        <button
          type="button"
          class="bouton bouton--clair"
          [appCloneurPerm]="['individuOperation.valider']"
          [disabled]="pending()"
          (click)="open()"
        >
          <trad key="dashboard#dashboard.wesave.ouvrir" />
        </button>
      } @else {
        <p><trad key="dashboard#dashboard.wesave.not_connected" /></p>
        <a class="bouton bouton--clair" routerLink="/dashboard/wesave">
          <trad key="dashboard#dashboard.wesave.decouvrir" />
        </a>
      }
    </section>
  `,
})
export class WesaveComponent {
  private readonly partner = inject(WesaveService);
  private readonly wesave = inject(IndividuWesaveService);
  protected readonly total = toSignal(this.wesave.getEncour());
  protected readonly consentement = rxResource({ stream: () => this.wesave.getConsentementWesave() });
  protected readonly pending = signal(false);

  protected async open() {
    this.pending.set(true);
    await this.partner.gotoWesave();
    this.pending.set(false);
  }
}
