import { Component, computed, inject, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { IndividuState } from '@app/core/individu';
import { TagDirective } from '@app/shared/page/tag.directive';
import { TradComponent } from '@app/shared/texte';
import { Store } from '@ngxs/store';
import { VersementProvider } from './versement.provider';

/** Tells who pays in for retirement about taxes: on the first page about this payment, whichever it is. */
@Component({
  selector: 'app-reduire-impot',
  imports: [RouterLink, TagDirective, TradComponent],
  template: `
    @if (isDeductible()) {
      <section class="carte formulaire">
        <h2><trad key="versement#ui.page.versement.reduire_impot.title" /></h2>
        <p><trad key="versement#ui.page.versement.reduire_impot.presentation" /></p>
        @if (aOptimiseur()) {
          <p><trad key="versement#ui.page.versement.reduire_impot.presentation_optimiseur" /></p>
          <a
            class="bouton bouton--clair"
            routerLink="/versement/donnees-fiscales"
            [appAtTag]="{ name: 'optimiseur_fiscal', type: 'exit', level2: '2' }"
          >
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
  private readonly isRetraite = computed(() => this.provider.reponses().type === 'versement-er');
  protected readonly isDeductible = computed(
    () => this.isRetraite() && this.provider.offre.reduitImpot(this.idEntreprise()),
  );
  /** Nobody knows while contracts or funds are missing. */
  protected readonly isSansEffet = computed(
    () => this.isRetraite() && !this.isDeductible() && !this.provider.offre.isPartielle(),
  );
  /** Of a contract alone, only its insurer knows the figures. */
  private readonly isContratSeul = inject(Store).selectSnapshot(IndividuState.isMono83);
  protected readonly aOptimiseur = computed(
    () => !this.isContratSeul && this.provider.offre.parametre('ACTIVATION_OPTIMISEUR_FISCAL')?.valeur === 'Y',
  );
}
