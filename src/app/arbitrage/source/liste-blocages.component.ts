import { Component, inject } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { type FondsArbitrable } from '../arbitrage.model';
import { getQuand } from '@app/core/dispositifs';
import { getReste } from '@app/core/utils/money';
import { TITRES_DISPONIBILITES } from '@app/shared/fonds/disponibilites.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';

type Blocage = FondsArbitrable['blocages'][number];

/** Why some parts of a fund can't be moved. */
@Component({
  selector: 'app-liste-blocages-arbitrage',
  imports: [FormatPipe, MatDialogModule, TradComponent],
  template: `
    <h2 mat-dialog-title>{{ fond.libelleFonds }}</h2>
    <mat-dialog-content>
      <p>
        <trad
          key="arbitrage#ui.page.arbitrage.blocages.note"
          [interpolation]="{ partsDiff: partsDiff | format: 'nb_parts' }"
        />
      </p>
      <ul class="lignes">
        @for (blocage of fond.blocages; track $index) {
          <li>
            <span>
              <trad [key]="getEcheance(blocage)" [interpolation]="{ date: blocage.dateEcheance | format: 'date' }" />
              <br />
              <span class="doux petit">
                <trad
                  [key]="'arbitrage#ui.page.arbitrage.blocages.' + (blocage.dtFinContrainte ? 'jusque' : 'sans_date')"
                  [interpolation]="{ date: blocage.dtFinContrainte | format: 'date' }"
                />
              </span>
            </span>
            <span class="montant">
              {{ blocage.nbParts | format: 'nb_parts' }} <trad key="ui.component.liste_avoirs.parts" />
            </span>
          </li>
        }
        @for (operation of fond.operationsEnCours; track operation.idOperation) {
          <li>
            <trad
              key="arbitrage#ui.page.arbitrage.blocages.operation"
              [interpolation]="{ reference: operation.idOperation, montant: operation.montant | format: 'amount' }"
            />
            <span class="montant">
              {{ operation.nbParts | format: 'nb_parts' }} <trad key="ui.component.liste_avoirs.parts" />
            </span>
          </li>
        }
      </ul>
    </mat-dialog-content>
    <mat-dialog-actions>
      <button type="button" class="bouton bouton--fort" mat-dialog-close><trad key="ui.button.close" /></button>
    </mat-dialog-actions>
  `,
})
export class ListeBlocagesComponent {
  protected readonly fond = inject<FondsArbitrable>(MAT_DIALOG_DATA);
  protected getEcheance = ({ dateEcheance }: Blocage) => TITRES_DISPONIBILITES[getQuand(dateEcheance)];
  protected readonly partsDiff = getReste(this.fond.nbPartsTotal, [this.fond.nbPartsArbitrable], 6);
}
