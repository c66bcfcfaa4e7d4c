import { Component, inject, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { Envois } from '@app/core/envoi';
import { LexivoDirective, TradComponent } from '@app/shared/texte';
import { AccordComponent } from '@app/shared/flux/accord.component';
import { ReposComponent } from '@app/shared/flux/repos.component';
import { AttenteComponent } from '@app/shared/page/attente.component';
import { CloneurPermDirective } from '@app/shared/page/cloneur-perm.directive';
import { SubnavComponent } from '@app/shared/page/subnav.component';
import { IndividuWesaveService } from './individu-wesave.service';
import { WesaveService } from './wesave.service';
import { AppProvider } from '@app/core/app/app.provider';
import { Presence } from '@app/core/app/presence.service';
import { IndividuProvider } from '@app/core/individu/individu.provider';

/** The saver's consent to share data with the account-aggregation partner. */
@Component({
  selector: 'kiv-wesave-consentement',
  imports: [
    AccordComponent,
    AttenteComponent,
    CloneurPermDirective,
    LexivoDirective,
    ReposComponent,
    SubnavComponent,
    TradComponent,
  ],
  template: `<ng-container *lexivo="'dashboard'">
    <main class="page">
      <app-subnav [navInfo]="navInformation" />
      <p><trad key="dashboard#dashboard.wesave.text" /></p>
      <form class="carte formulaire" (submit)="onSubmit($event)">
        <app-repos [isAttendu]="pending()"
          ><app-accord texte="dashboard#dashboard.wesave.label.checkbox" [(donne)]="consent"
        /></app-repos>
        <p class="doux petit"><trad key="dashboard#dashboard.wesave.label.data" /></p>
        <app-attente erreur="dashboard#dashboard.wesave.erreur" [de]="consentement" [hauteur]="48" />
        @if (failed()) {
          <p class="message message--erreur" role="alert"><trad key="ui.page.error.generic" /></p>
        }
        <button
          class="bouton bouton--fort"
          [appCloneurPerm]="['individuOperation.valider']"
          [disabled]="!consent() || !consentement.hasValue() || pending()"
        >
          <trad key="ui.button.continuer" />
        </button>
      </form>
    </main>
  </ng-container>`,
})
export class WesaveConsentementComponent {
  private readonly app = inject(AppProvider);
  private readonly individu = inject(IndividuProvider);
  private readonly partenaire = inject(WesaveService);
  private readonly envois = inject(Envois);
  private readonly presence = inject(Presence);
  protected readonly navInformation = { text: { key: 'dashboard#dashboard.wesave.title' } };
  protected readonly consent = signal(false);
  protected readonly pending = signal(false);
  protected readonly failed = signal(false);
  private readonly wesave = inject(IndividuWesaveService);
  protected readonly consentement = rxResource({ stream: () => this.wesave.getConsentementWesave() });

  protected async onSubmit(event: Event) {
    event.preventDefault();
    const consentement = this.consentement.hasValue() && this.consentement.value();
    if (!this.consent() || !consentement || this.pending()) return;
    this.pending.set(true);
    this.failed.set(false);
    let isEnregistre = false;
    const ouverture = this.partenaire.gotoWesave(async () => {
      const issue = await this.envois.envoyer(this.individu.updateConsentements({ ...consentement, statut: true }));
      if (issue) this.failed.set(issue.etat !== 'accepte');
      return (isEnregistre = issue?.etat === 'accepte');
    });
    await this.presence.attendre(ouverture);
    this.pending.set(false);
    // Where the partner's site did not open, the home has a button that opens it.
    if (isEnregistre) this.app.navigate(['/dashboard']);
  }
}
