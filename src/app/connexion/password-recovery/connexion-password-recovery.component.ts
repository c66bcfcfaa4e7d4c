import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, signal, type TemplateRef, viewChild } from '@angular/core';
import { MatDialogModule } from '@angular/material/dialog';
import { RouterLink } from '@angular/router';
import { Presence } from '@app/core/app/presence.service';
import { Envois } from '@app/core/envoi';
import { type ForgottenPasswordSent } from '@app/core/security';
import { lireIdentifiant } from '@app/core/utils/chiffres';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { TradComponent } from '@app/shared/texte';
import { SubnavComponent } from '@app/shared/page/subnav.component';
import { isInhabituel } from '@vek/common';
import { ConnexionFrameComponent } from '../frame/connexion-frame.component';
import { AppProvider } from '@app/core/app/app.provider';
import { ConnexionProvider } from '../connexion.provider';

/** A new password: by a link sent to the saver, else by a letter. */
@Component({
  selector: 'app-connexion-password-recovery',
  imports: [ConnexionFrameComponent, MatDialogModule, NgTemplateOutlet, RouterLink, SubnavComponent, TradComponent],
  templateUrl: './connexion-password-recovery.component.html',
})
export class ConnexionPasswordRecoveryComponent {
  private readonly provider = inject(ConnexionProvider);
  private readonly app = inject(AppProvider);
  private readonly dialogs = inject(Dialogs);
  private readonly envois = inject(Envois);
  private readonly presence = inject(Presence);

  protected readonly navInformation = {
    text: { key: 'connexion#connexion.recuperer-mdp-titre' },
  };
  protected readonly tcc = computed(() => this.provider.configuration()?.tcc);
  protected readonly isStep1 = signal(true);
  protected readonly saisie = signal(this.provider.login);
  protected readonly id = computed(() => lireIdentifiant(this.saisie()));
  protected readonly isEmail = computed(() => this.id().includes('@'));
  protected readonly isInhabituel = computed(() => isInhabituel(this.id()));
  protected readonly codePostal = signal('');
  protected readonly pending = signal(false);
  /** No link could be sent: a letter can be asked for all the same. */
  protected readonly failed = signal(false);
  /** Where the link was sent, all but the ends masked. */
  protected readonly sentTo = signal<ForgottenPasswordSent>({});
  protected readonly isPostcode = computed(() => /^[\p{L}\d][\p{L}\d-]*$/u.test(lireIdentifiant(this.codePostal())));
  protected readonly isInconnu = signal(false);
  private token = '';

  private readonly confirmation = viewChild.required<TemplateRef<unknown>>('confirmation');
  private readonly failure = viewChild.required<TemplateRef<unknown>>('failure');
  private readonly success = viewChild.required<TemplateRef<unknown>>('success');

  constructor() {
    this.tag('saisie_formulaire');
  }

  private tag(name: string) {
    this.app.setTc_vars({ name, chapter1: 'pass_oublie', level2: 3 });
  }

  /** The next step opens for unknown identifiers too: nobody learns here which ones exist. */
  protected async confirmStep1(event: Event) {
    event.preventDefault();
    if (!this.id() || this.isEmail() || this.pending()) return;
    this.pending.set(true);
    this.failed.set(false);
    try {
      this.sentTo.set(await this.presence.attendre(this.provider.resetForgottenPwd(this.id())));
      this.demanderCourrier();
    } catch {
      this.failed.set(true);
    } finally {
      this.pending.set(false);
    }
  }

  protected demanderCourrier() {
    this.isStep1.set(false);
    this.tag('saisie_codepostal');
  }

  protected async confirmStep2(event: Event) {
    event.preventDefault();
    if (!this.isPostcode() || this.pending()) return;
    await this.attempt(async () => {
      this.token = await this.presence.attendre(this.provider.getForgottenPwd(this.id(), this.codePostal()));
      this.dialogs.open(this.confirmation());
    });
  }

  protected async validateSendingPasswordByPost() {
    if (this.pending()) return;
    await this.attempt(async () => {
      const issue = await this.envois.envoyer({
        envoyer: () => this.provider.sendForgottenPwdByPost(this.token),
        refus: [400, 404, 410],
        lieu: '',
      });
      if (!issue) return;
      if (issue.etat === 'refuse') throw issue.refus;
      await this.dialogs.closeAll();
      // Without an answer the letter may be on its way: a second one would make its password useless.
      this.isInconnu.set(issue.etat === 'inconnu');
      // The dialog may close because the saver goes to another page.
      this.presence.attendre(this.dialogs.open(this.success())).then(() => this.cancel());
      if (issue.etat === 'accepte') this.tag('validation_envoi_courrier');
    });
  }

  private async attempt(step: () => Promise<void>) {
    this.pending.set(true);
    try {
      await step();
    } catch {
      await this.dialogs.closeAll();
      this.dialogs.open(this.failure());
      this.tag('contact');
    } finally {
      this.pending.set(false);
    }
  }

  protected cancel() {
    this.provider.login = this.id();
    this.app.navigate(['/connexion/password']);
  }
}
