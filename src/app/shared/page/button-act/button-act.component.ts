import { Component, computed, inject, input, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { Router, RouterLink } from '@angular/router';
import { ConfigState } from '@app/core/config';
import { DispositifsState } from '@app/core/dispositifs';
import { GetTempToken } from '@app/core/security';
import { getSsoClickTagInfo } from '@app/core/atinternet/tagging';
import { EntrepriseState } from '@app/core/entreprise';
import { IndividuContratsPerRequest, IndividuState } from '@app/core/individu';
import { filterContratsPer } from '@app/core/individu/contrats-per';
import { ActivationsService } from '@app/core/organisation';
import { isConseilOuvert, ordresOuverts } from '@app/core/operation/ordres-ouverts';
import { Store } from '@ngxs/store';
import { catchError, firstValueFrom, map, of, timeout } from 'rxjs';
import { Dialogs } from '../../dialog/dialogs';
import { IconeComponent } from '../icone.component';
import { LexivoComponent, TradComponent } from '../../texte';
import { type SheetMenu } from './sheet-menu.component';
import { AppProvider } from '@app/core/app/app.provider';

const MENU = 'navbar#ui.cmp.navbar.menu_agir.';
const OPERATIONS = [
  { route: 'versement', key: `${MENU}verser`, icon: 'picto-money-black.svg' },
  { route: 'rachat', key: `${MENU}retirer`, icon: 'arrow_outgoing_circle.svg' },
  { route: 'arbitrage', key: `${MENU}arbitrer`, icon: 'picto-move.svg' },
] as const;
const OUTILS = 'navbar#ui.cmp.navbar.menu_outils.';
const SIMULATEUR = { route: 'simuler-retraite', key: `${OUTILS}simuler` };
const PLACEMENT = { route: 'mes-outils/choix-placement', key: `${OUTILS}placement` };
const CALCULETTES = { route: 'mes-outils/calculettes', key: `${OUTILS}calculettes` };
const OFFRES = { route: 'mes-outils/offres-partenaires', key: `${OUTILS}offres` };
const RENTE = { route: 'demande-rente', key: 'navbar#ui.cmp.navbar.menu_autres_operations.submenu_rente' };
const TRANSFERT = {
  route: 'demande-transfert-entrant',
  key: 'navbar#ui.cmp.navbar.menu_autres_operations.submenu_transfert',
};
const CLAUSE = {
  route: 'profil/clause-beneficiaire',
  key: 'navbar#ui.cmp.navbar.menu_autres_operations.submenu_clause_benif',
};

/** How long, in milliseconds, the panel waits for what one of its lines rests on. */
const PATIENCE = 1_000;

/** The bar with what the saver can do next. */
@Component({
  selector: 'app-button-act',
  imports: [LexivoComponent, IconeComponent, RouterLink, TradComponent],
  templateUrl: './button-act.component.html',
  styleUrl: './button-act.component.css',
  host: { '(document:keydown.escape)': 'toggle.set(false)' },
})
export class ButtonActComponent {
  /** The saver can ask for an annuity. */
  readonly activationRente = input(false);
  private readonly app = inject(AppProvider);
  private readonly dialogs = inject(Dialogs);
  private readonly router = inject(Router);
  private readonly store = inject(Store);

  readonly toggle = signal(false);
  private readonly individu = this.store.selectSignal(IndividuState.individu);
  private readonly entreprise = this.store.selectSignal(EntrepriseState.getEntrepriseIndividu);
  private readonly ordresOuverts = this.store.selectSignal(ordresOuverts);
  private readonly projets = this.store.selectSignal(DispositifsState.dispositifsDivep);
  /** Operations that are open to the saver. */
  protected readonly operations = computed(() => {
    const ouvertes = OPERATIONS.filter(({ route }) => this.ordresOuverts().includes(route));
    const projets = this.projets() ?? [];
    const hasProjet = projets.some(({ statutProjet }) => statutProjet);
    if (!projets.length || !isConseilOuvert(hasProjet, this.individu(), this.entreprise())) return ouvertes;
    const action = hasProjet ? 'consult' : 'apply';
    return [...ouvertes, { route: 'divep', key: `${MENU}robo_${action}`, icon: 'robot.svg' }];
  });
  private readonly activationTransfert = toSignal(inject(ActivationsService).forTransfertEntrant());

  private readonly edition = this.store.selectSignal(ConfigState.edition);
  private readonly environment = this.store.selectSignal(ConfigState.environment);
  private readonly isMono83 = this.store.selectSignal(IndividuState.isMono83);
  /** Ways into the sister site for those who test; never in production. */
  protected readonly internal = computed(() => {
    if ([undefined, 'prd'].includes(this.environment()?.toLowerCase())) return [];
    return [
      { label: 'Arbitrage', route: this.isMono83() ? 'arbitrage-pel/accueil' : 'arbitrage/accueil' },
      { label: 'Transfert', route: 'transfert/accueil' },
    ];
  });

  protected doToggle() {
    this.toggle.update((isOpen) => !isOpen);
    if (this.toggle()) this.app.setTc_vars({ name: 'affichage_menu', chapter1: '', level2: 2 });
  }

  protected openKiv(route: string) {
    this.toggle.set(false);
    this.store.dispatch(new GetTempToken(route));
    this.app.tag.click({ ...getSsoClickTagInfo(route), chapter1: '' });
  }

  /** Tools that the employer and the edition open beside the operations. */
  protected openOutils() {
    const { flagSimulateurBri, flagPropositionPretConso, flagAdiWeb } = this.entreprise()?.habilitationEntreprise ?? {};
    return this.openSheet({
      title: `${OUTILS}titre`,
      entries: [
        ...(flagSimulateurBri ? [SIMULATEUR] : []),
        PLACEMENT,
        ...(this.edition().hasCalculettes ? [CALCULETTES] : []),
        ...(flagPropositionPretConso || flagAdiWeb ? [OFFRES] : []),
      ],
    });
  }

  protected async openAutres() {
    const hasRente = this.activationRente() && (await this.hasContrat());
    return this.openSheet({
      title: 'navbar#ui.cmp.navbar.menu_autres_operations.epargne',
      entries: [...(hasRente ? [RENTE] : []), ...(this.activationTransfert() ? [TRANSFERT] : []), CLAUSE],
      caption:
        this.router.url.split('?')[0] === '/dashboard'
          ? undefined
          : 'navbar#ui.cmp.navbar.menu_autres_operations.message_informatif',
    });
  }

  /** A contract that can be paid out as an annuity. Where nobody knows, its page tells. */
  private hasContrat(): Promise<boolean> {
    return firstValueFrom(
      this.store.dispatch(new IndividuContratsPerRequest()).pipe(
        map(() => this.store.selectSnapshot(IndividuState.contratsPer)),
        map((contrats) => !contrats || filterContratsPer(false, contrats).length > 0),
        timeout(PATIENCE),
        catchError(() => of(true)),
      ),
    );
  }

  private async openSheet(menu: SheetMenu) {
    this.toggle.set(false);
    const { SheetMenuComponent } = await import('./sheet-menu.component');
    await this.dialogs.openSheet(SheetMenuComponent, menu);
  }
}
