import { afterNextRender, Component, inject, input, output, signal } from '@angular/core';
import { getLinkTessaroCb, getScriptTessaroCb } from '@app/core/utils/scripts';
import { LexivoState } from '@vek/texts';
import { type AccesCarte } from '@app/core/versement/presta-cb.service';
import { Store } from '@ngxs/store';
import { TradComponent } from '@app/shared/texte';
import { isSure } from '@app/shared/paiement/formulaire-carte';

/** The vendor's client, once its script is there. */
interface Krypton {
  setFormConfig(config: object): Promise<unknown>;
  onSubmit(callback: (answer: { clientAnswer?: { orderStatus?: string } }) => void): Promise<unknown>;
}

const STATIC = '/static/js/krypton-client/V4.0';

/**
 * The card form of the vendor inside our page; we never see what is typed there. However it ended, only the payment read
 * anew says whether it is paid. Draw it on a page that `reloadUneFois` has just loaded.
 */
@Component({
  selector: 'app-carte-embarquee',
  imports: [TradComponent],
  template: `
    @if (etat() === 'echec') {
      <p class="message message--erreur" role="alert"><trad key="ui.component.carte.erreur" /></p>
      <button type="button" class="bouton bouton--clair" (click)="open()"><trad key="ui.button.reessayer" /></button>
    }
    @if (etat() === 'attente') {
      <div class="attente" style="height: 180px" aria-busy="true"></div>
    }
    <div [hidden]="etat() !== 'pret'">
      <div id="paymentForm" class="kr-embedded" [attr.kr-language]="lang" [attr.kr-form-token]="acces().formToken">
        <div class="kr-pan"></div>
        <div class="kr-expiry"></div>
        <div class="kr-security-code"></div>
        <button type="button" class="kr-payment-button"><trad key="ui.component.carte.payer" /></button>
        <div class="kr-form-error"></div>
      </div>
    </div>
  `,
})
export class CarteEmbarqueeComponent {
  readonly acces = input.required<AccesCarte>();
  /** Whether the vendor says that it is paid. */
  readonly fini = output<boolean>();

  protected readonly lang = inject(Store).selectSnapshot(LexivoState.activeLng);
  /** Before the vendor's script has drawn the form, its button does nothing. */
  protected readonly etat = signal<'attente' | 'pret' | 'echec'>('attente');

  constructor() {
    afterNextRender(() => this.open());
  }

  protected async open() {
    this.etat.set('attente');
    try {
      const client = await this.load();
      await client.onSubmit(({ clientAnswer }) => this.fini.emit(clientAnswer?.orderStatus === 'PAID'));
      await client.setFormConfig({});
      this.etat.set('pret');
    } catch {
      this.etat.set('echec');
    }
  }

  private async load(): Promise<Krypton> {
    const { tessaroUrl, tessaroPublicKey } = this.acces();
    const url = tessaroUrl.replace(/\/+$/, '') + STATIC;
    if (!isSure(url) || !/^\d{2,8}:\S+$/.test(tessaroPublicKey)) throw new Error('No card form there');
    await getScriptTessaroCb(`${url}/stable/kr-payment-form.min.js`, tessaroPublicKey);
    // Only how it looks.
    await Promise.allSettled([
      getLinkTessaroCb(`${url}/ext/material-reset.css`),
      getScriptTessaroCb(`${url}/ext/material.js`, ''),
    ]);
    const { KR } = window as { KR?: Krypton };
    if (!KR) throw new Error('The card form did not start');
    return KR;
  }
}
