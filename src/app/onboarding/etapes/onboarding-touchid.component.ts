import { Component, inject, signal } from '@angular/core';
import { IdentityService } from '@app/core/biometrie';
import { AppareilService } from '@app/core/individu';
import { TradComponent } from '@app/shared/texte';
import { environment } from '@env';
import { CadreEtapeComponent } from './cadre-etape.component';

/** On a phone: biometrics in place of the password, from the next login on. */
@Component({
  selector: 'app-onboarding-touchid',
  imports: [CadreEtapeComponent, TradComponent],
  template: `<app-cadre-etape #cadre etape="touchid" tag="activation_biometrie" [titre]="textes + 'title'">
    <p sousTitre><trad [key]="textes + 'text'" /></p>
    <img class="centre" alt="" width="96" height="96" [src]="icon" />
    @if (failed()) {
      <p class="message message--erreur" role="alert"><trad key="onboarding#biometrie.echec" /></p>
    }
    <button type="button" class="bouton bouton--fort" [disabled]="pending()" (click)="answer(true, cadre)">
      @if (pending()) {
        <span class="roue" aria-hidden="true"></span>
      }
      <trad [key]="textes + 'button.continue'" />
    </button>
    <button type="button" class="bouton bouton--clair" [disabled]="pending()" (click)="answer(false, cadre)">
      <trad [key]="textes + 'button.cancel'" />
    </button>
  </app-cadre-etape>`,
  styles: `
    img {
      justify-self: center;
    }
  `,
})
export class OnboardingTouchidComponent {
  private readonly appareil = inject(AppareilService);

  protected readonly icon = `${environment.path.icon}touch.svg`;
  protected readonly textes = `onboarding#ui.page.onboarding.${inject(IdentityService).type()}.`;
  protected readonly pending = signal(false);
  protected readonly failed = signal(false);

  protected answer(biometrics: boolean, cadre: CadreEtapeComponent) {
    this.pending.set(true);
    this.failed.set(false);
    this.appareil.setBiometrics(biometrics).subscribe({
      next: () => cadre.continuer(),
      error: () => {
        this.pending.set(false);
        this.failed.set(true);
      },
    });
  }
}
