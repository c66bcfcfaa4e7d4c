import { Component, computed, inject, input, linkedSignal, output, signal } from '@angular/core';
import { apresPression } from '@app/core/app/en-place';
import { Envois } from '@app/core/envoi';
import { isEmail } from '@app/core/individu/coordonnee';
import { lireVisible } from '@app/core/utils/chiffres';
import { SaisieCoordonneeComponent } from '../saisie-coordonnee.component';
import { LexivoDirective, TradComponent, TranslatePipe } from '../../texte';
import { IndividuProvider } from '@app/core/individu/individu.provider';

const INCORRECTE = 'onboarding#email.invalid.text';

/** Gives or changes the e-mail address. A new one then waits for its code. */
@Component({
  selector: 'app-email',
  imports: [LexivoDirective, SaisieCoordonneeComponent, TradComponent, TranslatePipe],
  templateUrl: './email.component.html',
})
export class EmailComponent {
  private readonly individu = inject(IndividuProvider);
  private readonly envois = inject(Envois);
  private readonly profil = this.individu.individu?.individuProfilDto;

  /** An address to look at again: typed before, or on record. */
  readonly aCorriger = input<string>();
  /** The address is saved, and the saver's record says whether a code has to confirm it. */
  readonly success = output();
  /** The saver gives no address, and needs none. */
  readonly skip = output();

  protected readonly isEmailObligatoire = !!this.profil?.flagAdresseMailObligatoire;
  private readonly proposee = computed(
    () => this.aCorriger() || (this.profil?.flagConfirmEmail && this.profil.email) || '',
  );
  protected readonly saisie = linkedSignal(() => this.proposee());
  private readonly email = computed(() => lireVisible(this.saisie()).trim().toLowerCase());
  /** The address on record is taken as it is. */
  private readonly isValid = computed(() => isEmail(this.email()) || this.email() === this.profil?.email);
  protected readonly isLeft = signal(false);
  protected readonly pending = signal(false);
  private readonly failed = signal('');
  protected readonly erreur = computed(() => {
    const isFausse = !this.isValid() && (this.saisie() || this.isEmailObligatoire);
    return this.failed() || (this.isLeft() && isFausse ? INCORRECTE : '');
  });

  protected onInput(saisie: string) {
    this.isLeft.set(false);
    this.failed.set('');
    this.saisie.set(saisie);
  }

  protected quitter() {
    apresPression(() => this.isLeft.set(true));
  }

  protected async validate() {
    if (this.pending()) return;
    // An address on record is written to until another one takes its place.
    if (!this.email() && this.profil?.email) {
      this.saisie.set(this.proposee());
      return this.failed.set('onboarding#email.vide');
    }
    if (!this.email() && !this.isEmailObligatoire) return this.skip.emit();
    if (!this.isValid()) return this.isLeft.set(true);
    this.pending.set(true);
    this.failed.set('');
    const issue = await this.envois.envoyer(this.individu.changerCoordonnee('email', this.email()));
    this.pending.set(false);
    if (issue?.etat === 'accepte') this.success.emit();
    else if (issue) this.failed.set(issue.etat === 'refuse' ? INCORRECTE : 'ui.component.envoi.sans_reponse');
  }
}
