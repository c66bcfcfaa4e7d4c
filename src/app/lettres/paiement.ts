import { computed, inject } from '@angular/core';
import { type EffetOrdre } from '@app/core/flux';
import { getArrivee } from '@app/core/operation';
import { ComptePaiementService } from '@app/shared/identite/iban/compte-paiement.service';
import { type Lettre } from './lettre';

/** Where money arrives that a letter pays out. */
export class PaiementLettre {
  private readonly service = inject(ComptePaiementService);
  readonly isEnChangement = this.service.isEnChangement;
  readonly isModifiable = this.service.isModifiable;

  constructor(
    private readonly lettre: Lettre,
    /** Something is paid out, and not by the employer. */
    readonly isDu: () => boolean,
  ) {}

  /** On the account, else by cheque. */
  readonly arrivee = computed(() => {
    const libelle = this.service.masque();
    return { type: libelle ? ('compte' as const) : ('cheque' as const), libelle };
  });
  /** The employer may pay it itself, which could not be asked for. The letter's deadline runs: its answer does not wait. */
  readonly inconnus = computed(() =>
    this.isDu() && !this.lettre.options() ? ['bulletin#bulletin.paiement.options_inconnues'] : [],
  );
  /** Not every employer's money comes by cheque: an account is needed then. */
  readonly isCompteRequis = computed(() => !this.service.compte() && this.lettre.options()?.cheque === false);
  readonly isCheque = computed(() => this.isDu() && !this.service.compte() && !this.isCompteRequis());
  /** Why it can't be paid out, as a text's key. */
  readonly raison = computed(() => {
    if (!this.isDu()) return '';
    return this.isCompteRequis() ? 'bulletin#bulletin.paiement.compte_requis' : this.service.manque();
  });
  /** Asked for unless the account is there and stays as it is. */
  readonly pages = computed(() =>
    this.isDu() && (!this.service.compte() || this.isEnChangement()) ? [this.lettre.adresse('reglement')] : [],
  );
  /** It waits for the saver's birth data. */
  readonly isRetenu = computed(() => this.isDu() && !!this.lettre.isRetenue());
  /** Nobody can tell when money arrives that waits for a check, of the saver or of a new account. */
  private readonly isAttendu = computed(() => this.lettre.isRetenue() !== false || this.isEnChangement());
  readonly isSansJour = computed(() => this.isDu() && this.isAttendu());
  /** When savings that are sold first arrive, told before the saver asks for any; absent where nobody knows it. */
  readonly dates = computed((): EffetOrdre['dates'] => {
    const { reglement } = this.lettre.jours() ?? {};
    if (!reglement || this.isAttendu()) return undefined;
    return { paiement: this.lettre.limite(), arrivee: getArrivee(reglement) };
  });
}
