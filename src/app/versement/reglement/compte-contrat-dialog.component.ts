import { Component, inject, signal } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef } from '@angular/material/dialog';
import { IndividuState } from '@app/core/individu';
import { type ComptePer, IbanChangePelComponent } from '@app/shared/identite/iban/iban-change-pel.component';
import { type CompteSaisi } from '@app/shared/identite/iban/iban-form.component';
import { SignMandatComponent } from '@app/shared/identite/mandat/sign-mandat.component';
import { TradComponent } from '@app/shared/texte';
import { Store } from '@ngxs/store';

/** Takes the account that a contract will debit, with its proof, and the mandate. Closes with it once it is signed. */
@Component({
  selector: 'app-compte-contrat-dialog',
  imports: [IbanChangePelComponent, MatDialogModule, SignMandatComponent, TradComponent],
  template: `
    <h2 mat-dialog-title>
      <trad
        [key]="'profil#ui.page.profil.donnees_bancaires.' + (compte() ? 'etape.mandat' : 'modal.renseigner_iban')"
      />
    </h2>
    <mat-dialog-content>
      @if (compte(); as compte) {
        <app-sign-mandat
          [organisationTCCP]="organisationTCCP"
          [ibanPrelevement]="compte"
          (signMandat)="dialog.close(compte)"
        >
          <button retour type="button" class="bouton bouton--clair" data-retour (click)="this.compte.set(undefined)">
            <trad key="ui.button.precedent" />
          </button>
        </app-sign-mandat>
      } @else {
        <p><trad key="versement#ui.page.versement.mode_reglement.compte_contrat" /></p>
        <app-iban-change-pel [compte]="saisi()" (sendIbanValues)="saisir($event)">
          <button retour type="button" class="bouton bouton--clair" mat-dialog-close>
            <trad key="ui.button.cancel" />
          </button>
        </app-iban-change-pel>
      }
    </mat-dialog-content>
  `,
})
export class CompteContratDialogComponent {
  protected readonly dialog = inject<MatDialogRef<CompteContratDialogComponent, ComptePer>>(MatDialogRef);
  /** The account that is debited so far, then the one that was typed, with its documents. */
  protected readonly saisi = signal(inject<CompteSaisi | undefined>(MAT_DIALOG_DATA));
  protected readonly organisationTCCP = inject(Store).selectSnapshot(IndividuState.individu)?.organisationTCCPDto;
  protected readonly compte = signal<ComptePer | undefined>(undefined);

  protected saisir(compte: ComptePer) {
    this.saisi.set(compte);
    this.compte.set(compte);
  }
}
