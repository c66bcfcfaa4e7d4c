import { Component, inject } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { type FondsArbitrable } from '../arbitrage.model';
import { getQuand } from '@app/core/dispositifs';
import { getReste } from '@app/core/utils/money';
import { TITRES_DISPONIBILITES } from '@app/shared/fonds/disponibilites.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';

type Immobilise = FondsArbitrable['blocages'][number];

/** Why some parts of a fund can't be moved. */
@Component({
  selector: 'app-parts-immobilisees',
  imports: [FormatPipe, MatDialogModule, TradComponent],
  template: `
    <h2 mat-dialog-title>{{ fond.libelleFonds }}</h2>
    <mat-dialog-content>
      <p>
        <trad
          key="arbitrage#ui.page.arbitrage.immobilise.note"
          [interpolation]="{ partsDiff: partsDiff | format: 'nb_parts' }"
        />
      </p>
      <ul class="lignes">
        @for (parts of fond.blocages; track $index) {
          <li>
            <span>
              <trad [key]="getEcheance(parts)" [interpolation]="{ date: parts.dateEcheance | format: 'date' }" />
              <br />
              <span class="doux petit">
                <trad
                  [key]="'arbitrage#ui.page.arbitrage.immobilise.' + (parts.dtFinContrainte ? 'jusque' : 'sans_date')"
                  [interpolation]="{ date: parts.dtFinContrainte | format: 'date' }"
                />
              </span>
            </span>
            <span class="montant">
              {{ parts.nbParts | format: 'nb_parts' }} <trad key="ui.component.liste_avoirs.parts" />
            </span>
          </li>
        }
        @for (operation of fond.operationsEnCours; track operation.idOperation) {
          <li>
            <trad
              key="arbitrage#ui.page.arbitrage.immobilise.operation"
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
export class PartsImmobiliseesComponent {
  protected readonly fond = inject<FondsArbitrable>(MAT_DIALOG_DATA);
  protected getEcheance = ({ dateEcheance }: Immobilise) => TITRES_DISPONIBILITES[getQuand(dateEcheance)];
  protected readonly partsDiff = getReste(this.fond.nbPartsTotal, [this.fond.nbPartsArbitrable], 6);
}
