/*
 * Shows a phone number as a link, with the opening hours below it. The number comes from the
 * employer in the store or, failing that, from the texts; the hours are a text whose key is chosen
 * by the edition and the employer. The constructor starts both loads, and the signals redraw the
 * parts as they arrive.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { ConfigState } from '@app/core/config';
import { EntrepriseState, GetEntrepriseRequest } from '@app/core/entreprise';
import { IndividuState } from '@app/core/individu';
import { getTelephone } from '@app/core/utils/telephone';
import { Store } from '@ngxs/store';
import { LexivoProvider } from '@vek/texts';
import { TradComponent } from '../texte';

/** A person to call, beside each refusal, block and doubt: `<app-telephone />`. */
@Component({
  selector: 'app-telephone',
  imports: [TradComponent],
  template: `
    <trad [key]="question()" />&ngsp;
    <a [href]="telephone().lien">{{ telephone().texte }}</a>
    <br />
    <!-- They come late: a message that holds them would be heard once more. -->
    <span class="petit doux" aria-live="off">
      @if (hasHeures()) {
        <trad
          [key]="'customer-service#component.customer-service.contact.tel.body-' + heures()"
          [interpolation]="{ ent: telephone().texte }"
        />
      } @else {
        &nbsp;
      }
    </span>
  `,
})
export class TelephoneComponent {
  private readonly lexivo = inject(LexivoProvider);
  private readonly store = inject(Store);
  private readonly edition = this.store.selectSignal(ConfigState.edition);
  private readonly entreprise = this.store.selectSignal(EntrepriseState.getEntrepriseIndividu);

  /** Why to call. */
  readonly question = input('ui.component.telephone.question');
  /**
   * An empty number falls back to the one in the texts as well, which is why this is `||` and not
   * `??`.
   */
  protected readonly telephone = computed(() => {
    const numero = this.entreprise()?.telephonePlateform || this.lexivo.translateText('ui.component.telephone.numero');
    return getTelephone(numero, this.lexivo.langue());
  });
  /** The number stands where little else may work: it does not wait for the hours. */
  protected readonly hasHeures = signal(false);
  /**
   * Hours set by the edition win over those of the employer. Without an employer, or with any
   * other time range, the key ends in "vam".
   */
  protected readonly heures = computed(
    () => this.edition().horaires ?? (this.entreprise()?.plageHorairePlateforme === 'Orange' ? 'vam-orange' : 'vam'),
  );

  constructor() {
    const idEntreprise = this.store.selectSnapshot(IndividuState.individu)?.idEntreprise;
    // A failed request is ignored: the number from the texts stays on the screen.
    if (idEntreprise) this.store.dispatch(new GetEntrepriseRequest(idEntreprise)).subscribe({ error: () => undefined });
    // When the texts fail to load, `hasHeures` stays false and the blank keeps the line in place,
    // so no raw key is shown.
    this.lexivo.loadNamespaces(['customer-service'], (error) => this.hasHeures.set(!error));
  }
}
