import { computed, inject, Injectable } from '@angular/core';
import { getCompte } from '@app/core/individu/comptes';
import { attendEpargnant, DemandesState, getDemandesParActivite } from '@app/core/demandes';
import { IndividuState } from '@app/core/individu';
import { isPreuveReservee } from '@app/core/individu/preuve';
import { AuthState, hasDroit } from '@app/core/security';
import { masquerIban } from '@app/core/utils/iban';
import { Store } from '@ngxs/store';

/** The account on which money arrives, as an order needs to know it. */
@Injectable({ providedIn: 'root' })
export class ComptePaiementService {
  private readonly store = inject(Store);
  private readonly individu = this.store.selectSignal(IndividuState.individu);
  private readonly demandes = this.store.selectSignal(DemandesState.getDemandes);

  readonly compte = computed(() => getCompte(this.individu(), 'VIR'));
  private readonly session = this.store.selectSignal(AuthState.authentication);
  private readonly isPreuveReservee = this.store.selectSignal(isPreuveReservee);
  /** As it can be recognised; empty without one. */
  readonly masque = computed(() => masquerIban(this.compte()?.iban ?? ''));
  /** A cheque needs an address: without either, the money has nowhere to go. The reason, as a text's key. */
  readonly manque = computed(() => {
    const { codePostal, ville } = this.individu()?.adressePrincipaleDto ?? {};
    return this.compte() || codePostal || ville ? '' : 'ui.component.compte_ou_cheque.manque';
  });
  private readonly changements = computed(() => getDemandesParActivite(this.demandes() ?? []));
  /** It is there, and nobody knows whether it was checked. */
  readonly isInconnu = computed(() => !!this.compte() && !this.demandes());
  /** It is there, and not checked yet. */
  readonly isEnChangement = computed(() => !!this.compte() && !!this.changements().ibanVirement);
  /** It waits for documents from the saver. */
  readonly isSansPapiers = computed(() => !!this.compte() && attendEpargnant(this.changements().ibanVirement));
  /** Whether this session may give another one: an advisor may not, and nobody while it is being checked. */
  readonly isModifiable = computed(
    () =>
      hasDroit(this.session(), 'iban.controler') &&
      !this.isPreuveReservee() &&
      (!this.isEnChangement() || this.isSansPapiers()),
  );
  /** There is none, nor on its way, and this session may add one: that comes before a cheque. */
  readonly isAAjouter = computed(() => !this.compte() && !this.changements().ibanVirement && this.isModifiable());
  /** There was none before it, so money waits until it is checked. Absent where nobody knows. */
  readonly isPremier = this.store.selectSignal(IndividuState.isPremierCompte);
  /** Letters come back from the address: a cheque may not get there. */
  readonly isAdresseDouteuse = computed(() => this.individu()?.estNPAIIndividu === 'Y');
  /** How far the change of the address is, as `DemandeObj` tells it. */
  readonly adresseEnChangement = computed(() => this.changements().adresseIndividu?.state);
}
