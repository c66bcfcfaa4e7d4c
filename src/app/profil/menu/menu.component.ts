import { Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { RouterLink } from '@angular/router';
import { ConfigState } from '@app/core/config';
import { DemandesRequest, DemandesState, getDemandesParActivite } from '@app/core/demandes';
import { IndividuState } from '@app/core/individu';
import { isOuvert, OrganisationEnum, OrganisationRequest, OrganisationState } from '@app/core/organisation';
import { optionnels } from '@app/core/utils/optionnel';
import { DemandesInconnuesComponent } from '@app/shared/messages/demandes-inconnues.component';
import { TradComponent } from '@app/shared/texte';
import { environment } from '@env';
import { Store } from '@ngxs/store';
import { BiometrieComponent } from './biometrie.component';
import { map } from 'rxjs';
import { getMenu } from './menu';
import { AppProvider } from '@app/core/app/app.provider';

const { ACTIVATION_OFAC: OFAC, ACTIVATION_DOC_CONTRAT_PER: DOC_PER } = OrganisationEnum;

/** Everything about the saver, with what still waits for an answer. */
@Component({
  selector: 'app-profil-menu',
  imports: [BiometrieComponent, DemandesInconnuesComponent, RouterLink, TradComponent],
  template: `
    <div class="colonne">
      @if (isDemande()) {
        <app-demandes-inconnues />
      }
      @for (groupe of menu(); track groupe.titre) {
        <section class="carte">
          <h2><trad [key]="'profil#ui.page.profil.main_page.groupe.' + groupe.titre" /></h2>
          <ul class="lignes">
            @for (lien of groupe.liens; track lien.cle) {
              <li>
                <a [routerLink]="lien.route" [queryParams]="lien.query">
                  <trad [key]="lien.cle" />
                  @if (lien.badge) {
                    <span [class]="'badge badge--' + lien.badge">
                      <trad [key]="'profil#ui.page.profil.main_page.badge.' + lien.badge" />
                    </span>
                  }
                  <img [src]="icon" alt="" width="20" height="20" />
                </a>
              </li>
            }
          </ul>
          @if (groupe.titre === 'securite') {
            <app-biometrie />
          }
        </section>
      }
    </div>
  `,
  styles: `
    li {
      padding: 0;
    }
    a {
      display: flex;
      flex: 1;
      flex-wrap: wrap;
      align-items: center;
      gap: var(--e3);
      min-height: 52px;
      padding: var(--e2) 0;
      color: inherit;
      text-decoration: none;
    }
    /* With large text the state goes below. */
    a > trad {
      flex: 1 1 6em;
    }
    a:hover trad {
      text-decoration: underline;
      text-underline-offset: 3px;
    }
    img {
      margin-left: auto;
    }
    .badge {
      flex: none;
      padding: 2px 10px;
      border-radius: 999px;
      font-size: var(--t-petit);
      font-weight: 600;
    }
    .badge--attention {
      background: var(--attention-pale);
      color: var(--attention);
    }
    .badge--en_cours {
      background: var(--marque-pale);
      color: var(--marque-sombre);
    }
  `,
})
export class MenuComponent {
  private readonly store = inject(Store);
  protected readonly icon = `${environment.path.icon}arrow_simple_next.svg`;

  private readonly individu = this.store.selectSignal(IndividuState.individu);
  private readonly edition = this.store.selectSignal(ConfigState.edition);
  private readonly analytics = this.store.selectSignal(ConfigState.analytics);
  private readonly demandes = this.store.selectSignal(DemandesState.getDemandes);
  private readonly ofac = this.store.selectSignal(OrganisationState.getParamOrga(OFAC));
  private readonly docPer = this.store.selectSignal(OrganisationState.getParamOrga(DOC_PER));

  /** Without what was asked for the pages are still there. */
  protected readonly isDemande = toSignal(
    optionnels(
      [new DemandesRequest(), new OrganisationRequest(OFAC, DOC_PER)].map((une) => this.store.dispatch(une)),
    ).pipe(map(() => true)),
    { initialValue: false },
  );
  protected readonly menu = computed(() =>
    getMenu({
      individu: this.individu()!,
      demandes: getDemandesParActivite(this.demandes() ?? []),
      edition: this.edition(),
      isOfacActif: this.ofac()?.valeur === 'Y',
      hasDocumentsPer: this.isDemande() && isOuvert(this.docPer()),
      isMesure: !!this.analytics(),
    }),
  );

  constructor() {
    inject(AppProvider).setTc_vars({ name: 'mon_profil', chapter1: 'consulter', level2: 3 });
  }
}
