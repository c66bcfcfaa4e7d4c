import { Component, computed, inject } from '@angular/core';
import { MatDialogModule } from '@angular/material/dialog';
import { ConfigState } from '@app/core/config';
import { LexivoDirective, TradComponent } from '@app/shared/texte';
import { Store } from '@ngxs/store';

/** Says whom to call about the account of a saver who is recorded as deceased. */
@Component({
  selector: 'app-deceased-dialog',
  imports: [LexivoDirective, MatDialogModule, TradComponent],
  template: `
    <h2 mat-dialog-title><trad key="ui.page.sso.title" /></h2>
    <mat-dialog-content>
      <ng-container *lexivo="'connexion'">
        @if (tcc(); as tcc) {
          <trad [key]="'connexion#connexion.erreur_dead1.' + tcc" />
        }
      </ng-container>
    </mat-dialog-content>
    <mat-dialog-actions>
      <button type="button" class="bouton bouton--fort" mat-dialog-close><trad key="ui.button.close" /></button>
    </mat-dialog-actions>
  `,
})
export class DeceasedDialogComponent {
  private readonly config = inject(Store).selectSignal(ConfigState.config);
  /** Another site's link leads here before the configuration may have come. */
  protected readonly tcc = computed(() => this.config()?.tcc);
}
