import { Component, inject } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { ConfigProvider } from '@app/core/config/config.provider';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { ChargeComponent } from '@app/shared/page/charge.component';
import { CloneurPermDirective } from '@app/shared/page/cloneur-perm.directive';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { SimulateurProvider } from './simulateur.provider';
import { AppProvider } from '@app/core/app/app.provider';

/** The partner's site sends the saver here to have an analysis verified. */
@Component({
  selector: 'app-verification',
  imports: [ChargeComponent, CloneurPermDirective, FormatPipe, TelephoneComponent, TradComponent],
  template: `
    <app-charge [charger]="simulateur.charger">
      <ng-template>
        @let acces = simulateur.accesVerification();
        @if (!isValide || !acces) {
          <p class="message message--info">
            <trad
              [key]="
                'simulateur#ui.page.simulateur_retraite.verification.' + (isValide ? 'impossible' : 'lien_invalide')
              "
            />
          </p>
          <app-telephone />
        } @else {
          <section class="carte formulaire">
            <p><trad key="simulateur#ui.page.simulateur_retraite.verification.texte" /></p>
            <p class="doux">
              <trad
                [key]="'simulateur#ui.page.simulateur_retraite.verification.acces_' + acces"
                [interpolation]="{ prix: simulateur.prixVerification() | format: 'amount' }"
              />
            </p>
            @if (simulateur.failed()) {
              <p class="message message--erreur" role="alert">
                <trad key="simulateur#ui.page.simulateur_retraite.main_page.erreur" />
              </p>
            }
            <button
              type="button"
              class="bouton bouton--fort"
              [appCloneurPerm]="['indSimulRetraite.creer']"
              [disabled]="simulateur.pending()"
              (click)="acces === 'payant' ? payer() : ouvrir()"
            >
              <trad
                [key]="
                  'simulateur#ui.page.simulateur_retraite.verification.' + (acces === 'payant' ? 'payer' : 'bouton')
                "
              />
            </button>
          </section>
        }
      </ng-template>
    </app-charge>
  `,
  host: { class: 'colonne' },
})
export class VerificationComponent {
  private readonly router = inject(Router);
  protected readonly simulateur = inject(SimulateurProvider);

  private readonly lien = (({ queryParamMap }) => ({
    service: queryParamMap.get('service') ?? '',
    returnUrl: queryParamMap.get('returnUrl') ?? '',
    token: queryParamMap.get('token') ?? '',
  }))(inject(ActivatedRoute).snapshot);
  /** The saver's data and the link's token go to a partner only. */
  protected readonly isValide =
    Object.values(this.lien).every(Boolean) && inject(ConfigProvider).isPartner(this.lien.returnUrl);

  constructor() {
    this.simulateur.failed.set(false);
    inject(AppProvider).setTc_vars({ name: 'verification', chapter1: 'simuler_retraite', level2: 5 });
  }

  /** The link has served: its address does not stay. */
  protected async ouvrir() {
    if (await this.simulateur.verifier(this.lien)) this.router.navigate(['/simuler-retraite'], { replaceUrl: true });
  }

  /** The link waits for the payment. */
  protected payer() {
    this.simulateur.paiement.repondre({ lien: this.lien });
    this.router.navigate(['/simuler-retraite/optimisation-er'], { replaceUrl: true });
  }
}
