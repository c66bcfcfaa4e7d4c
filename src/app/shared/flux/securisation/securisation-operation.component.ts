import { NgTemplateOutlet } from '@angular/common';
import {
  afterNextRender,
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  Injector,
  signal,
  type TemplateRef,
} from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef } from '@angular/material/dialog';
import { ConfigState } from '@app/core/config';
import { type Issue } from '@app/core/envoi';
import { type Confirmation, IndividuState } from '@app/core/individu';
import { AuthState, type CredentialOrSMSCode, type VirtualKeyboard } from '@app/core/security';
import { lireCoordonnee } from '@app/core/individu/coordonnee';
import { lireChiffres, lireVisible } from '@app/core/utils/chiffres';
import { Store } from '@ngxs/store';
import { type Observable } from 'rxjs';
import { Dialogs } from '../../dialog/dialogs';
import { EffacableComponent } from '../../champs/effacable.component';
import { PourEpargnantComponent } from '../../page/pour-epargnant.component';
import { LexivoDirective, TradComponent, TranslatePipe } from '../../texte';
import { FormatPipe } from '../../texte/format.pipe';
import type { DemandeCoordonnee, SuiteCoordonnee } from '../../identite/changement-coordonnee.component';
import { RenvoiCodeComponent } from '../../identite/renvoi-code.component';
import { VirtualKeyboardComponent } from '../../identite/virtual-keyboard/virtual-keyboard.component';

export interface Securisation {
  confirmation: Confirmation;
  /** Sends another code. */
  confirmer: () => Observable<Confirmation>;
  submit: (proof: CredentialOrSMSCode) => Promise<Issue<unknown> | undefined>;
  /** Details of the order that is being confirmed. */
  apercu?: TemplateRef<unknown>;
  /** The page behind it can be reached no more. */
  onOuverte: () => void;
}

const PATIENCE = 10_000;

/** Asks for the code sent by SMS, or for the password, and submits the operation with it. */
@Component({
  selector: 'app-securisation-operation',
  imports: [
    EffacableComponent,
    FormatPipe,
    LexivoDirective,
    MatDialogModule,
    NgTemplateOutlet,
    PourEpargnantComponent,
    RenvoiCodeComponent,
    TradComponent,
    TranslatePipe,
    VirtualKeyboardComponent,
  ],
  templateUrl: './securisation-operation.component.html',
})
export class SecurisationOperationComponent {
  private readonly store = inject(Store);
  private readonly dialog = inject<MatDialogRef<SecurisationOperationComponent, Issue<unknown>>>(MatDialogRef);
  private readonly securisation = inject<Securisation>(MAT_DIALOG_DATA);
  private readonly dialogs = inject(Dialogs);
  private readonly injector = inject(Injector);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly confirmation = signal(this.securisation.confirmation);

  protected readonly apercu = this.securisation.apercu;
  /** 1 asks for a code, 2 for the password. */
  protected readonly numeroOperation = this.securisation.confirmation.numeroOperation;
  private readonly individu = this.store.selectSignal(IndividuState.individu);
  protected readonly mobile = computed(() => lireCoordonnee(this.individu(), 'mobile'));
  /** Codes go to the former number until the new one is confirmed. Without a former one, they come to it already. */
  protected readonly isAConfirmer = computed(() => this.mobile().isEnAttente && this.mobile().hasAncienne);
  /** Advisors ask the saver for it. */
  protected readonly isConseiller = this.store.selectSnapshot(AuthState.isAgentCloneur);
  /** Nobody may ask the saver for the password. */
  protected readonly isReservee = this.isConseiller && this.numeroOperation === 2;
  protected readonly isVirtualKeyboardEnabled = !!this.store.selectSnapshot(ConfigState.config)?.virtualKeyboardEnabled;

  /** The code, the password, or the positions pressed on the keypad. */
  protected readonly saisie = signal('');
  protected readonly keyboard = signal<VirtualKeyboard | undefined>(undefined);
  protected readonly keyboardReload = signal(0);
  protected readonly dots = computed(() => Array.from({ length: Math.max(6, this.saisie().length) }));
  protected readonly pending = signal(false);
  /** The answer takes longer than usual. */
  protected readonly isLong = signal(false);
  protected readonly isFaux = signal(false);
  protected readonly renvoi = signal<'' | 'encours' | 'fait' | 'echec'>('');

  constructor() {
    this.securisation.onOuverte();
    // What is being confirmed stands above the field, and is read first: with large letters the title alone makes room.
    afterNextRender(() => {
      const champ = this.element.querySelector<HTMLElement>('.champ input');
      champ?.focus({ preventScroll: true });
      if (champ && champ.getBoundingClientRect().bottom > innerHeight)
        this.element.querySelector('mat-dialog-content')?.scrollIntoView();
    });
    // Positions mean other digits on another drawing.
    effect(() => {
      this.keyboard();
      if (this.numeroOperation === 2) this.saisie.set('');
    });
  }

  /** What was said of a wrong password stays: without it the keys would move under the finger. */
  protected onClickKeyboard(position: number) {
    this.saisie.update((saisie) => saisie + position);
  }

  protected onInput(saisie: string) {
    this.isFaux.set(false);
    this.saisie.set(this.numeroOperation === 1 ? lireChiffres(saisie) : lireVisible(saisie).trim());
  }

  protected async validate(event: Event) {
    event.preventDefault();
    if (!this.saisie() || this.pending()) return;
    this.pending.set(true);
    this.isFaux.set(false);
    const attente = setTimeout(() => this.isLong.set(true), PATIENCE);
    const issue = await this.securisation.submit(this.proof());
    clearTimeout(attente);
    this.isLong.set(false);
    if (issue?.etat !== 'refuse' || !issue.isPreuveFausse) return this.dialog.close(issue);
    this.pending.set(false);
    this.vider();
    this.isFaux.set(true);
    this.keyboardReload.update((reloads) => reloads + 1);
  }

  private vider() {
    this.saisie.set('');
    this.continuer();
  }

  /** The next digits go there, or to the keypad that follows. In large letters, why stands further down. */
  private continuer() {
    const suivre = () => {
      this.element.querySelector<HTMLElement>('form .champ input, .nombre')?.focus();
      this.element.querySelector('[role=alert]')?.scrollIntoView({ block: 'nearest' });
    };
    afterNextRender(suivre, { injector: this.injector });
  }

  /** The last code may have been lost on its way. One that arrives all the same counts too: what is typed of it stays. */
  protected renvoyer() {
    this.renvoi.set('encours');
    this.isFaux.set(false);
    this.securisation.confirmer().subscribe({
      next: (confirmation) => {
        this.confirmation.set(confirmation);
        this.continuer();
        this.renvoi.set('fait');
      },
      error: () => this.renvoi.set('echec'),
    });
  }

  /** What is being confirmed stays here: the next code goes to the new number. */
  protected async changerNumero() {
    const data: DemandeCoordonnee = { quoi: 'mobile', etape: this.isAConfirmer() ? 'code' : 'saisie' };
    const changement = import('../../identite/changement-coordonnee.component');
    const suite = await this.dialogs.open<SuiteCoordonnee>(
      changement.then((m) => m.ChangementCoordonneeComponent),
      { data },
    );
    if (suite !== 'accepte') return;
    this.saisie.set('');
    this.renvoyer();
  }

  private proof(): CredentialOrSMSCode {
    const { idEvenement } = this.confirmation();
    return this.numeroOperation === 1
      ? { numeroOperation: 1, securityType: 'sms', code: this.saisie(), codeVerify: idEvenement }
      : {
          numeroOperation: 2,
          securityType: 'password',
          code: this.saisie(),
          codeVerify: this.keyboard()?.id ?? idEvenement,
        };
  }
}
