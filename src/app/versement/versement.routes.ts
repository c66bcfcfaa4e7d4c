import { inject } from '@angular/core';
import { type CanActivateFn, Router, type Routes } from '@angular/router';
import { isSurUnePage } from '@app/core/app/app.model';
import { isEnLigne } from '@app/core/operation/reglements';
import { type ReponsesVersement } from '@app/core/versement/versement.model';
import { CadreFluxComponent } from '@app/shared/flux/cadre-flux.component';
import { gardes, isArrive, reprendre } from '@app/shared/flux/gardes';
import { parcours } from '@app/shared/flux/parcours';
import { catchError, map, of } from 'rxjs';
import { VersementAccueilComponent } from './accueil/versement-accueil.component';
import { PaiementCarte } from './carte/paiement-carte.service';
import { getSuite } from './carte/retour';
import { EnvoiVersement } from './envoi-versement.service';
import { OffreVersement } from './offre-versement.service';
import { PrevisionVersementService } from './prevision.service';
import { VersementProvider } from './versement.provider';

const { debut, apres, avantEnvoi, apresEnvoi } = gardes<ReponsesVersement>(VersementProvider, {
  accueil: '/versement',
  envoi: '/versement/versement-recap',
  fin: '/versement/versement-synthese',
});

/** Every plan that takes money has its funds: a payment is never sent in part. */
const isReparti = ({ montants, supports }: ReponsesVersement) =>
  !!montants?.length && montants.every(({ code }) => supports?.[code]);

/** A card pays a recorded payment once: who comes back to its page reads what became of it. */
const isAPayer = () => {
  const recu = inject(VersementProvider).recu();
  const isAPayer = !!recu && isEnLigne(recu.mode) && !recu.isParti;
  return isAPayer || inject(Router).parseUrl('/versement/versement-synthese?status=');
};

/** Who comes back from the bank reads what became of the card, and never of another one. */
const isEnCours: CanActivateFn = ({ queryParamMap, routeConfig }) => {
  const status = queryParamMap.get('status');
  const router = inject(Router);
  const paiement = inject(PaiementCarte);
  const parOperations = router.parseUrl('/versement/retour-carte');
  switch (getSuite(paiement.carte, status !== null, routeConfig?.path === SORT)) {
    case 'page':
      return true;
    case 'sort':
      return router.createUrlTree(['/versement', SORT], { queryParams: { status } });
    case 'operations':
      return (router.navigated && reprendre(inject(VersementProvider).flux)) || parOperations;
    case 'a_verifier':
      // A page that has just loaded may read what the tab kept before other sites were open in it.
      if (isSurUnePage(router)) return true;
      return paiement.isDernier().pipe(
        map((isDernier) => isDernier || parOperations),
        catchError(() => of(parOperations)),
      );
  }
};

/** The page that reads what became of a payment. */
const SORT = 'versement-synthese';

const data = { title: 'ui.page.pagetitle.versement' };

export const versementRoutes: Routes = [
  {
    path: '',
    component: CadreFluxComponent,
    providers: [
      OffreVersement,
      VersementProvider,
      PrevisionVersementService,
      EnvoiVersement,
      PaiementCarte,
      parcours(VersementProvider, {
        ns: 'versement,profil,abondement',
        accueil: '/versement',
        perdu: 'ui.component.carte.version',
      }),
    ],
    children: [
      {
        path: '',
        canActivate: [debut],
        runGuardsAndResolvers: 'paramsOrQueryParamsChange',
        component: VersementAccueilComponent,
        data,
      },
      // Old links lead to the question that they stood before.
      { path: 'versement-es', redirectTo: 'frequence-versement' },
      { path: 'versement-er', redirectTo: 'frequence-versement' },
      {
        path: 'frequence-versement',
        canActivate: [apres(({ type }) => type && type !== 'abondement')],
        data,
        loadComponent: async () =>
          (await import('./frequence/versement-frequence.component')).VersementFrequenceComponent,
      },
      {
        path: 'donnees-fiscales',
        data,
        loadComponent: async () =>
          (await import('./donnees-fiscales/versement-donnees-fiscales.component')).VersementDonneesFiscalesComponent,
      },
      {
        path: 'versement-dispositif',
        canActivate: [apres(({ rythme }) => rythme)],
        data,
        loadComponent: async () => (await import('./montants/versement-montants.component')).VersementMontantsComponent,
      },
      {
        path: 'versement-support/:code',
        canActivate: [apres(({ montants }) => montants?.length)],
        data,
        loadComponent: async () => (await import('./supports/versement-supports.component')).VersementSupportsComponent,
      },
      {
        path: 'mode-reglement',
        canActivate: [isEnCours, apres(isReparti)],
        data,
        loadComponent: async () =>
          (await import('./reglement/versement-reglement.component')).VersementReglementComponent,
      },
      {
        path: 'versement-recap',
        canActivate: [avantEnvoi((reponses) => isReparti(reponses) && reponses.reglement)],
        canDeactivate: [isArrive],
        data,
        loadComponent: async () => (await import('./recap/versement-recap.component')).VersementRecapComponent,
      },
      {
        path: 'paiement-cb',
        canActivate: [isAPayer, apresEnvoi],
        data,
        loadComponent: async () => (await import('./carte/versement-carte.component')).VersementCarteComponent,
      },
      {
        path: 'retour-carte',
        data,
        loadComponent: async () => (await import('./carte/retour-carte.component')).RetourCarteComponent,
      },
      {
        path: SORT,
        canActivate: [isEnCours, apresEnvoi],
        data,
        loadComponent: async () => (await import('./synthese/versement-synthese.component')).VersementSyntheseComponent,
      },
      {
        path: 'abondement',
        data: { title: 'ui.component.nav_header.abondement' },
        loadComponent: async () => (await import('./abondement/mon-abondement.component')).MonAbondementComponent,
      },
      {
        path: 'abondement/:codedispositifMetier',
        data: { title: 'ui.component.nav_header.abondement' },
        loadComponent: async () => (await import('./abondement/mon-abondement.component')).MonAbondementComponent,
      },
    ],
  },
];
