import { Component, computed, inject, input, type OnInit, signal } from '@angular/core';
import { Router } from '@angular/router';
import { Presence } from '@app/core/app/presence.service';
import { Envois } from '@app/core/envoi';
import { IndividuProvider } from '@app/core/individu/individu.provider';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { type Validation, ValidationDialogComponent } from '@app/shared/dialog/validation-dialog.component';
import { ReposComponent } from '@app/shared/flux/repos.component';
import { TradComponent } from '@app/shared/texte';
import { type EtapeOnboarding, getSujet } from '../etapes';
import { AppProvider } from '@app/core/app/app.provider';
import { OnboardingProvider } from '../onboarding.provider';

const QUITTER: Validation = {
  title: 'onboarding#quitter.titre',
  text: 'ui.modal.abandon',
  confirm: 'ui.button.quit',
};

/**
 * Stands around each step of a first use: what it asks, how much is left, and the ways on and out. What stands under the
 * question is given as `<p sousTitre>`.
 */
@Component({
  selector: 'app-cadre-etape',
  imports: [ReposComponent, TradComponent],
  template: `
    <main class="page">
      <header class="colonne colonne--serree">
        <p class="doux petit">
          <trad
            [key]="reste > 1 ? 'onboarding#etapes.reste' : 'onboarding#etapes.derniere'"
            [interpolation]="{ reste }"
          />
        </p>
        <h1><trad [key]="titre()" /></h1>
        <ng-content select="[sousTitre]" />
      </header>
      @if (failed()) {
        <p class="message message--attention" role="alert"><trad key="onboarding#etapes.suite_inconnue" /></p>
        <button type="button" class="bouton bouton--fort" (click)="continuer()">
          <trad key="ui.button.reessayer" />
        </button>
      } @else {
        <app-repos [isAttendu]="isAttendu()"><ng-content /></app-repos>
      }
      <p class="centre">
        <button type="button" class="bouton bouton--lien" (click)="quitter()"><trad key="ui.button.quit" /></button>
      </p>
    </main>
    <app-repos [isAttendu]="isAttendu()"><ng-content select="[pied]" /></app-repos>
  `,
})
export class CadreEtapeComponent implements OnInit {
  private readonly provider = inject(OnboardingProvider);
  private readonly app = inject(AppProvider);
  private readonly individu = inject(IndividuProvider);
  private readonly envois = inject(Envois);
  private readonly router = inject(Router);
  private readonly dialogs = inject(Dialogs);
  private readonly presence = inject(Presence);

  readonly etape = input.required<EtapeOnboarding>();
  readonly titre = input.required<string>();
  /** How the page is called in the measures. */
  readonly tag = input.required<string>();

  protected readonly reste = new Set(this.provider.etapes.map(getSujet)).size;
  protected readonly failed = signal(false);
  private readonly pending = signal(false);
  /** What the step has sent is on its way, or what follows it. */
  protected readonly isAttendu = computed(() => this.pending() || this.envois.isEnRoute());

  ngOnInit() {
    this.app.titre.set(this.titre());
    this.app.setTc_vars({ name: this.tag(), chapter1: 'onboarding', level2: 3 });
  }

  /** The step is done. */
  async continuer() {
    this.failed.set(false);
    this.pending.set(true);
    try {
      await this.presence.attendre(this.provider.finir(this.etape()));
      await this.provider.continuer();
    } catch {
      this.failed.set(true);
    } finally {
      this.pending.set(false);
    }
  }

  plusTard() {
    this.provider.reporter(this.etape());
    return this.provider.continuer();
  }

  /** A new address or number takes the place of the one that waits for its code, even when that can't be given up. */
  async ressaisir(etape: 'email' | 'mobile') {
    this.provider.aCorriger = this.individu.individu?.individuProfilDto;
    await this.presence.attendre(this.envois.envoyer(this.individu.cancelOperation(etape)));
    await this.app.navigate([`/accueil/${etape}`], { forceRedirect: true }, { replaceUrl: true });
  }

  protected async quitter() {
    if (await this.dialogs.open(ValidationDialogComponent, { data: QUITTER })) this.router.navigateByUrl('/logout');
  }
}
