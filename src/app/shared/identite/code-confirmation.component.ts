import { Component, inject, input, linkedSignal, type OnInit, output, signal } from '@angular/core';
import { Envois } from '@app/core/envoi';
import { lireCoordonnee } from '@app/core/individu';
import { lireChiffres } from '@app/core/utils/chiffres';
import { LexivoComponent, TradComponent } from '../texte';
import { IndividuProvider } from '@app/core/individu/individu.provider';

/** Takes the code that was sent to a new e-mail address or mobile number. What it contains stands above its button. */
@Component({
  selector: 'app-code-confirmation',
  imports: [LexivoComponent, TradComponent],
  template: `<lexivo ns="onboarding"
    ><ng-template>
      <form class="formulaire" (submit)="validate($event)">
        <div class="champ">
          <label for="validationCode"><trad key="onboarding#email.validate.confirmation.codeinput" /></label>
          <input
            id="validationCode"
            name="validationCode"
            inputmode="numeric"
            autocomplete="one-time-code"
            [value]="code()"
            (focus)="error.set(undefined)"
            (input)="onInput($any($event.target).value)"
          />
        </div>
        @if (error(); as key) {
          <p class="message message--erreur" role="alert"><trad [key]="key" /></p>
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
      </form> </ng-template
  ></lexivo>`,
})
export class CodeConfirmationComponent implements OnInit {
  private readonly individu = inject(IndividuProvider);
  private readonly envois = inject(Envois);

  readonly confirms = input.required<'email' | 'mobile'>();
  /** The saver may go on without a code. */
  readonly facultatif = input(false);
  /** What became of another request, such as one for a new code: what was said of the last code is over then. */
  readonly suite = input('');
  readonly success = output();
  readonly skip = output();

  protected readonly code = signal('');
  protected readonly pending = signal(false);
  protected readonly error = linkedSignal<string, string | undefined>({
    source: this.suite,
    computation: () => undefined,
  });

  /** What the code was sent to. Another page may bring back the former one. */
  private valeur?: string;

  ngOnInit() {
    this.valeur = this.lire().valeur;
  }

  private lire() {
    return lireCoordonnee(this.individu.individu, this.confirms());
  }

  protected onInput(code: string) {
    this.error.set(undefined);
    this.code.set(lireChiffres(code));
  }

  protected async validate(event: Event) {
    event.preventDefault();
    if (this.pending()) return;
    if (!this.code()) return this.skip.emit();
    this.pending.set(true);
    this.error.set(undefined);
    const issue = await this.envois.envoyer(this.individu.validateOperation(this.code(), this.confirms(), this.valeur));
    this.pending.set(false);
    this.code.set('');
    if (issue?.etat === 'accepte') this.success.emit();
    else if (issue?.etat === 'inconnu') this.error.set('ui.component.envoi.sans_reponse');
    else if (issue) {
      this.error.set(`ui.component.mobile_confirm.${this.lire().isEnAttente ? 'validation_error' : 'abandonne'}`);
    }
  }
}
