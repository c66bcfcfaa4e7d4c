import { Component, inject, signal } from '@angular/core';
import { Envois } from '@app/core/envoi';
import { AppareilService } from '@app/core/individu';
import { type Droit } from '@app/core/security';
import { CloneurPermDirective } from '@app/shared/page/cloneur-perm.directive';
import { TradComponent } from '@app/shared/texte';
import { deviceStorage } from '@vek/common';
import { getNomAppareil } from '@app/core/individu/nom-appareil';
import { CadreEtapeComponent } from './cadre-etape.component';
import { AppProvider } from '@app/core/app/app.provider';
import { OnboardingProvider } from '../onboarding.provider';

/** Whether the saver trusts the device in use, and how it is called. */
@Component({
  selector: 'app-onboarding-devices',
  imports: [CadreEtapeComponent, CloneurPermDirective, TradComponent],
  template: `<app-cadre-etape
    #cadre
    etape="devices"
    tag="validate_terminal"
    [titre]="'onboarding#appareil.titre.' + titleChoice()"
  >
    <p sousTitre><trad key="onboarding#appareil.texte" /></p>
    <form class="carte formulaire" (submit)="answer($event, cadre, true)">
      <div class="champ">
        <label for="nomTerminal"><trad key="onboarding#appareil.nom" /></label>
        <input
          id="nomTerminal"
          autocomplete="off"
          maxlength="50"
          [appCloneurPerm]="droits"
          [value]="nomTerminal()"
          (input)="nomTerminal.set($any($event.target).value)"
        />
      </div>
      <button class="bouton bouton--fort" [appCloneurPerm]="droits" [disabled]="pending()">
        @if (pending()) {
          <span class="roue" aria-hidden="true"></span>
        }
        <trad key="onboarding#appareil.oui" />
      </button>
      <button
        type="button"
        class="bouton bouton--clair"
        [appCloneurPerm]="droits"
        [disabled]="pending()"
        (click)="answer($event, cadre, false)"
      >
        <trad key="onboarding#appareil.non" />
      </button>
      <button type="button" class="bouton bouton--lien" [disabled]="pending()" (click)="answer($event, cadre)">
        <trad key="onboarding#appareil.plus_tard" />
      </button>
    </form>
  </app-cadre-etape>`,
})
export class OnboardingDevicesComponent {
  private readonly app = inject(AppProvider);
  private readonly provider = inject(OnboardingProvider);
  private readonly appareil = inject(AppareilService);
  private readonly envois = inject(Envois);
  private readonly device = this.appareil.courant!;

  protected readonly droits: readonly Droit[] = ['terminaux.modifier'];
  protected readonly nomTerminal = signal(getNomAppareil(this.device));
  /** Whether somebody has answered on this device before. */
  protected readonly titleChoice = signal<'new' | 'old'>('new');
  protected readonly pending = signal(false);

  constructor() {
    deviceStorage.get('uuid').then((uuid) => this.titleChoice.set(uuid ? 'old' : 'new'));
  }

  /** Without `isConfiance` the saver is asked another time. An answer that can't be recorded keeps nobody here. */
  protected async answer(event: Event, cadre: CadreEtapeComponent, isConfiance?: boolean) {
    event.preventDefault();
    if (this.pending()) return;
    this.pending.set(true);
    const { id, uuid, terminalDeConfiance } = this.device;
    const nomTerminal = this.nomTerminal().trim() || getNomAppareil(this.device);
    if (isConfiance === undefined) this.provider.ignoreDevice();
    const issue = await this.envois.envoyer(this.appareil.modifier({ id, nomTerminal, isConfiance }));
    if (issue?.etat === 'accepte') {
      if (terminalDeConfiance == null) deviceStorage.set('uuid', uuid);
    } else if (issue) {
      this.provider.ignoreDevice();
      if (isConfiance !== undefined) this.app.showSnackBar({ message: 'onboarding#appareil.echec' });
    }
    if (issue) cadre.continuer();
  }
}
