import { Component, computed, inject } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { ConfigState } from '@app/core/config';
import { EntrepriseState, GetEntrepriseRequest } from '@app/core/entreprise';
import { IndividuState } from '@app/core/individu';
import { HandOffService } from '@app/core/security';
import { getSsoClickTagInfo } from '@app/core/atinternet/tagging';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { IconeComponent } from '@app/shared/page/icone.component';
import { TradComponent } from '@app/shared/texte';
import { Store } from '@ngxs/store';
import { AppProvider } from '@app/core/app/app.provider';

const ROUTE_RETRAITE = 'simulateur-retraite';
/** Where each stands on the site of the calculators. */
const CALCULETTES = [
  { nom: 'capital', page: '/sob/' },
  { nom: 'emprunt', page: '/opp' },
  { nom: 'rente', page: '/rntrwd/opc/enter' },
];

/** Calculators of other sites. */
@Component({
  selector: 'app-calculettes',
  imports: [IconeComponent, InconnusComponent, TradComponent],
  template: `
    <p><trad key="mes-outils#ui.page.mes_outils.calculettes.introduction" /></p>
    @if (hasRetraite()) {
      <section class="carte formulaire">
        <h2><trad key="mes-outils#ui.page.mes_outils.calculettes.titre_retraite" /></h2>
        <p><trad key="mes-outils#ui.page.mes_outils.calculettes.description_retraite" /></p>
        <button type="button" class="bouton bouton--clair" (click)="ouvrirRetraite()">
          <trad key="mes-outils#ui.page.mes_outils.calculettes.bouton_simulateur" /><span class="sr"
            >&nbsp;: <trad key="mes-outils#ui.page.mes_outils.calculettes.titre_retraite"
          /></span>
          <app-icone nom="arrow_simple_next.svg" />
        </button>
      </section>
    }
    <app-inconnus
      [textes]="employeur.error() ? ['ui.component.inconnus.partie'] : []"
      (reessayer)="employeur.reload()"
    />
    @for (calculette of calculettes; track calculette.nom) {
      <section class="carte formulaire">
        <h2>
          <trad [key]="'mes-outils#ui.page.mes_outils.calculettes.titre_' + calculette.nom" />
        </h2>
        <p><trad [key]="'mes-outils#ui.page.mes_outils.calculettes.description_' + calculette.nom" /></p>
        <a class="bouton bouton--clair" target="_blank" rel="noreferrer" [href]="calculette.adresse">
          <trad key="mes-outils#ui.page.mes_outils.calculettes.bouton_simulateur" /><span class="sr"
            >&nbsp;: <trad [key]="'mes-outils#ui.page.mes_outils.calculettes.titre_' + calculette.nom"
          /></span>
          <app-icone nom="arrow_simple_next.svg" />
        </a>
      </section>
    }
  `,
  host: { class: 'colonne' },
})
export class CalculettesComponent {
  private readonly app = inject(AppProvider);
  private readonly store = inject(Store);
  private readonly handOff = inject(HandOffService);
  private readonly entreprise = this.store.selectSignal(EntrepriseState.getEntrepriseIndividu);
  /** Has a simulator of its own, or none. */
  protected readonly employeur = rxResource({
    stream: () =>
      this.store.dispatch(
        new GetEntrepriseRequest(this.store.selectSnapshot(IndividuState.individu)?.idEntreprise ?? ''),
      ),
  });

  protected readonly hasRetraite = computed(() => this.entreprise()?.habilitationEntreprise.flagSimulateurRetraite);
  protected readonly calculettes = CALCULETTES.map(({ nom, page }) => ({
    nom,
    adresse: this.store.selectSnapshot(ConfigState.config)!.calculettesUrl + page,
  }));

  /** In the sister site, where the saver is logged in. */
  protected ouvrirRetraite() {
    this.handOff.openKiv(ROUTE_RETRAITE);
    this.app.tag.click({ ...getSsoClickTagInfo(ROUTE_RETRAITE), chapter1: '' });
  }
}
