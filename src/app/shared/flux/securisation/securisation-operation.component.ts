import { Location } from '@angular/common';
import { HttpErrorResponse } from '@angular/common/http';
import { Component, computed, DestroyRef, effect, inject, signal } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef } from '@angular/material/dialog';
import { ConfigState } from '@app/core/config';
import { type Confirmation, IndividuState } from '@app/core/individu';
import { type CredentialOrSMSCode, type VirtualKeyboard } from '@app/core/security';
import { Store } from '@ngxs/store';
import { type Observable, take, throwIfEmpty, timeout } from 'rxjs';
import { LexivoComponent, TradComponent, TranslatePipe } from '../../texte';
import { VirtualKeyboardComponent } from '../../identite/virtual-keyboard/virtual-keyboard.component';
import { type IssueSecurisee } from './securisation.service';

export interface Securisation {
  confirmation: Confirmation;
  submit: (proof: CredentialOrSMSCode) => Observable<unknown>;
}

/** Without an answer for so long, nobody knows what became of the operation. */
const SILENCE = 60_000;
/** Answers that leave it open, and the one to a proof that has served already. */
const INCONNU = [0, 409, 502, 504];

/** Asks for the code sent by SMS, or for the password, and submits the operation with it. */
@Component({
  selector: 'app-securisation-operation',
  imports: [LexivoComponent, MatDialogModule, TradComponent, TranslatePipe, VirtualKeyboardComponent],
  templateUrl: './securisation-operation.component.html',
})
export class SecurisationOperationComponent {
  private readonly store = inject(Store);
  private readonly dialog = inject<MatDialogRef<SecurisationOperationComponent, IssueSecurisee<unknown>>>(MatDialogRef);
  private readonly securisation = inject<Securisation>(MAT_DIALOG_DATA);

  /** 1 asks for a code, 2 for the password. */
  protected readonly numeroOperation = this.securisation.confirmation.numeroOperation;
  protected readonly telPortable = this.store.selectSnapshot(IndividuState.individu)?.individuProfilDto.telPortable;
  protected readonly isVirtualKeyboardEnabled = !!this.store.selectSnapshot(ConfigState.config)?.virtualKeyboardEnabled;

  /** The code, the password, or the positions pressed on the keypad. */
  protected readonly saisie = signal('');
  protected readonly keyboard = signal<VirtualKeyboard | undefined>(undefined);
  protected readonly keyboardReload = signal(0);
  protected readonly dots = computed(() => Array.from({ length: Math.max(6, this.saisie().length) }));
  protected readonly pending = signal(false);
  protected readonly error = signal<'code' | 'autre' | undefined>(undefined);

  constructor() {
    // Going back closes the dialog, unless the operation has left: its end must be told.
    const navigation = inject(Location).subscribe(() => this.pending() || this.dialog.close());
    inject(DestroyRef).onDestroy(() => navigation.unsubscribe());
    // Positions mean other digits on another drawing.
    effect(() => {
      this.keyboard();
      if (this.numeroOperation === 2) this.saisie.set('');
    });
  }

  protected onClickKeyboard(position: number) {
    this.error.set(undefined);
    this.saisie.update((saisie) => saisie + position);
  }

  protected onInput(saisie: string) {
    this.error.set(undefined);
    this.saisie.set(saisie.trim());
  }

  protected validate(event: Event) {
    event.preventDefault();
    if (!this.saisie() || this.pending()) return;
    this.pending.set(true);
    this.error.set(undefined);
    this.securisation
      .submit(this.proof())
      .pipe(take(1), throwIfEmpty(), timeout(SILENCE))
      .subscribe({
        next: (reponse) => this.dialog.close({ etat: 'accepte', reponse }),
        error: (failure: unknown) => this.onFailure(failure instanceof HttpErrorResponse ? failure.status : 0),
      });
  }

  private proof(): CredentialOrSMSCode {
    const { idEvenement } = this.securisation.confirmation;
    return this.numeroOperation === 1
      ? { numeroOperation: 1, securityType: 'sms', code: this.saisie(), codeVerify: idEvenement }
      : { numeroOperation: 2, securityType: 'password', code: this.saisie(), codeVerify: this.keyboard()?.id };
  }

  private onFailure(status: number) {
    if (INCONNU.includes(status)) return this.dialog.close({ etat: 'inconnu' });
    this.pending.set(false);
    this.saisie.set('');
    this.error.set([401, 403].includes(status) ? 'code' : 'autre');
    this.keyboardReload.update((reloads) => reloads + 1);
  }
}
