import { type HttpErrorResponse } from '@angular/common/http';
import { Component, computed, inject, signal, type WritableSignal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, RouterLink } from '@angular/router';
import { Presence } from '@app/core/app/presence.service';
import { Envois } from '@app/core/envoi';
import { isPasswordRefused } from '@app/core/security';
import { lireVisible } from '@app/core/utils/chiffres';
import { EffacableComponent } from '@app/shared/champs/effacable.component';
import { TradComponent, TranslatePipe } from '@app/shared/texte';
import { from } from 'rxjs';
import { ConnexionFrameComponent } from '../frame/connexion-frame.component';
import { AppProvider } from '@app/core/app/app.provider';
import { ConnexionProvider } from '../connexion.provider';

/** A link that has served, or is too old: the back end says so with one of these. */
const EXPIRED = [401, 403, 404, 410];

/** A new password, with the token of the mailed link. */
@Component({
  selector: 'app-connexion-password-reset',
  imports: [ConnexionFrameComponent, EffacableComponent, RouterLink, TradComponent, TranslatePipe],
  templateUrl: './connexion-password-reset.component.html',
})
export class ConnexionPasswordResetComponent {
  private readonly provider = inject(ConnexionProvider);
  private readonly app = inject(AppProvider);
  private readonly envois = inject(Envois);
  private readonly presence = inject(Presence);
  private token = '';

  protected readonly newPassword = signal('');
  protected readonly confirmPassword = signal('');
  protected readonly fields = [
    { name: 'newPassword', texte: 'nouveau', regle: 'regle', valeur: this.newPassword },
    { name: 'confirmPassword', texte: 'confirmation', regle: undefined, valeur: this.confirmPassword },
  ];
  protected readonly pending = signal(false);
  protected readonly done = signal(false);
  protected readonly failure = signal<'mdp_refuse' | 'mdp_inconnu' | 'service' | undefined>(undefined);
  protected readonly differs = computed(
    () => this.confirmPassword().length >= this.newPassword().length && this.confirmPassword() !== this.newPassword(),
  );
  protected readonly isComplete = computed(() => !!this.newPassword() && this.newPassword() === this.confirmPassword());

  constructor() {
    // A phone may follow a second link while this page is open.
    inject(ActivatedRoute)
      .paramMap.pipe(takeUntilDestroyed())
      .subscribe((params) => {
        this.token = params.get('token') ?? '';
        this.done.set(false);
        this.failure.set(undefined);
        this.check();
      });
  }

  /** What was refused is no longer there. */
  protected saisir(valeur: WritableSignal<string>, saisie: string) {
    if (this.failure() === 'mdp_refuse') this.failure.set(undefined);
    valeur.set(lireVisible(saisie));
  }

  protected async onSubmit(event: Event) {
    event.preventDefault();
    if (!this.isComplete() || this.pending()) return;
    this.pending.set(true);
    this.failure.set(undefined);
    const reset = { token: this.token, newPassword: this.newPassword() };
    const issue = await this.envois.envoyer({
      envoyer: () => from(this.provider.changerMotDePasse(reset)),
      refus: [406, 409, 417],
      lieu: '/connexion',
    });
    this.pending.set(false);
    this.done.set(issue?.etat === 'accepte');
    if (issue?.etat === 'refuse') this.onFailure(issue.refus);
    if (issue?.etat === 'inconnu') {
      this.failure.set('mdp_inconnu');
      this.check();
    }
  }

  private async check() {
    await this.presence.attendre(this.provider.checkResetToken(this.token)).catch((failure) => this.onFailure(failure));
  }

  private onFailure(failure: HttpErrorResponse) {
    if (EXPIRED.includes(failure.status)) {
      this.app.navigate(['/connexion/expired-token'], null, { replaceUrl: true });
    } else {
      this.failure.update((known) => known ?? (isPasswordRefused(failure) ? 'mdp_refuse' : 'service'));
    }
  }
}
