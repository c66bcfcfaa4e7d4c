import { type HttpErrorResponse } from '@angular/common/http';
import { Component, computed, inject, signal } from '@angular/core';
import { ActivatedRoute, RouterLink } from '@angular/router';
import { TradComponent } from '@app/shared/texte';
import { SubnavComponent } from '@app/shared/page/subnav.component';
import { ConnexionFrameComponent } from '../frame/connexion-frame.component';
import { ConnexionProvider } from '../connexion.provider';

/** Finds a lost identifier. With the token of the mailed link it is shown, without one it is sent by mail. */
@Component({
  selector: 'app-connexion-login-recovery',
  imports: [ConnexionFrameComponent, RouterLink, SubnavComponent, TradComponent],
  templateUrl: './connexion-login-recovery.component.html',
})
export class ConnexionLoginRecoveryComponent {
  private readonly provider = inject(ConnexionProvider);
  private readonly route = inject(ActivatedRoute);

  protected readonly navInformation = {
    text: { key: 'connexion#ui.page.connexion.identifiant_oublie' },
  };
  protected readonly tcc = computed(() => this.provider.configuration()?.tcc);
  protected readonly fields = [
    { name: 'nom', autocomplete: 'family-name' },
    { name: 'prenom', autocomplete: 'given-name' },
    { name: 'codePostal', autocomplete: 'postal-code' },
  ] as const;
  protected readonly person = signal({ nom: '', prenom: '', codePostal: '' });
  /** An address abroad has no postal code. */
  protected readonly isComplete = computed(() => !!this.person().nom.trim() && !!this.person().prenom.trim());
  protected readonly pending = signal(false);
  protected readonly failure = signal<'introuvable' | 'service' | undefined>(undefined);
  /** Found: the identifier itself, or the empty text when it was sent. */
  protected readonly login = signal<string | undefined>(undefined);

  protected change(field: 'nom' | 'prenom' | 'codePostal', value: string) {
    this.person.update((person) => ({ ...person, [field]: value }));
  }

  protected async onSubmit(event: Event) {
    event.preventDefault();
    if (!this.isComplete() || this.pending()) return;
    this.pending.set(true);
    this.failure.set(undefined);
    try {
      // A phone may follow a second link while this page is open.
      const token = this.route.snapshot.queryParamMap.get('token') ?? undefined;
      const { login = '' } = await this.provider.getForgottenLogin({ ...this.person(), token });
      this.login.set(login);
      this.provider.login = login;
    } catch (failure) {
      this.failure.set((failure as HttpErrorResponse).status === 404 ? 'introuvable' : 'service');
    } finally {
      this.pending.set(false);
    }
  }
}
