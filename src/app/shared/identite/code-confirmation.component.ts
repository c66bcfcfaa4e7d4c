import {
  afterNextRender,
  afterRenderEffect,
  Component,
  computed,
  effect,
  type ElementRef,
  inject,
  Injector,
  input,
  linkedSignal,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { donnerFocus } from '@app/core/app/focus';
import { Envois } from '@app/core/envoi';
import { IndividuState, lireCoordonnee } from '@app/core/individu';
import { lireChiffres } from '@app/core/utils/chiffres';
import { Store } from '@ngxs/store';
import { PourEpargnantComponent } from '../page/pour-epargnant.component';
import { LexivoDirective, TradComponent } from '../texte';
import { IndividuProvider } from '@app/core/individu/individu.provider';
import { RenvoiCodeComponent } from './renvoi-code.component';

const RENVOYE = 'ui.component.securisation.renvoi_fait';

/** Takes the code that was sent to a new e-mail address or mobile number. What it contains stands above its button. */
@Component({
  selector: 'app-code-confirmation',
  imports: [LexivoDirective, PourEpargnantComponent, RenvoiCodeComponent, TradComponent],
  template: `<ng-container *lexivo="'onboarding'">
    <form class="formulaire" (submit)="validate($event)">
      <app-pour-epargnant [isCode]="true" />
      <div class="champ">
        <label for="validationCode"><trad key="onboarding#email.validate.confirmation.codeinput" /></label>
        <input
          #champ
          id="validationCode"
          name="validationCode"
          inputmode="numeric"
          autocomplete="one-time-code"
          aria-describedby="validationCode-erreur"
          [value]="code()"
          (input)="onInput($any($event.target).value)"
        />
      </div>
      @if (message(); as key) {
        @let isRenvoye = key === RENVOYE;
        <p
          #raison
          id="validationCode-erreur"
          [class]="'message message--' + (isRenvoye ? 'info' : 'erreur')"
          [attr.role]="isRenvoye ? 'status' : 'alert'"
        >
          <trad [key]="key" />
        </p>
      }
      @if (coordonnee().isEnAttente) {
        <app-renvoi-code [isAttendu]="envois.isEnRoute()" (renvoyer)="renvoyer()" />
      }
      <ng-content />
      <div class="actions">
        <ng-content select="[retour]" />
        <button
          class="bouton"
          [class]="facultatif() && !code() ? 'bouton--clair' : 'bouton--fort'"
          [disabled]="pending() || (code() ? code().length < 2 : !facultatif())"
        >
          @if (pending()) {
            <span class="roue" aria-hidden="true"></span>
          }
          <trad
            [key]="facultatif() && !code() ? 'onboarding#phone.number.continue_without_code' : 'ui.button.confirm'"
          />
        </button>
      </div>
    </form>
  </ng-container>`,
})
export class CodeConfirmationComponent {
  private readonly individu = inject(IndividuProvider);
  private readonly tenu = inject(Store).selectSignal(IndividuState.individu);
  protected readonly envois = inject(Envois);

  readonly confirms = input.required<'email' | 'mobile'>();
  /** The saver may go on without a code. */
  readonly facultatif = input(false);
  /** What became of another request, as a translation key: what was said of the last code is over then. */
  readonly suite = input('');
  readonly success = output();
  readonly skip = output();

  protected readonly code = signal('');
  protected readonly pending = signal(false);
  protected readonly RENVOYE = RENVOYE;
  protected readonly message = linkedSignal(() => this.suite());

  protected readonly coordonnee = computed(() => lireCoordonnee(this.tenu(), this.confirms()));
  /** What the last code was sent to. Another page may confirm it, or bring back the former one. */
  private valeur?: string;
  private readonly champ = viewChild<ElementRef<HTMLElement>>('champ');
  private readonly raison = viewChild<ElementRef<HTMLElement>>('raison');
  private readonly injector = inject(Injector);

  constructor() {
    // In large letters it stands further down.
    afterRenderEffect(() => this.raison()?.nativeElement.scrollIntoView({ block: 'nearest' }));
    effect(() => {
      const { valeur, isEnAttente } = this.coordonnee();
      if (isEnAttente || !this.valeur) this.valeur = valeur;
    });
  }

  protected onInput(code: string) {
    this.message.set('');
    this.code.set(lireChiffres(code));
  }

  /** The next digits go there. */
  private continuer() {
    afterNextRender(() => donnerFocus(this.champ()?.nativeElement), { injector: this.injector });
  }

  /** The last one may have been sent long ago. What another page has confirmed meanwhile needs none. */
  protected async renvoyer() {
    this.message.set('');
    const renvoi = this.individu.changerCoordonnee(this.confirms(), this.coordonnee().valeur!);
    const issue = await this.envois.envoyer(renvoi);
    if (!issue) return;
    if (issue.etat !== 'accepte') this.message.set('ui.component.securisation.renvoi_echec');
    else if (this.coordonnee().isEnAttente) {
      this.message.set(RENVOYE);
      this.continuer();
    } else this.success.emit();
  }

  protected async validate(event: Event) {
    event.preventDefault();
    if (this.pending()) return;
    if (!this.code()) return this.skip.emit();
    this.pending.set(true);
    this.message.set('');
    const issue = await this.envois.envoyer(this.individu.validateOperation(this.code(), this.confirms(), this.valeur));
    this.pending.set(false);
    this.code.set('');
    if (!issue) return;
    if (issue.etat === 'accepte') return this.success.emit();
    this.continuer();
    if (issue.etat === 'inconnu') this.message.set('ui.component.envoi.sans_reponse');
    else {
      this.message.set(
        `ui.component.mobile_confirm.${this.coordonnee().isEnAttente ? 'validation_error' : 'abandonne'}`,
      );
    }
  }
}
