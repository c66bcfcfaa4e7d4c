import { Component, computed, inject, input, output } from '@angular/core';
import { AppProvider } from '@app/core/app/app.provider';
import { getCompte } from '@app/core/individu/comptes';
import { type DemandeObj } from '@app/core/demandes';
import { type CompteBancaire } from '@app/core/individu/iban.service';
import { type IbanFlux, type Individu } from '@app/core/individu';
import { CloneurPermDirective } from '../../page/cloneur-perm.directive';
import { LexivoDirective, TradComponent } from '../../texte';
import { DemandeEnCoursComponent } from '../demande-en-cours.component';

/** The saver's open requests about bank accounts. */
export interface DemandesIban {
  ibanVirement?: DemandeObj;
  ibanPrelevement?: DemandeObj;
}

/**
 * What the saver can do about the account of one use, direct debits unless told, and where its change stands. The page does
 * it.
 */
@Component({
  selector: 'app-iban-prelevement',
  imports: [LexivoDirective, CloneurPermDirective, DemandeEnCoursComponent, TradComponent],
  templateUrl: './iban-prelevement.component.html',
  host: { class: 'formulaire' },
})
export class IbanPrelevementComponent {
  readonly individu = input<Individu>();
  readonly dsIban = input<DemandesIban>();
  readonly flux = input<`${IbanFlux}`>('PREL');
  /** What is paid from it, where that is no payment into a plan. */
  readonly pour = input<'analyse'>();

  /** To another account: one that has the other use, if it is given. */
  readonly modifIban = output<CompteBancaire | undefined>();
  readonly cancelIban = output<string>();

  protected readonly usage = computed(() => (this.flux() === 'VIR' ? 'virement' : 'prelevement'));
  protected readonly autre = computed(() => (this.flux() === 'VIR' ? 'prel' : 'vir'));
  protected readonly compte = computed(() => getCompte(this.individu(), this.flux()));
  private readonly app = inject(AppProvider);
  /** An order needs it. */
  protected readonly isAttendu = computed(() => this.app.isEnSaisie() && !this.compte()?.iban);
  /** The pending change of this account. */
  protected readonly demande = computed(() =>
    this.flux() === 'VIR' ? this.dsIban()?.ibanVirement : this.dsIban()?.ibanPrelevement,
  );
  /** Offered while there is no account, and none is on its way. */
  protected readonly aCopier = computed(() => {
    if (this.compte()?.iban || this.demande()) return undefined;
    return getCompte(this.individu(), this.flux() === 'VIR' ? 'PREL' : 'VIR');
  });
}
