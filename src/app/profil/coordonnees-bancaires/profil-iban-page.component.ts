import { Component, computed, inject } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { AppProvider } from '@app/core/app/app.provider';
import { IndividuContratsPerRequest, IndividuState } from '@app/core/individu';
import { filterContratsPer } from '@app/core/individu/contrats-per';
import { type MandatContrat, PerServices } from '@app/core/versement/per.service';
import { OrdreAFinirComponent } from '@app/shared/flux/ordre-a-finir.component';
import { CompteBancaireComponent } from '@app/shared/identite/iban/compte-bancaire.component';
import { IbanComponent } from '@app/shared/identite/iban/iban.component';
import { VoirMandatComponent } from '@app/shared/identite/mandat/voir-mandat.component';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { TradComponent } from '@app/shared/texte';
import { Store } from '@ngxs/store';
import { map, mergeMap, type Observable, of } from 'rxjs';

/** The accounts that the saver's money goes to and comes from, their mandates, and every change of them. */
@Component({
  selector: 'app-profil-iban-page',
  imports: [
    CompteBancaireComponent,
    IbanComponent,
    InconnusComponent,
    OrdreAFinirComponent,
    TelephoneComponent,
    TradComponent,
    VoirMandatComponent,
  ],
  template: `<div class="colonne">
    <app-ordre-a-finir />
    <section class="carte formulaire">
      <app-compte-bancaire flux="VIR" />
      @if (individu()?.estIndividuRentier) {
        <p><app-telephone question="profil#ui.page.profil.donnees_bancaires.rente" /></p>
      }
    </section>
    @if (hasComptePreleve()) {
      <section class="carte"><app-compte-bancaire flux="PREL" /></section>
    }
    <app-inconnus
      [textes]="isInconnu() ? ['profil#ui.page.profil.donnees_bancaires.contrat_inconnu'] : []"
      (reessayer)="reessayer()"
    />
    @if (mandatPer(); as mandat) {
      <section class="carte formulaire">
        <h2><trad key="profil#ui.page.profil.donnees_bancaires.contrat_retraite" /></h2>
        @if (contrats().length > 1) {
          <p class="doux">{{ contrat()?.nomEntreprise }}, {{ contrat()?.numeroContrat }}</p>
        }
        <app-iban [ibanDto]="{ iban: mandat.iban, codeBic: mandat.bic }" />
        <app-voir-mandat [contrat]="mandat" />
        <!-- No payment takes another one before this one is checked. -->
        <p>
          <app-telephone
            [question]="
              'profil#ui.page.profil.donnees_bancaires.contrat_' +
              (mandat.codeStatutMandat === 'ATT' ? 'a_verifier' : 'changer')
            "
          />
        </p>
      </section>
    }
  </div>`,
  host: { class: 'colonne' },
})
export class ProfilIbanPageComponent {
  private readonly store = inject(Store);
  private readonly per = inject(PerServices);
  private readonly contratsPer = this.store.selectSignal(IndividuState.contratsPer);
  protected readonly individu = this.store.selectSignal(IndividuState.individu);
  protected readonly hasComptePreleve = this.store.selectSignal(IndividuState.hasComptePreleve);
  protected readonly contrats = computed(() => this.contratsPer()?.contrats ?? []);
  /** The first one that takes payments. */
  protected readonly contrat = computed(() => filterContratsPer(false, { contrats: this.contrats() }).at(0));
  private readonly mandats = rxResource({ stream: () => this.getMandatPer() });
  protected readonly mandatPer = computed(() => (this.mandats.hasValue() ? this.mandats.value() : undefined));
  protected readonly isInconnu = computed(() => !!this.mandats.error());
  protected reessayer() {
    this.mandats.reload();
  }

  constructor() {
    inject(AppProvider).setTc_vars({ name: 'mes_coordonnees_bancaires', chapter1: 'consulter', level2: 3 });
  }

  /** The direct debit of that contract; without a state there is none. */
  private getMandatPer(): Observable<MandatContrat | undefined> {
    if (!this.store.selectSnapshot(IndividuState.individu)?.estIndividuPER) return of(undefined);
    return this.store.dispatch(new IndividuContratsPerRequest()).pipe(
      mergeMap(() => {
        const contrat = this.contrat();
        return contrat ? this.per.getInitVersement(contrat.idContrat, contrat.numeroAffilieRetraite) : of(undefined);
      }),
      map((init) => (init?.mandat?.codeStatutMandat ? init.mandat : undefined)),
    );
  }
}
