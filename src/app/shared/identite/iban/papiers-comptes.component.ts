import { Component, computed, inject, input } from '@angular/core';
import { attendEpargnant, DemandesRequest, DemandesState, getDemandesParActivite } from '@app/core/demandes';
import { optionnel } from '@app/core/utils/optionnel';
import { Store } from '@ngxs/store';
import { LexivoDirective, TradComponent } from '../../texte';
import { DemandeEnCoursComponent } from '../demande-en-cours.component';

/** New accounts that wait for documents, with the way to send them. Takes no room without any. */
@Component({
  selector: 'app-papiers-comptes',
  imports: [DemandeEnCoursComponent, LexivoDirective, TradComponent],
  template: `@for (compte of attendus(); track compte.usage) {
    <ng-container *lexivo="'profil'">
      <section class="carte formulaire">
        <h2 class="doux petit"><trad [key]="textes + compte.usage" /></h2>
        <app-demande-en-cours
          isRappel
          [quoi]="textes + compte.usage"
          [demande]="compte.demande"
          [texte]="textes + 'alerte.' + compte.usage + '_etat' + compte.demande.state"
          [permissions]="['iban.controler']"
          [isFort]="isFort() && $first"
        />
      </section>
    </ng-container>
  }`,
  host: { style: 'display: contents' },
})
export class PapiersComptesComponent {
  private readonly store = inject(Store);
  private readonly demandes = this.store.selectSignal(DemandesState.getDemandes);

  /** Nothing on the page comes before the first of them. */
  readonly isFort = input(false);
  protected readonly textes = 'profil#ui.page.profil.donnees_bancaires.';
  readonly attendus = computed(() => {
    const { ibanVirement, ibanPrelevement } = getDemandesParActivite(this.demandes() ?? []);
    return [
      { usage: 'virement', demande: ibanVirement },
      { usage: 'prelevement', demande: ibanPrelevement },
    ].flatMap(({ usage, demande }) => (demande && attendEpargnant(demande) ? [{ usage, demande }] : []));
  });

  constructor() {
    optionnel(this.store.dispatch(new DemandesRequest())).subscribe();
  }
}
