import { Component, computed, input, output, signal } from '@angular/core';
import { type CompteBancaire } from '@app/core/individu/iban.service';
import { type Individu } from '@app/core/individu';
import { grouperIban } from '@app/core/utils/iban';
import { AccordComponent, AccordsOrdre } from '../../flux/accord.component';
import { LexivoDirective, TradComponent } from '../../texte';

/** The saver lets the account keeper debit an account. */
@Component({
  selector: 'app-sign-mandat',
  imports: [AccordComponent, LexivoDirective, TradComponent],
  // An order beside it does not wait for this one.
  providers: [AccordsOrdre],
  template: `<ng-container *lexivo="'profil'">
    <form class="formulaire" (submit)="sign($event)">
      <ul class="lignes">
        @if (organisationTCCP(); as creancier) {
          <li>
            <trad key="profil#ui.page.profil.donnees_bancaires.mandat_sign.creancier" />
            <span>{{ creancier.libelle }}</span>
          </li>
        }
        <li>
          <trad key="profil#ui.page.profil.donnees_bancaires.mandat_sign.iban" />
          <span>{{ iban() }}</span>
        </li>
        <li>
          <trad key="profil#ui.page.profil.donnees_bancaires.mandat_sign.bic" />
          <span>{{ ibanPrelevement()?.bic }}</span>
        </li>
      </ul>
      <p class="petit"><trad key="profil#ui.page.profil.donnees_bancaires.mandat_sign.droits" /></p>
      <app-accord texte="profil#ui.page.profil.donnees_bancaires.mandat_sign.accord" [(donne)]="accord" />
      <div class="actions">
        @if (!accord()) {
          <p id="raison-mandat" class="petit doux">
            <trad key="profil#ui.page.profil.donnees_bancaires.mandat_sign.raison" />
          </p>
        }
        <ng-content select="[retour]" />
        <button class="bouton bouton--fort" aria-describedby="raison-mandat" [disabled]="!accord() || pending()">
          @if (pending()) {
            <span class="roue" aria-hidden="true"></span>
          }
          <trad key="profil#ui.page.profil.donnees_bancaires.mandat_sign.signer" />
        </button>
      </div>
    </form>
  </ng-container>`,
})
export class SignMandatComponent {
  readonly organisationTCCP = input<Individu['organisationTCCPDto']>();
  /** The account to be debited. */
  readonly ibanPrelevement = input<CompteBancaire>();
  readonly pending = input(false);
  readonly signMandat = output();

  protected readonly iban = computed(() => grouperIban(this.ibanPrelevement()?.iban ?? ''));
  protected readonly accord = signal(false);

  protected sign(event: Event) {
    event.preventDefault();
    if (this.accord() && !this.pending()) this.signMandat.emit();
  }
}
