import { Component, computed, inject, input } from '@angular/core';
import { type Disponibilite } from '@app/core/dispositifs';
import { type EnRoute, getMontantEnRoute } from '@app/core/operation/parts-demandees';
import { Dialogs } from '../dialog/dialogs';
import { IconeComponent } from '../page/icone.component';
import { TradComponent } from '../texte';
import { FormatPipe } from '../texte/format.pipe';
import { AppProvider } from '@app/core/app/app.provider';
import { Store } from '@ngxs/store';
import { DejaDemandeComponent } from './deja-demande.component';
import { cleQuand } from './retraite';

export const TITRES_DISPONIBILITES = {
  maintenant: 'ui.component.liste_avoirs.epargne_disponible',
  date: 'ui.component.liste_avoirs.epargne_date_disponible',
  retraite: 'ui.component.liste_avoirs.epargne_disponible_retraite',
  capital: 'ui.component.liste_avoirs.epargne_capital',
  rente: 'ui.component.liste_avoirs.epargne_rente',
  inconnu: 'ui.component.liste_avoirs.inconnu',
};

/** When money is free, each time with its amount; a touch shows the funds that make it up. */
@Component({
  selector: 'app-disponibilites',
  imports: [DejaDemandeComponent, FormatPipe, IconeComponent, TradComponent],
  template: `<ul class="entrees">
    @for (ligne of disponibilites(); track ligne.jour ?? ligne.quand) {
      <li>
        <button type="button" (click)="openModal(ligne)">
          <span>
            @if (ligne.quand === 'date') {
              {{ ligne.jour | format: 'date' }}<span class="sr" data-dit=","></span>
            } @else {
              <trad [key]="'ui.component.liste_avoirs.' + cle()(ligne.quand)" />
            }
            <app-deja-demande [montant]="demande()(ligne)" [de]="ligne" />
          </span>
          <span class="montant">{{ ligne.total | format: 'amount' }}&nbsp;€</span>
          <app-icone nom="arrow_simple_next.svg" />
        </button>
      </li>
    }
    @if (enRoute().length) {
      <li class="placement">
        <trad key="ui.component.liste_avoirs.en_placement" />
        <span class="montant">{{ montantEnRoute() | format: 'amount' }}&nbsp;€</span>
      </li>
    }
  </ul>`,
  styles: `
    app-icone {
      width: 20px;
      height: 20px;
      color: var(--marque);
    }
    /* In line with the amounts above, which lead on. */
    .placement {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      justify-content: space-between;
      gap: var(--e1) var(--e3);
      min-height: 52px;
      padding-right: calc(20px + var(--e3));
    }
  `,
})
export class DisponibilitesComponent {
  private readonly app = inject(AppProvider);
  private readonly dialogs = inject(Dialogs);
  private readonly format = inject(FormatPipe);
  readonly disponibilites = input.required<Disponibilite[]>();
  /** What of it is on its way out. */
  readonly demande = input<(ligne: Disponibilite) => number>(() => 0);
  /** What is in no plan yet. */
  readonly enRoute = input<readonly EnRoute[]>([]);
  protected readonly cle = inject(Store).selectSignal(cleQuand);
  protected readonly montantEnRoute = computed(() => getMontantEnRoute(this.enRoute()));

  protected async openModal(ligne: Disponibilite) {
    const { quand, jour, total, fonds } = ligne;
    this.app.setTc_vars({ name: 'details_echeance', chapter1: '', level2: 1 });
    const key = this.cle()(quand) === 'bloque' ? 'ui.component.liste_avoirs.bloque' : TITRES_DISPONIBILITES[quand];
    const title = { key, interpolation: { date: this.format.transform(jour, 'date') } };
    this.dialogs.open(
      import('./liste-avoirs-fonds.component').then((m) => m.ListeAvoirsFondsComponent),
      {
        data: { title, total, supports: fonds, quand, demande: this.demande()(ligne) },
        // It begins at its amount, not at the ways that stand below its funds.
        autoFocus: 'first-heading',
      },
    );
  }
}
