import {
  afterNextRender,
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  Injector,
  input,
  output,
  signal,
} from '@angular/core';
import { RouterLink } from '@angular/router';
import { ConfigState } from '@app/core/config';
import { Envois, siFait } from '@app/core/envoi';
import { Flux } from '@app/core/flux';
import { IndividuRequest, IndividuState } from '@app/core/individu';
import {
  AuthorizationChangePassword,
  AuthState,
  hasDroit,
  isPasswordRefused,
  type PasswordChange,
  type VirtualKeyboard,
} from '@app/core/security';
import { lireVisible } from '@app/core/utils/chiffres';
import { Store } from '@ngxs/store';
import { map } from 'rxjs';
import { EffacableComponent } from '../../champs/effacable.component';
import { CloneurPermDirective } from '../../page/cloneur-perm.directive';
import { LexivoDirective, TradComponent, TranslatePipe } from '../../texte';
import { VirtualKeyboardComponent } from '../virtual-keyboard/virtual-keyboard.component';

/** Changes the password. The new one and its confirmation are typed on the same drawing, so that they compare. */
@Component({
  selector: 'app-password-change',
  imports: [
    CloneurPermDirective,
    EffacableComponent,
    LexivoDirective,
    RouterLink,
    TradComponent,
    TranslatePipe,
    VirtualKeyboardComponent,
  ],
  templateUrl: './password-change.component.html',
  styles: `
    .saisie {
      display: grid;
      gap: var(--e3);
    }
  `,
})
export class PasswordChangeComponent {
  private readonly store = inject(Store);
  private readonly envois = inject(Envois);
  private readonly injector = inject(Injector);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly individu = this.store.selectSignal(IndividuState.individu);

  readonly context = input.required<PasswordChange['context']>();
  /** The key of the name of the present password, where the page has one of its own. */
  readonly ancien = input('');
  readonly Success = output();
  /** While nobody knows which password holds, another attempt with the old one would count as an error. */
  protected readonly flux = new Flux('mot-de-passe', {});

  /** Advisors read it before they type, or ask the saver for the password. */
  protected readonly isReserve = !hasDroit(this.store.selectSnapshot(AuthState.authentication), 'individuMdp.modifier');
  protected readonly isVirtualKeyboardEnabled = !!this.store.selectSnapshot(ConfigState.config)?.virtualKeyboardEnabled;

  /** The passwords, or the positions pressed on the keypads. */
  protected readonly tempPassword = signal('');
  protected readonly newPassword = signal('');
  protected readonly confirmPassword = signal('');
  protected readonly keyboardOld = signal<VirtualKeyboard | undefined>(undefined);
  protected readonly keyboardNew = signal<VirtualKeyboard | undefined>(undefined);
  protected readonly keyboardReload = signal(0);
  protected readonly champs = [
    { nom: 'tempPassword', label: undefined, saisie: this.tempPassword, keyboard: this.keyboardOld },
    {
      nom: 'newPassword',
      label: 'connexion#ui.page.connexion.choisir.nouveau',
      saisie: this.newPassword,
      keyboard: this.keyboardNew,
    },
    {
      nom: 'confirmPassword',
      label: 'connexion#ui.page.connexion.choisir.confirmation',
      saisie: this.confirmPassword,
      keyboard: this.keyboardNew,
    },
  ];
  /** The saver has not chosen it: it came by post, the first time or later. */
  private readonly isProvisoire = computed(
    () => this.context() !== 'MON_PROFIL' && !this.individu()?.individuUserDto.estMotPassePersonnaliseUtilisateur,
  );
  protected readonly actuel = computed(
    () => this.ancien() || 'onboarding#password.actuel.' + (this.isProvisoire() ? 'MDP_PROVISOIRE' : 'MDP_A_SECURISER'),
  );
  /** The field whose keypad is open. */
  protected readonly ouvert = signal('tempPassword');

  protected readonly differs = computed(
    () => this.confirmPassword().length >= this.newPassword().length && this.confirmPassword() !== this.newPassword(),
  );
  protected readonly isComplete = computed(
    () => !!this.tempPassword() && !!this.newPassword() && this.newPassword() === this.confirmPassword(),
  );
  /** What is still missing, as the end of a key. */
  protected readonly raison = computed(() => {
    if (this.isComplete() || this.differs()) return '';
    return this.tempPassword() ? 'raison' : 'raison_ancien';
  });
  protected readonly pending = signal(false);
  /** The end of its translation key. */
  protected readonly error = signal<string | undefined>(undefined);

  constructor() {
    if (this.flux.isAccepte()) this.flux.recommencer();
    // Positions mean other digits on another drawing.
    effect(() => {
      if (!this.keyboardOld()) this.ouvert.set('tempPassword');
      this.tempPassword.set('');
    });
    effect(() => {
      this.keyboardNew();
      this.clearPasswordNew();
    });
  }

  /** What was said of the last ones stays above: without it the keys would move under the finger. */
  protected type(saisie: (typeof this.champs)[number]['saisie'], text: string) {
    saisie.set(lireVisible(text));
  }

  protected clear(nom: string) {
    if (nom === 'tempPassword') this.tempPassword.set('');
    else this.clearPasswordNew();
  }

  private clearPasswordNew() {
    this.newPassword.set('');
    this.confirmPassword.set('');
    this.ouvert.update((nom) => (nom === 'confirmPassword' ? 'newPassword' : nom));
  }

  protected async validate(event: Event) {
    event.preventDefault();
    if (!this.isComplete() || this.pending()) return;
    this.pending.set(true);
    this.error.set(undefined);
    const change = {
      oldPassword: this.tempPassword(),
      idKeyboardOld: this.keyboardOld()?.id,
      newPassword: this.newPassword(),
      idKeyboardNew: this.keyboardNew()?.id,
      context: this.context(),
    };
    const issue = await this.envois.envoyer({
      envoyer: () => this.store.dispatch(new AuthorizationChangePassword(change)),
      // Only a first password of the saver's own shows in the record, also when another device has given it.
      chercher: this.isProvisoire() ? siFait(() => this.isPersonnel()) : undefined,
      refus: [403, 406, 409, 417],
      flux: this.flux,
      lieu: '/profil/mot-de-passe',
    });
    this.restart();
    if (issue?.etat === 'refuse') {
      this.error.set(expliquer(issue.refus));
      const reprendre = () => {
        this.element.querySelector('input')?.focus();
        this.element.querySelector('[role=alert]')?.scrollIntoView({ block: 'nearest' });
      };
      afterNextRender(reprendre, { injector: this.injector });
    }
    if (issue?.etat === 'accepte') this.Success.emit();
  }

  private isPersonnel() {
    return this.store
      .dispatch(new IndividuRequest(true))
      .pipe(map(() => !!this.individu()?.individuUserDto.estMotPassePersonnaliseUtilisateur));
  }

  /** No password stays in the page, and no drawing serves twice. */
  private restart() {
    this.pending.set(false);
    this.tempPassword.set('');
    this.clearPasswordNew();
    this.ouvert.set('tempPassword');
    this.keyboardReload.update((reloads) => reloads + 1);
  }
}

/** A refusal may also be about something else than the two passwords. */
function expliquer(refus: { status: number }) {
  if (isPasswordRefused(refus)) return 'new.pattern';
  return refus.status === 403 ? 'old.wrong' : 'autre';
}
