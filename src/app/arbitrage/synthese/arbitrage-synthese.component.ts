import { Component, computed, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { getSeuilAtteint, OrganisationRequest, OrganisationState } from '@app/core/organisation';
import { optionnel } from '@app/core/utils/optionnel';
import { ConfirmationComponent } from '@app/shared/flux/confirmation.component';
import { ordreRecu } from '@app/shared/flux/ordre-recu';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { Store } from '@ngxs/store';
import { ArbitrageProvider } from '../arbitrage.provider';

/** The switch is recorded. */
@Component({
  selector: 'app-arbitrage-synthese',
  imports: [ConfirmationComponent, FormatPipe, RouterLink, TelephoneComponent, TradComponent],
  template: `@if (recu(); as recu) {
    <app-confirmation
      [effet]="recu.effet"
      [etat]="recu.etat"
      [inconnus]="recu.inconnus"
      [references]="provider.flux.references()"
      [entreprise]="provider.nomEmployeur()(recu.traces?.at(0)?.idEnt)"
      [tag]="tag"
    >
      @if (seuilAtteint(); as seuil) {
        <p class="message message--attention" role="alert">
          <trad
            key="arbitrage#ui.page.arbitrage.synthese.alerte_arbitrage_important"
            [interpolation]="{ montant: seuil | format: 'amount' }"
          />
        </p>
        <app-telephone />
      }
      <a manque class="bouton bouton--clair" routerLink="/arbitrage">
        <trad key="arbitrage#ui.page.arbitrage.synthese.other_ope" />
      </a>
    </app-confirmation>
  }`,
})
export class ArbitrageSyntheseComponent {
  private readonly store = inject(Store);
  protected readonly provider = inject(ArbitrageProvider);
  protected readonly recu = ordreRecu(this.provider.flux);
  protected readonly tag = { name: 'confirmation', chapter1: 'modifier_mes_placements', level2: 2 };

  private readonly alerte = this.store.selectSignal(OrganisationState.getParamOrga('SEUIL_ALERTE_ARBITRAGE'));
  /** Somebody else may have given so large an order. */
  protected readonly seuilAtteint = computed(() => getSeuilAtteint(this.recu()?.effet.depart?.montant, this.alerte()));

  constructor() {
    optionnel(this.store.dispatch(new OrganisationRequest('SEUIL_ALERTE_ARBITRAGE'))).subscribe();
  }
}
