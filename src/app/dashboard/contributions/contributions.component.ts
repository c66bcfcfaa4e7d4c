import { Component, computed, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { PriceDirective } from '@app/shared/texte/price.directive';
import { IconeComponent } from '@app/shared/page/icone.component';
import { TradComponent } from '@app/shared/texte';
import { type DashboardMontants } from '../montants';

/** Payments of the employer, in tiles. */
@Component({
  selector: 'app-cartes-contributions',
  imports: [IconeComponent, PriceDirective, RouterLink, TradComponent],
  template: `
    @for (tuile of tuiles(); track tuile.text) {
      <section class="carte">
        <app-icone [nom]="tuile.icone" />
        <p class="grand" appPrice [price]="tuile.montant"></p>
        <p class="doux petit"><trad [key]="'dashboard#dashboard.subtitle.' + tuile.text" /></p>
        @if (tuile.lien) {
          <a class="bouton bouton--lien" routerLink="/versement/abondement">
            <trad [key]="'dashboard#dashboard.but.abondement.' + tuile.lien" />
          </a>
        }
      </section>
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(auto-fit, minmax(min(100%, 10rem), 1fr));
      gap: var(--e3);
    }
    app-icone {
      color: var(--encre-douce);
    }
    .grand {
      font-size: 1.25rem;
    }
  `,
})
export class ContributionsComponent {
  readonly montants = input.required<DashboardMontants>();
  /** The way to the top-up stands elsewhere. */
  readonly sansLien = input(false);

  protected readonly tuiles = computed(() => {
    const m = this.montants();
    return [
      {
        icone: 'gift_grey.svg',
        montant: m.abdPercu,
        text: 'abondement.percu',
        shown: m.displayAbondement,
        lien: this.sansLien() ? '' : m.texte,
      },
      { icone: 'piggybank_grey.svg', montant: m.montantEpargne, text: 'montant.epargne', shown: m.montantEpargne > 0 },
      { icone: 'primes_percues.svg', montant: m.montantPercu, text: 'montant.percu', shown: m.montantPercu > 0 },
      { icone: 'picto-money.svg', montant: m.cotisationVerse, text: 'cotisations', shown: m.displayCotisationVersee },
    ].filter(({ shown }) => shown);
  });
}
