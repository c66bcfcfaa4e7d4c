import { Component, computed, inject, signal } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { apresPression } from '@app/core/app/en-place';
import { isEmail } from '@app/core/individu/coordonnee';
import { TradComponent } from '@app/shared/texte';
import { AppProvider } from '@app/core/app/app.provider';
import { type ConnexionProvider } from '../connexion.provider';

type Step = 'firstStep' | 'modalForm' | 'notice' | 'contactInfo';

/** The way to a lost identifier: explanation, e-mail address, notice, and whom to call when nothing arrives. */
@Component({
  selector: 'app-forget-login-dialog',
  imports: [MatDialogModule, TradComponent],
  templateUrl: './forget-login-dialog.component.html',
})
export class ForgetLoginDialogComponent {
  private readonly app = inject(AppProvider);
  private readonly provider = inject<ConnexionProvider>(MAT_DIALOG_DATA);

  protected readonly step = signal<Step>('firstStep');
  protected readonly email = signal('');
  protected readonly sending = signal(false);
  protected readonly failed = signal(false);
  protected readonly isValid = computed(() => isEmail(this.email()));
  /** The saver has typed it, and gone on. */
  protected readonly isLeft = signal(false);
  protected readonly isFausse = computed(() => this.isLeft() && !!this.email() && !this.isValid());
  protected readonly tcc = computed(() => this.provider.configuration()?.tcc);

  protected show(step: Step, name: string, chapter1: string) {
    this.app.setTc_vars({ name, chapter1, level2: 3 });
    this.step.set(step);
  }

  protected quitter() {
    apresPression(() => this.isLeft.set(true));
  }

  /** The notice is the same whether or not somebody has this address. */
  protected async onSendEmail(event: Event) {
    event.preventDefault();
    if (!this.isValid() || this.sending()) return;
    this.sending.set(true);
    this.failed.set(false);
    try {
      await this.provider.forgetLogin(this.email());
      this.show('notice', 'confirmation', 'connexion');
    } catch {
      this.failed.set(true);
    } finally {
      this.sending.set(false);
    }
  }
}
