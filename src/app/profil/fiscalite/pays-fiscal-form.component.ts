import { Component, inject, signal } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef } from '@angular/material/dialog';
import { Envois } from '@app/core/envoi';
import { ChampPaysComponent } from '@app/shared/champs/champ-pays.component';
import { CloneurPermDirective } from '@app/shared/page/cloneur-perm.directive';
import { TradComponent } from '@app/shared/texte';
import { IndividuProvider } from '@app/core/individu/individu.provider';

/** The country where the saver pays taxes. */
@Component({
  selector: 'app-pays-fiscal-form',
  imports: [ChampPaysComponent, CloneurPermDirective, MatDialogModule, TradComponent],
  template: `
    <h2 mat-dialog-title><trad key="profil#ui.page.profil.donnees_fiscales.maj_pays_fiscal" /></h2>
    <form (submit)="valider($event)">
      <mat-dialog-content>
        <p><trad key="profil#ui.page.profil.donnees_fiscales.info_pays_fiscal" /></p>
        <app-champ-pays nom="pays" texte="profil#ui.page.profil.donnees_fiscales.pays" [(choisi)]="code" />
        @if (echec(); as echec) {
          <p class="message message--erreur" role="alert"><trad [key]="echec" /></p>
        }
      </mat-dialog-content>
      <mat-dialog-actions>
        <button type="button" class="bouton bouton--clair" mat-dialog-close [disabled]="pending()">
          <trad key="ui.button.cancel" />
        </button>
        <button
          class="bouton bouton--fort"
          [appCloneurPerm]="['individuOperation.valider']"
          [disabled]="!code() || pending()"
        >
          @if (pending()) {
            <span class="roue" aria-hidden="true"></span>
          }
          <trad key="ui.button.enregistrer" />
        </button>
      </mat-dialog-actions>
    </form>
  `,
})
export class PaysFiscalFormComponent {
  private readonly provider = inject(IndividuProvider);
  private readonly envois = inject(Envois);
  private readonly dialog = inject<MatDialogRef<PaysFiscalFormComponent, boolean>>(MatDialogRef);

  /** The country declared so far, if any. */
  protected readonly code = signal(inject<string | null>(MAT_DIALOG_DATA) ?? '');
  protected readonly pending = signal(false);
  protected readonly echec = signal('');

  protected async valider(event: Event) {
    event.preventDefault();
    if (!this.code() || this.pending()) return;
    this.pending.set(true);
    this.echec.set('');
    const issue = await this.envois.envoyer(this.provider.updatePaysFiscal(this.code()));
    this.pending.set(false);
    if (issue?.etat === 'accepte') this.dialog.close(true);
    else if (issue?.etat === 'refuse') this.echec.set('ui.page.error.pays_fiscal');
    else if (issue) this.echec.set('ui.component.envoi.sans_reponse');
  }
}
