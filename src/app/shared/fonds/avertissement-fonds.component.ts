import { Component, inject, signal } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef } from '@angular/material/dialog';
import { type Acquittement, IndividuService } from '@app/core/individu';
import { AuthState, hasDroit } from '@app/core/security';
import { Store } from '@ngxs/store';
import { type Interpolation } from '@vek/texts';
import { finalize, forkJoin } from 'rxjs';
import { AlerteComponent } from '../messages/alerte.component';
import { TradComponent } from '../texte';
import { FormatPipe } from '../texte/format.pipe';

export interface AvertissementFonds {
  /** The names of the funds that it is about. */
  fonds: readonly string[];
  /** A text of the application, or a message of the account keeper. */
  texte: { key: string; interpolation: Interpolation } | { title: string; body: string };
  /** The records that the saver has read it, one for each fund. */
  acquittements: readonly Acquittement[];
}

export interface Avertissements {
  avertissements: readonly AvertissementFonds[];
  /** The plan has no other fund, or chooses them itself. */
  isSansChoix: boolean;
}

/**
 * All that a saver must know of a fund, or of those of a piloted plan, before money comes or goes. Closes with `true` once
 * that is recorded.
 */
@Component({
  selector: 'app-avertissement-fonds',
  imports: [AlerteComponent, FormatPipe, MatDialogModule, TradComponent],
  template: `
    <h2 mat-dialog-title>
      <trad
        [key]="'ui.component.fond_recyclage.titre_' + (fonds.length > 1 ? 'plusieurs' : 'fonds')"
        [interpolation]="{ fonds: fonds[0] }"
      />
    </h2>
    <mat-dialog-content class="a-lire">
      <div class="colonne colonne--serree">
        @for (avertissement of data.avertissements; track $index) {
          @let texte = avertissement.texte;
          @if ('key' in texte) {
            <p><trad [key]="texte.key" [interpolation]="texte.interpolation" /></p>
          } @else {
            @if (fonds.length > 1) {
              <p class="doux">{{ avertissement.fonds | format: 'noms' }}</p>
            }
            <app-alerte [alerte]="texte" />
          }
        }
        @if (failed()) {
          <p class="message message--erreur" role="alert"><trad key="ui.page.error.generic" /></p>
        }
      </div>
    </mat-dialog-content>
    <mat-dialog-actions>
      <button type="button" class="bouton bouton--clair" mat-dialog-close>
        <trad [key]="data.isSansChoix ? 'ui.button.precedent' : 'ui.component.fond_recyclage.refuser'" />
      </button>
      <button type="button" class="bouton bouton--fort" [disabled]="pending()" (click)="validate()">
        <trad key="ui.component.fond_recyclage.info_checked" />
      </button>
    </mat-dialog-actions>
  `,
})
export class AvertissementFondsComponent {
  private readonly individu = inject(IndividuService);
  private readonly session = inject(Store).selectSnapshot(AuthState.authentication);
  private readonly dialog = inject<MatDialogRef<AvertissementFondsComponent, boolean>>(MatDialogRef);
  protected readonly data = inject<Avertissements>(MAT_DIALOG_DATA);
  protected readonly fonds = [...new Set(this.data.avertissements.flatMap(({ fonds }) => fonds))];
  protected readonly pending = signal(false);
  protected readonly failed = signal(false);

  /** Only the saver's reading is recorded, or that of an advisor with the right to. */
  protected validate() {
    if (!hasDroit(this.session, 'individuOperation.valider')) return this.dialog.close(true);
    this.pending.set(true);
    this.failed.set(false);
    const acquittements = this.data.avertissements.flatMap((avertissement) => avertissement.acquittements);
    forkJoin(acquittements.map((acquittement) => this.individu.generationEvenementAcquitement(acquittement)))
      .pipe(finalize(() => this.pending.set(false)))
      .subscribe({ next: () => this.dialog.close(true), error: () => this.failed.set(true) });
  }
}
