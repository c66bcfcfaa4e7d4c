import { computed, inject } from '@angular/core';
import { type EffetOrdre } from '@app/core/flux';
import { getArrivee, isVerifieAvant } from '@app/core/operation';
import { isRetraitBloque } from '@app/core/operation/ordres-ouverts';
import { isEtranger } from '@app/core/utils/iban';
import { ComptePaiementService } from '@app/shared/identite/iban/compte-paiement.service';
import { Store } from '@ngxs/store';
import { type Lettre } from './lettre';

/** Where money arrives that a letter pays out. */
export class PaiementLettre {
  private readonly service = inject(ComptePaiementService);
  private readonly isRetraitBloque = inject(Store).selectSignal(isRetraitBloque);
  readonly isEnChangement = this.service.isEnChangement;
  readonly isModifiable = this.service.isModifiable;

  constructor(
    private readonly lettre: Lettre,
    /** Something is paid out, and not by the employer. */
    readonly isDu: () => boolean,
  ) {}

  /** The employer may pay a bonus itself. */
  private readonly isPayeurInconnu = computed(() => this.lettre.page === 'prime' && !this.lettre.options());
  /**
   * Who pays, or whether cheques are sent, could not be asked for. The letter's deadline runs: its answer does not wait.
   */
  readonly isInconnu = computed(
    () => this.isDu() && (this.isPayeurInconnu() || (!this.lettre.options() && !this.service.compte())),
  );
  /** On the account, else by cheque. */
  readonly mode = computed(() => (this.service.masque() ? 'VIROUT' : 'CHQOUT'));
  readonly arrivee = computed(() => {
    if (this.isInconnu()) return { type: 'recu' as const, libelle: '' };
    return {
      type: this.mode() === 'VIROUT' ? ('compte' as const) : ('cheque' as const),
      libelle: this.service.masque(),
    };
  });
  /** Not every employer's money comes by cheque: an account is needed then. */
  readonly isCompteRequis = computed(() => !this.service.compte() && this.lettre.options()?.cheque === false);
  /** As money of this letter would leave. */
  private readonly isParCheque = computed(
    () => !this.service.compte() && !!this.lettre.options() && !this.isCompteRequis(),
  );
  readonly isCheque = computed(() => this.isDu() && this.isParCheque());
  /** Why it can't be paid out, as a text's key. */
  readonly raison = computed(() => {
    if (!this.isDu() || this.isPayeurInconnu()) return '';
    return this.isCompteRequis() ? 'bulletin#bulletin.paiement.compte_requis' : this.service.manque();
  });
  /** Asked for unless the account is there: of a new one, as long as its documents are missing. */
  readonly pages = computed(() =>
    this.isDu() && (!this.service.compte() || this.service.isSansPapiers()) ? [this.lettre.adresse('reglement')] : [],
  );
  /** It waits for the saver's birth data. */
  readonly isRetenu = computed(() => this.isDu() && !!this.lettre.isRetenue());
  /** Nobody knows whether it does. */
  readonly isArriveeInconnue = computed(() => this.isDu() && this.lettre.isRetenue() === undefined);
  /** Savings that fall due are in the account, which an opposition holds. A bonus is not. */
  private readonly isCompteOppose = computed(() => this.lettre.page === 'amed' && this.isRetraitBloque());
  readonly isOppose = computed(() => this.isDu() && this.isCompteOppose());
  /** Nobody knows whether the account is checked by the day of the payment. */
  private readonly isCompteIncertain = computed(() => {
    const isATemps = isVerifieAvant(this.lettre.jours()?.reglement ?? this.lettre.comptabilisation());
    return this.service.isInconnu() || (this.isEnChangement() && (this.service.isSansPapiers() || !isATemps));
  });
  /** Until it is checked, money goes to the account before it. With none before it, it waits. */
  readonly isCompteAVerifier = computed(
    () => this.isDu() && (this.isCompteIncertain() || (this.isEnChangement() && !this.service.isPremier())),
  );
  /** Nobody can tell when money arrives that is held, or may wait for a check, of the saver or of a new account. */
  private readonly isAttendu = computed(
    () => this.isCompteOppose() || this.lettre.isRetenue() !== false || this.isCompteIncertain(),
  );
  readonly isSansJour = computed(() => this.isDu() && this.isAttendu());
  /** When savings that are sold first are paid, told before the saver asks for any; absent where nobody can tell. */
  readonly dates = computed((): EffetOrdre['dates'] => {
    const jours = this.lettre.jours();
    if (this.isAttendu() || (jours && !jours.reglement)) return undefined;
    const { iban } = this.service.compte() ?? {};
    return {
      paiement: this.lettre.limite(),
      arrivee: iban && !isEtranger(iban) ? getArrivee(jours?.reglement) : undefined,
      envoi: this.isParCheque() ? jours?.reglement : undefined,
    };
  });
}
