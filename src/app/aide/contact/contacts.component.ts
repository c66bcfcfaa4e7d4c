/*
 * Shows the ways to reach customer service on one card, drawn from store signals. The message
 * button depends on `hasMessagerie`, while the telephone is there in each case. The postal part
 * appears for savings with an address, for insured savers, or for both; with both, each address
 * gets a line naming its keeper.
 */
import { Component, computed, inject } from '@angular/core';
import { ConfigState } from '@app/core/config';
import { EntrepriseState } from '@app/core/entreprise';
import { IndividuState } from '@app/core/individu';
import { getLignesAdresse } from '@app/core/individu/adresse';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { LexivoDirective, TradComponent } from '@app/shared/texte';
import { Store } from '@ngxs/store';
import { EcrireComponent } from '../messagerie/ecrire.component';

/** How to reach customer service: by message, by telephone, by post. */
@Component({
  selector: 'app-contacts',
  imports: [EcrireComponent, LexivoDirective, TelephoneComponent, TradComponent],
  template: `<ng-container *lexivo="'customer-service'">
    <h2><trad key="customer-service#component.customer-service.contact.title.intro" /></h2>
    @if (peutEcrire()) {
      <p><trad key="customer-service#component.customer-service.contact.secure-mail.intro1" /></p>
      <div><app-ecrire style="clair" /></div>
    }
    <p><app-telephone /></p>
    @if (adresse() || isAssure()) {
      <strong><trad key="customer-service#component.customer-service.contact.mail.title1" /></strong>
      @if (adresse(); as adresse) {
        <p>
          @if (isAssure()) {
            <trad key="customer-service#component.customer-service.contact.mail.vek" /><br />
          }
          {{ adresse }}
        </p>
      }
      @if (isAssure()) {
        <p>
          @if (adresse()) {
            <trad key="customer-service#component.customer-service.contact.mail.per" /><br />
          }
          <trad [key]="'customer-service#component.customer-service.contact.' + edition().adresseAssureur" />
        </p>
      }
      <p class="petit doux">
        <trad key="customer-service#component.customer-service.contact.mail.body" />
      </p>
    }
  </ng-container>`,
  host: { class: 'carte formulaire' },
})
export class ContactsComponent {
  private readonly store = inject(Store);
  private readonly individu = this.store.selectSignal(IndividuState.individu);
  /**
   * Its `adresseAssureur` ends the text key of the insurer's address, which is thus a text of the
   * edition and not part of the saver's data.
   */
  protected readonly edition = this.store.selectSignal(ConfigState.edition);

  protected readonly peutEcrire = this.store.selectSignal(EntrepriseState.hasMessagerie);
  /** The insurer keeps the retirement contracts. */
  protected readonly isAssure = computed(() => !!this.individu()?.estIndividuPER);
  /** The keeper of the savings plans. */
  protected readonly adresse = computed(() => {
    // Until the individu is there, both are undefined and the address is empty.
    const { estIndividuVEK, organisationTCCPDto } = this.individu() ?? {};
    // The empty string is falsy, so the template leaves this address out, and the whole postal
    // part too when there is no insurer.
    if (!estIndividuVEK) return '';
    const { libelle, adresse } = organisationTCCPDto ?? {};
    // Missing parts are dropped before the join, so no stray commas appear. The name `Teneur`, the
    // street `1 quai Neuf`, `75999`, `Paris` and `France` give `Teneur, 1 quai Neuf, 75999 Paris,
    // France`.
    return [libelle, ...getLignesAdresse(adresse), adresse?.pays].filter(Boolean).join(', ');
  });
}
