import { computed, inject, Injectable, type Signal, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { ConfigState } from '@app/core/config';
import { DispositifsState } from '@app/core/dispositifs';
import { EntrepriseState, GetEntrepriseRequest } from '@app/core/entreprise';
import { IndividuContratsPerRequest, IndividuState } from '@app/core/individu';
import { filterContratsPer } from '@app/core/individu/contrats-per';
import { isConseilOuvert, ordresOuverts } from '@app/core/operation/ordres-ouverts';
import { ActivationsService, OrganisationEnum } from '@app/core/organisation';
import { optionnel } from '@app/core/utils/optionnel';
import { Store } from '@ngxs/store';
import { Dialogs } from '../../dialog/dialogs';
import { type Menu } from './menu-dialog.component';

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

/** What the saver can do next, for the menus that the navigation bar provides it for. */
@Injectable()
export class ActionsProvider {
  private readonly dialogs = inject(Dialogs);
  private readonly router = inject(Router);
  private readonly store = inject(Store);
  private readonly activations = inject(ActivationsService);

  private readonly individu = this.store.selectSignal(IndividuState.individu);
  private readonly entreprise = this.store.selectSignal(EntrepriseState.getEntrepriseIndividu);
  private readonly contratsPer = this.store.selectSignal(IndividuState.contratsPer);
  private readonly ordresOuverts = this.store.selectSignal(ordresOuverts);
  private readonly projets = this.store.selectSignal(DispositifsState.dispositifsDivep);
  private readonly edition = this.store.selectSignal(ConfigState.edition);
  /** The saver can ask for an annuity. */
  readonly activationRente = toSignal(this.activations.forRetraite(OrganisationEnum.ACTIVATION_RENTE_PER));
  private readonly activationTransfert = toSignal(this.activations.forTransfertEntrant());

  /** Advice, where it is open to the saver. */
  readonly conseil = computed(() => {
    const projets = this.projets() ?? [];
    const hasProjet = projets.some(({ statutProjet }) => statutProjet);
    if (!projets.length || !isConseilOuvert(hasProjet, this.individu(), this.entreprise())) return undefined;
    return { route: 'divep', key: `${MENU}robo_${hasProjet ? 'consult' : 'apply'}`, icon: 'robot.svg' };
  });
  /** Operations that are open to the saver. */
  readonly operations = computed(() => {
    const ouvertes = OPERATIONS.filter(({ route }) => this.ordresOuverts().includes(route));
    const conseil = this.conseil();
    return conseil ? [...ouvertes, conseil] : ouvertes;
  });

  /** Tools that the employer and the edition open beside the operations. */
  openOutils() {
    const isDemandee = this.demander(new GetEntrepriseRequest(this.individu()?.idEntreprise ?? ''));
    return this.ouvrir({
      title: `${OUTILS}titre`,
      entries: () => {
        const droits = this.entreprise()?.habilitationEntreprise;
        const isInconnu = !droits && isDemandee();
        return [
          ...(isInconnu || droits?.flagSimulateurBri ? [SIMULATEUR] : []),
          PLACEMENT,
          ...(this.edition().hasCalculettes ? [CALCULETTES] : []),
          ...(isInconnu || droits?.flagPropositionPretConso || droits?.flagAdiWeb ? [OFFRES] : []),
        ];
      },
    });
  }

  openAutres() {
    const isDemande = this.demander(new IndividuContratsPerRequest());
    /** A contract that can be paid out as an annuity. */
    const hasContrat = () => {
      const contrats = this.contratsPer();
      return contrats ? filterContratsPer(false, contrats).length > 0 : isDemande();
    };
    return this.ouvrir({
      title: 'navbar#ui.cmp.navbar.menu_autres_operations.epargne',
      entries: () => [
        ...(this.activationRente() && hasContrat() ? [RENTE] : []),
        ...(this.activationTransfert() ? [TRANSFERT] : []),
        CLAUSE,
      ],
      caption:
        this.router.url.split('?')[0] === '/dashboard'
          ? undefined
          : 'navbar#ui.cmp.navbar.menu_autres_operations.message_informatif',
    });
  }

  /** Tells when it was answered, or failed: what is not known then closes nothing, and the page behind asks again. */
  private demander(demande: object): Signal<boolean> {
    const isDemande = signal(false);
    optionnel(this.store.dispatch(demande)).subscribe(() => isDemande.set(true));
    return isDemande;
  }

  private ouvrir(data: Menu) {
    return this.dialogs.open(
      import('./menu-dialog.component').then((m) => m.MenuDialogComponent),
      { data },
    );
  }
}
