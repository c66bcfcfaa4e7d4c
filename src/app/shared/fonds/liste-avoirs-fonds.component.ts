import { Component, computed, inject } from '@angular/core';
import { VersRetraiteComponent } from './vers-retraite.component';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import {
  type AvoirEcheance,
  type Disponibilite,
  DispositifsState,
  getDispoFerme,
  getRetraite,
} from '@app/core/dispositifs';
import { isPrete } from '@app/core/fonds/fonds.model';
import { isRetraitBloque } from '@app/core/operation/ordres-ouverts';
import { Store } from '@ngxs/store';
import { type Interpolation } from '@vek/texts';
import { PriceDirective } from '../texte/price.directive';
import { TradComponent } from '../texte';
import { FormatPipe } from '../texte/format.pipe';

export interface ListeAvoirs {
  title: { key: string; interpolation?: Interpolation };
  total: number;
  supports: AvoirEcheance[];
  /** What it waits for. */
  quand?: Disponibilite['quand'];
  /** What of it is on its way out. */
  demande?: number;
}

/** The funds that make up an amount. */
@Component({
  selector: 'app-liste-avoirs-fonds',
  imports: [FormatPipe, MatDialogModule, PriceDirective, TradComponent, VersRetraiteComponent],
  template: `
    <h2 mat-dialog-title><trad [key]="data.title.key" [interpolation]="data.title.interpolation" /></h2>
    <mat-dialog-content>
      <p class="montant--total" appPrice [price]="data.total"></p>
      @if (data.demande) {
        <p class="doux petit">
          <trad
            key="ui.component.liste_avoirs.deja_demande"
            [interpolation]="{ montant: data.demande | format: 'amount' }"
          />
        </p>
      }
      @if (ferme) {
        <p class="doux petit">
          <trad key="ui.component.liste_avoirs.ferme" [interpolation]="{ montant: ferme | format: 'amount' }" />
        </p>
      }
      @if (delai(); as delai) {
        <p class="doux petit"><trad [key]="delai" /></p>
      }
      @if (isContrat) {
        <p class="doux petit">
          <trad [key]="'ui.component.vers_retraite.contrat' + (data.quand === 'capital' ? '_capital' : '')" />
        </p>
      }
      <ul class="lignes">
        @for (fonds of data.supports; track fonds.idFonds) {
          <li>
            <span>
              {{ fonds.libelleFonds }}
              @if (fonds.nbParts) {
                <br /><span class="doux petit">
                  {{ fonds.nbParts | format: 'nb_parts' }} <trad key="ui.component.liste_avoirs.parts" />
                </span>
              }
            </span>
            <span class="montant">{{ fonds.mtBrut | format: 'amount' }}&nbsp;€</span>
          </li>
        }
      </ul>
      @if (data.quand === 'retraite' || isContrat) {
        <app-vers-retraite [plans]="plans()" />
      }
    </mat-dialog-content>
    <mat-dialog-actions>
      <button type="button" class="bouton bouton--fort" mat-dialog-close><trad key="ui.button.close" /></button>
    </mat-dialog-actions>
  `,
})
export class ListeAvoirsFondsComponent {
  protected readonly data = inject<ListeAvoirs>(MAT_DIALOG_DATA);
  protected readonly isContrat = this.data.quand === 'capital' || this.data.quand === 'rente';
  protected readonly ferme = getDispoFerme({ quand: this.data.quand ?? 'inconnu', fonds: this.data.supports });
  private readonly store = inject(Store);
  private readonly tous = this.store.selectSignal(DispositifsState.allDispositifs);
  private readonly isRetraitBloque = this.store.selectSignal(isRetraitBloque);
  /** How long a withdrawal takes, or why there can be none. What was lent to an employer may come weeks later. */
  protected readonly delai = computed(() => {
    if (this.data.quand !== 'maintenant') return '';
    if (this.isRetraitBloque()) return 'ui.component.liste_avoirs.opposition';
    return this.data.supports.every(isPrete) ? '' : 'ui.component.liste_avoirs.delai';
  });
  protected readonly plans = computed(() =>
    (this.tous() ?? []).filter((plan) => getRetraite(plan) === this.data.quand),
  );
}
