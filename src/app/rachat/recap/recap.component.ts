import { Component, computed, inject } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { RouterLink } from '@angular/router';
import { getLignes, type LigneRachat } from '@app/core/rachat';
import { getSomme } from '@app/core/utils/money';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { MessagesComponent } from '@app/shared/messages/messages.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { PriceDirective } from '@app/shared/texte/price.directive';
import { map, switchMap } from 'rxjs';
import { getArrivee, RACHAT_PROVIDER } from '../rachat.provider';
import { tagRachat } from '../tag';

/** What arrives, where, when, and what the withdrawal costs. */
@Component({
  selector: 'app-rachat-recap',
  imports: [EtapeComponent, FormatPipe, MessagesComponent, PriceDirective, RouterLink, TradComponent],
  templateUrl: './recap.component.html',
  styles: `
    .montant--total {
      margin: var(--e1) 0;
    }
    .total {
      font-weight: 650;
    }
  `,
})
export class RachatRecapComponent {
  protected readonly provider = inject(RACHAT_PROVIDER);
  protected readonly tag = tagRachat('recapitulatif');

  protected readonly resultat = rxResource({
    stream: () =>
      this.provider
        .simuler()
        .pipe(
          switchMap((simulation) => this.provider.suivre(simulation).pipe(map((suivis) => ({ simulation, suivis })))),
        ),
  });
  protected readonly vue = computed(() => {
    if (!this.resultat.hasValue()) return undefined;
    const { simulation, suivis } = this.resultat.value();
    const operations = simulation.operationsIndividuellesDto;
    const frais = operations.flatMap((operation) => operation.frais ?? []);
    const reglements = operations.flatMap((operation) => operation.reglements ?? []);
    return {
      net: simulation.montantNet,
      brut: getSomme(operations.map(({ montantBrut }) => montantBrut)),
      taxes: getSomme(frais.filter(({ type }) => type === 'TAXES').map(({ montantTTC }) => montantTTC)),
      autres: frais.filter(({ type }) => type !== 'TAXES'),
      employeur: reglements.find(({ type }) => type === 'ENTPAY')?.nomBeneficiaire,
      isEmployeurSeul: reglements.length > 0 && reglements.every(({ type }) => type === 'ENTPAY'),
      isRetenu: suivis.some(({ isRetenu }) => isRetenu),
      arrivee: getArrivee(suivis),
    };
  });

  protected readonly blocs = computed(() =>
    this.provider
      .cartes()
      .map((carte) => ({ carte, lignes: carte.plans.flatMap((plan) => getLignes(plan, this.provider.retrait())) }))
      .filter(({ lignes }) => lignes.length),
  );
  protected readonly isDeduit = computed(() =>
    this.provider
      .plans()
      .some((plan) => plan.naturePoche === 'VVDF' && getLignes(plan, this.provider.retrait()).length > 0),
  );
  protected readonly seuils = computed(() => this.blocs().flatMap(({ lignes }) => lignes.filter(({ seuil }) => seuil)));
  protected readonly destination = computed(() => {
    if (this.vue()?.isEmployeurSeul) return 'employeur';
    if (this.provider.isNotaire()) return 'notaire';
    return this.provider.compte() ? 'compte' : 'cheque';
  });
  protected readonly isPartiel = computed(() => this.provider.retrait().choix === 'PARTIEL');

  protected totalOf = (lignes: LigneRachat[]) => getSomme(lignes.map(({ montant }) => montant));
  protected raison = computed(() => (this.vue() ? '' : 'rachat#ui.page.rachat.raison.simulation'));
}
