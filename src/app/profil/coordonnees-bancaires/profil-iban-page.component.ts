import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { AppProvider } from '@app/core/app/app.provider';
import { IndividuContratsPerRequest, IndividuState } from '@app/core/individu';
import { type MandatContrat, PerServices } from '@app/core/versement/per.service';
import { CompteBancaireComponent } from '@app/shared/identite/iban/compte-bancaire.component';
import { IbanComponent } from '@app/shared/identite/iban/iban.component';
import { VoirMandatComponent } from '@app/shared/identite/mandat/voir-mandat.component';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { TradComponent } from '@app/shared/texte';
import { Store } from '@ngxs/store';
import { catchError, EMPTY, filter, map, mergeMap, type Observable } from 'rxjs';

/** The accounts that the saver's money goes to and comes from, their mandates, and every change of them. */
@Component({
  selector: 'app-profil-iban-page',
  imports: [CompteBancaireComponent, IbanComponent, TelephoneComponent, TradComponent, VoirMandatComponent],
  template: `<div class="colonne">
    <section class="carte"><app-compte-bancaire flux="VIR" /></section>
    <section class="carte"><app-compte-bancaire flux="PREL" /></section>
    @if (mandatPer(); as mandat) {
      <section class="carte formulaire">
        <h2><trad key="profil#ui.page.profil.donnees_bancaires.contrat_retraite" /></h2>
        <app-iban [ibanDto]="{ iban: mandat.iban, codeBic: mandat.bic }" />
        <app-voir-mandat [contrat]="mandat" />
        <p><app-telephone question="profil#ui.page.profil.donnees_bancaires.contrat_changer" /></p>
      </section>
    }
  </div>`,
  host: { class: 'colonne' },
})
export class ProfilIbanPageComponent {
  private readonly store = inject(Store);
  private readonly per = inject(PerServices);
  protected readonly mandatPer = toSignal(this.getMandatPer().pipe(catchError(() => EMPTY)));

  constructor() {
    inject(AppProvider).setTc_vars({ name: 'mes_coordonnees_bancaires', chapter1: 'consulter', level2: 3 });
  }

  /** The direct debit of the first retirement contract. */
  private getMandatPer(): Observable<MandatContrat> {
    return this.store.dispatch(new IndividuContratsPerRequest()).pipe(
      map(() => this.store.selectSnapshot(IndividuState.contratsPer)?.contrats.at(0)),
      filter((contrat) => contrat !== undefined),
      mergeMap(({ idContrat, numeroAffilieRetraite }) => this.per.getInitVersement(idContrat, numeroAffilieRetraite)),
      map(({ mandat }) => mandat),
      filter((mandat) => mandat !== undefined),
    );
  }
}
