import { Component, computed, inject, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { type ClickTag } from '@app/core/atinternet';
import { getTypePlan } from '@app/core/dispositifs/types';
import { TagDirective } from '@app/shared/page/tag.directive';
import { TradComponent } from '@app/shared/texte';
import { SimulateurRetraiteComponent } from './simulateur-retraite.component';
import { VersementProvider } from './versement.provider';

/** Tells who pays in for retirement about taxes: on the first page about this payment, whichever it is. */
@Component({
  selector: 'app-reduire-impot',
  imports: [RouterLink, SimulateurRetraiteComponent, TagDirective, TradComponent],
  template: `
    @if (isDeductible()) {
      <section class="carte formulaire">
        <h2><trad key="versement#ui.page.versement.reduire_impot.title" /></h2>
        <p><trad key="versement#ui.page.versement.reduire_impot.presentation" /></p>
        @if (aOptimiseur() && isContratSeul()) {
          <app-simulateur-retraite bouton="clair" [appAtTag]="tag" />
        } @else if (aOptimiseur()) {
          <p><trad key="versement#ui.page.versement.reduire_impot.presentation_optimiseur" /></p>
          <a class="bouton bouton--clair" routerLink="/versement/donnees-fiscales" [appAtTag]="tag">
            <trad key="versement#ui.page.versement.reduire_impot.acces_calculette" />
          </a>
        }
      </section>
    } @else if (isSansEffet()) {
      <p><trad key="versement#ui.page.versement.reduire_impot.sans_effet" /></p>
    }
  `,
  host: { style: 'display: contents' },
})
export class ReduireImpotComponent {
  private readonly provider = inject(VersementProvider);
  readonly idEntreprise = input.required<string>();
  protected readonly tag: ClickTag = { name: 'optimiseur_fiscal', type: 'exit', level2: '2' };
  private readonly isRetraite = computed(() => this.provider.reponses().type === 'versement-er');
  protected readonly isDeductible = computed(
    () => this.isRetraite() && this.provider.offre.reduitImpot(this.idEntreprise()),
  );
  /** Nobody knows while contracts or funds are missing. */
  protected readonly isSansEffet = computed(
    () => this.isRetraite() && !this.isDeductible() && !this.provider.offre.isPartielle(),
  );
  /** Of payments into contracts, only their insurers know the figures. */
  protected readonly isContratSeul = computed(
    () => !this.provider.offre.dispositifs().some(({ typeDispositif }) => getTypePlan(typeDispositif).isCollectif),
  );
  protected readonly aOptimiseur = computed(
    () => this.provider.offre.parametre('ACTIVATION_OPTIMISEUR_FISCAL')?.valeur === 'Y',
  );
}
