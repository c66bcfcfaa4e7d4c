import { Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import { ConfigProvider } from '@app/core/config/config.provider';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { EmpechementComponent } from '@app/shared/operation/empechement.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { type LienVerification, SimulateurProvider } from './simulateur.provider';

const VERIFICATION = 'simulateur#ui.page.simulateur_retraite.verification.';

/** The partner's site sends the saver here to have an analysis verified. */
@Component({
  selector: 'app-verification',
  imports: [EmpechementComponent, EtapeComponent, FormatPipe, TradComponent],
  template: `@if (obstacle(); as obstacle) {
      <app-empechement><trad [key]="obstacle" /></app-empechement>
    } @else {
      <app-etape
        [chemin]="acces() === 'payant' ? simulateur.cheminVerification : undefined"
        retour="/simuler-retraite"
        sortie="/simuler-retraite"
        titre="simulateur#ui.page.simulateur_retraite.verification.titre"
        [tag]="tag"
        [raison]="simulateur.raison"
        [pending]="simulateur.pending()"
        [action]="acces() === 'payant' ? 'ui.button.continuer' : texte + 'bouton'"
        (suivant)="continuer()"
      >
        <section class="carte">
          <p><trad [key]="texte + 'texte'" /></p>
          <p class="doux">
            <trad
              [key]="texte + 'acces_' + acces()"
              [interpolation]="{ prix: simulateur.prixVerification() | format: 'amount' }"
            />
          </p>
        </section>
        @if (simulateur.failed()) {
          <p class="message message--erreur" role="alert">
            <trad key="simulateur#ui.page.simulateur_retraite.main_page.erreur" />
          </p>
        }
      </app-etape>
    }`,
})
export class VerificationComponent {
  private readonly router = inject(Router);
  protected readonly simulateur = inject(SimulateurProvider);
  protected readonly tag = { name: 'verification', chapter1: 'simuler_retraite', level2: 5 };
  protected readonly texte = VERIFICATION;

  private readonly config = inject(ConfigProvider);
  private readonly query = toSignal(inject(ActivatedRoute).queryParamMap, { requireSync: true });
  private readonly lien = computed((): LienVerification => {
    const lire = (nom: string) => this.query().get(nom) ?? '';
    const [service, returnUrl] = [lire('service'), lire('returnUrl')];
    // The address has lost it when the saver comes back from the payment, and loads the page anew.
    const { lien } = this.simulateur.paiement.reponses();
    const garde = lien?.service === service && lien.returnUrl === returnUrl ? lien.token : '';
    return { service, returnUrl, token: lire('token') || garde };
  });
  /** The saver's data and the link's token go to a partner only. */
  private readonly isValide = computed(
    () => Object.values(this.lien()).every(Boolean) && this.config.isPartner(this.lien().returnUrl),
  );

  protected readonly acces = this.simulateur.accesVerification;
  protected readonly obstacle = computed(() => {
    if (!this.isValide()) return `${VERIFICATION}lien_invalide`;
    return this.acces() ? '' : `${VERIFICATION}impossible`;
  });

  constructor() {
    this.simulateur.failed.set(false);
  }

  /** Opens a verification, or first the page that pays it. A link that has served does not stay in the address. */
  protected async continuer() {
    if (this.acces() === 'payant') {
      this.simulateur.paiement.repondre({ lien: this.lien() });
      await this.router.navigateByUrl('/simuler-retraite/optimisation-er', { replaceUrl: true });
    } else if (await this.simulateur.verifier(this.lien())) {
      await this.router.navigateByUrl('/simuler-retraite', { replaceUrl: true });
    }
  }
}
