import { NgTemplateOutlet } from '@angular/common';
import { type HttpErrorResponse } from '@angular/common/http';
import {
  afterNextRender,
  Component,
  computed,
  effect,
  inject,
  Injector,
  linkedSignal,
  signal,
  type TemplateRef,
  viewChild,
} from '@angular/core';
import { MatDialogModule } from '@angular/material/dialog';
import { RouterLink } from '@angular/router';
import { type Authentication, type VirtualKeyboard } from '@app/core/security';
import { lireChiffres, lireIdentifiant, lireVisible } from '@app/core/utils/chiffres';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { TraficComponent } from '@app/shared/page/trafic.component';
import { TradComponent, TranslatePipe } from '@app/shared/texte';
import { RenvoiCodeComponent } from '@app/shared/identite/renvoi-code.component';
import { VirtualKeyboardComponent } from '@app/shared/identite/virtual-keyboard/virtual-keyboard.component';
import { isCloneurLogin, isInhabituel } from '@vek/common';
import { ConnexionFrameComponent } from '../frame/connexion-frame.component';
import { Presence } from '@app/core/app/presence.service';
import { TagProvider } from '@app/core/atinternet';
import { AppProvider } from '@app/core/app/app.provider';
import { donnerFocus } from '@app/core/app/focus';
import { ConnexionProvider } from '../connexion.provider';

const ATTEMPTS = 3;
/** Where the password is typed. */
const CLAVIER = '.touches button, #password';

/** The second login page: the password, and what the back end asks for besides. */
@Component({
  selector: 'app-connexion-password',
  imports: [
    ConnexionFrameComponent,
    MatDialogModule,
    NgTemplateOutlet,
    RenvoiCodeComponent,
    RouterLink,
    TradComponent,
    TraficComponent,
    TranslatePipe,
    VirtualKeyboardComponent,
  ],
  templateUrl: './connexion-password.component.html',
  styleUrl: './connexion-password.component.css',
})
export class ConnexionPasswordComponent {
  private readonly provider = inject(ConnexionProvider);
  private readonly app = inject(AppProvider);
  private readonly visites = inject(TagProvider);
  private readonly dialogs = inject(Dialogs);
  private readonly injector = inject(Injector);
  private readonly presence = inject(Presence);

  protected readonly login = signal(this.provider.login.trim());
  protected readonly isCloneur = computed(() => isCloneurLogin(this.login()));
  protected readonly isInhabituel = computed(() => isInhabituel(this.login()));
  protected readonly config = this.provider.configuration;
  protected readonly infoTrafic = this.provider.infoTrafic;

  protected readonly keyboard = signal<VirtualKeyboard | undefined>(undefined);
  /** As typed, or the positions on the keypad: they mean other digits on another drawing. */
  protected readonly password = linkedSignal({ source: this.keyboard, computation: () => '' });
  protected readonly lireChiffres = lireChiffres;
  protected readonly code = signal('');
  protected readonly loginClone = signal('');
  protected readonly isConnecting = signal(false);
  /** Before the access is blocked. */
  protected readonly essais = signal<number | undefined>(undefined);
  /** The failure, as the end of its translation key. */
  protected readonly connexionError = signal<string | undefined>(undefined);
  protected readonly validation2FAError = signal<string | undefined>(undefined);
  protected readonly errorCloneurIdentifiant = signal<string | undefined>(undefined);
  /** Where the code was sent. A code is asked for until the login is accepted. */
  protected readonly codeSentTo = signal<string | undefined>(undefined);
  protected readonly isRenvoye = signal(false);
  protected readonly dots = computed(() => Array.from({ length: Math.max(6, this.password().length) }));

  private readonly smsModal = viewChild.required<TemplateRef<unknown>>('validationSms2FAModal');
  private readonly smsHelp = viewChild.required<TemplateRef<unknown>>('helpSMS2FA');
  private readonly pwdModal = viewChild.required<TemplateRef<unknown>>('pwdModal');
  private readonly errorModal = viewChild.required<TemplateRef<unknown>>('errorModal');
  private readonly cloneurModal = viewChild.required<TemplateRef<unknown>>('cloneurModal');

  constructor() {
    this.app.setTc_vars({ name: 'formulaire_mot_de_passe', level2: 3, chapter1: 'connexion' });
    this.findLogin();
    effect(() => {
      if (this.keyboard()) this.provider.loadHome();
    });
  }

  private async findLogin() {
    if (!this.login()) this.login.set((await this.provider.getStorageLogin()).trim());
    // The way back leads past this page.
    if (!this.login()) this.app.navigate(['/connexion'], {}, { replaceUrl: true });
    this.visites.setCloneur(this.isCloneur());
  }

  protected onClickKeyboard(position: number) {
    this.connexionError.set(undefined);
    this.password.update((password) => password + position);
  }

  protected clearPassword() {
    this.password.set('');
  }

  protected onConnexion(event: Event) {
    event.preventDefault();
    if (!this.password().trim() || this.isConnecting()) return;
    if (this.isCloneur()) this.askForSaver();
    else this.connect();
  }

  /** An advisor says for whom. */
  private async askForSaver() {
    this.errorCloneurIdentifiant.set(undefined);
    await this.dialogs.open(this.cloneurModal(), { restoreFocus: CLAVIER });
    if (!this.isConnecting()) this.clearPassword();
  }

  protected submit(event: Event) {
    event.preventDefault();
    this.connect();
  }

  private async connect() {
    if (this.isConnecting()) return;
    // It has waited too long, for a code or for the name of a saver: the keypad says that its keys have changed.
    if (!this.password()) return this.abandonner();
    const saisie = { password: lireVisible(this.password()).trim(), idKeyboard: this.keyboard()?.id };
    this.isConnecting.set(true);
    this.connexionError.set(undefined);
    this.validation2FAError.set(undefined);
    this.isRenvoye.set(false);
    this.errorCloneurIdentifiant.set(undefined);
    this.essais.set(undefined);
    let echecs: number | undefined;
    try {
      echecs = await this.presence.attendre(this.provider.authenticateFails(this.login()));
      if (echecs !== undefined && echecs >= ATTEMPTS) return this.refuse('blocked');
      const authentication = this.provider.authenticate(
        {
          username: this.login(),
          ...saisie,
          code: this.code() || undefined,
        },
        lireIdentifiant(this.loginClone()) || undefined,
      );
      await this.land(await this.presence.attendre(authentication));
    } catch (failure) {
      this.onFailure(failure as HttpErrorResponse, echecs === undefined ? undefined : ATTEMPTS - echecs - 1);
    } finally {
      this.isConnecting.set(false);
      this.app.loading.set(false);
    }
  }

  private async land(authentication: Authentication) {
    this.codeSentTo.set(undefined);
    await this.dialogs.closeAll();
    this.app.loading.set(true);
    await this.provider.land(authentication, this.login());
  }

  private onFailure({ status, error }: HttpErrorResponse, essais?: number): unknown {
    this.app.setTc_vars({ name: 'erreur', level2: 3, chapter1: 'connexion' });
    if (status === 428) return this.askForCode(error?.message ?? '');
    if (status === 406) {
      this.abandonner();
      return this.provider.tellDeceased();
    }
    const reason = status === 403 ? 'refused' : status === 0 ? 'offline' : 'service';
    const isCode = this.codeSentTo() !== undefined;
    if (reason === 'refused' && essais === 0) return this.refuse('blocked');
    if (reason === 'refused') this.essais.set(essais);
    if (this.isCloneur() && !isCode) {
      this.loginClone.set('');
      // Either may be wrong: the password is typed again too.
      if (reason === 'refused') return this.refuse('epargnant');
      this.errorCloneurIdentifiant.set(reason);
      return this.reprendre('#loginClone');
    }
    // Without an answer nobody knows whether the code has served: the next login sends another one.
    if (isCode && reason === 'refused') {
      this.code.set('');
      this.validation2FAError.set('code');
      return this.reprendre('#code');
    }
    return this.refuse(reason);
  }

  private refuse(reason: string) {
    this.abandonner();
    this.connexionError.set(reason);
    if (reason === 'blocked' || reason === 'refused') this.dialogs.open(this.errorModal(), { restoreFocus: CLAVIER });
    else this.reprendre(CLAVIER);
  }

  /** Fields rest while an answer is awaited, and lose the focus. */
  private reprendre(champ: string) {
    afterNextRender(() => donnerFocus(document.querySelector<HTMLElement>(champ)), { injector: this.injector });
  }

  /** Closes the dialogs, and the request for a code. */
  private abandonner() {
    this.cancelCode();
    this.dialogs.closeAll();
  }

  /** The password stays as it was typed: it goes again with the code. */
  private async askForCode(sentTo: string) {
    this.code.set('');
    if (this.codeSentTo() !== undefined) {
      this.isRenvoye.set(true);
      return this.reprendre('#code');
    }
    this.codeSentTo.set(sentTo);
    await this.dialogs.open(this.smsModal(), { disableClose: true, restoreFocus: CLAVIER });
    this.code.set('');
  }

  /** Gives up the login that waits for a code. */
  protected cancelCode() {
    this.codeSentTo.set(undefined);
    this.clearPassword();
  }

  /** A login without a code has one sent. */
  protected renvoyer() {
    this.code.set('');
    this.connect();
  }

  protected openHelpSMS2FA() {
    this.dialogs.open(this.smsHelp());
  }

  protected onPasswordHelp() {
    this.app.setTc_vars({ name: 'informations', chapter1: 'pass_oublie', level2: 3 });
    this.dialogs.open(this.pwdModal());
  }

  protected backToLogin() {
    this.app.navigate(['/connexion'], { back: true });
  }
}
