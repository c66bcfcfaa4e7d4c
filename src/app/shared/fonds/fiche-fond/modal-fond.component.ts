import { Component, inject } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { TradComponent } from '../../texte';
import { FicheFondComponent } from './fiche-fond.component';
import { type FicheDemandee } from './fiches-fonds.service';

/** The sheet of a fund, in front of a flow. */
@Component({
  selector: 'app-modal-fond',
  imports: [FicheFondComponent, MatDialogModule, TradComponent],
  template: `
    <h2 mat-dialog-title>{{ fiche.fond.libelleFonds }}</h2>
    <mat-dialog-content>
      <div class="formulaire">
        @if (fiche.nomPlan; as plan) {
          <p class="doux">{{ plan }}</p>
        }
        <app-fiche-fond [fond]="fiche.fond" [isAbonde]="fiche.isAbonde" [plans]="fiche.plans" [displayPmv]="true" />
      </div>
    </mat-dialog-content>
    <mat-dialog-actions>
      <button type="button" class="bouton bouton--fort" mat-dialog-close><trad key="ui.button.close" /></button>
    </mat-dialog-actions>
  `,
})
export class ModalFondComponent {
  protected readonly fiche = inject<FicheDemandee>(MAT_DIALOG_DATA);
}
