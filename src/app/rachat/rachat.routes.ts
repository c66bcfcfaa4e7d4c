import { inject } from '@angular/core';
import { type CanActivateFn, type CanMatchFn, type Route, Router, type Routes } from '@angular/router';
import { CadreFluxComponent } from '@app/shared/flux/cadre-flux.component';
import { gardes, isArrive, reprendre } from '@app/shared/flux/gardes';
import { parcours } from '@app/shared/flux/parcours';
import { RachatAccueilComponent } from './accueil/rachat-accueil.component';
import { type DepartRachat, type ReponsesRachat } from './reponses';
import { RachatProvider } from './rachat.provider';

const epargne = gardes<ReponsesRachat>(RachatProvider, {
  accueil: '/rachat',
  envoi: '/rachat/recap',
  fin: '/rachat/synthese',
});
const contrat = gardes<ReponsesRachat>(RachatProvider, {
  accueil: '/rachat',
  envoi: '/rachat/article83/pieces-justificatives',
  fin: '/rachat/article83/demande-enregistree',
});

/** After a withdrawal, a step that is opened again begins another one. */
const nouveau: CanActivateFn = () => {
  const { flux } = inject(RachatProvider);
  return reprendre(flux) ?? (!flux.isAccepte() || inject(Router).parseUrl('/rachat'));
};
/** A withdrawal that has left is told where it was sent from: savings and contracts have pages of their own. */
const pourContrat =
  (isPour: boolean): CanActivateFn =>
  () => {
    const { depart } = inject(RachatProvider).flux.reponses();
    const isContrat = depart?.parcours === 'CONTRAT';
    const envoi = isContrat ? '/rachat/article83/pieces-justificatives' : '/rachat/recap';
    return !depart || isContrat === isPour || inject(Router).parseUrl(envoi);
  };
/** The outcome of a withdrawal is told where it was sent from. */
const debut: CanActivateFn = (route, state) => {
  const isContrat = inject(RachatProvider).flux.reponses().depart?.parcours === 'CONTRAT';
  return (isContrat ? contrat : epargne).debut(route, state);
};
const etape = (isAnswered: (reponses: ReponsesRachat) => unknown) => [
  nouveau,
  pourContrat(false),
  epargne.apres(isAnswered),
];

const isProgramme = ({ frequence }: ReponsesRachat) => !!frequence?.isProgramme;
const matchProgramme: CanMatchFn = () => isProgramme(inject(RachatProvider).flux.reponses());
const depuis =
  (...parcours: DepartRachat['parcours'][]) =>
  ({ depart }: ReponsesRachat) =>
    !!depart && parcours.includes(depart.parcours);
const matchEvenement: CanMatchFn = () => !!depuis('TOTAL')(inject(RachatProvider).flux.reponses());

const data = { title: 'ui.page.pagetitle.rachat' };

const saisie: Route = {
  path: 'saisie',
  canActivate: etape(depuis('DISPO', 'TOTAL')),
  data,
  loadComponent: async () => (await import('./saisie/saisie.component')).RachatSaisieComponent,
};

export const rachatRoutes: Routes = [
  {
    path: '',
    component: CadreFluxComponent,
    providers: [
      RachatProvider,
      parcours(RachatProvider, {
        ns: 'rachat,suivi,upload,quor-core:base-juridique,quor-core:operations,profil',
        accueil: '/rachat',
      }),
    ],
    children: [
      {
        path: '',
        canActivate: [debut],
        runGuardsAndResolvers: 'paramsOrQueryParamsChange',
        component: RachatAccueilComponent,
        data,
      },
      {
        path: 'frequence',
        canActivate: etape(depuis('DISPO')),
        data,
        loadComponent: async () => (await import('./programme/frequence.component')).RachatFrequenceComponent,
      },
      {
        path: 'souhait-epargne',
        canActivate: etape(isProgramme),
        data,
        loadComponent: async () =>
          (await import('./programme/souhait-epargne.component')).RachatSouhaitEpargneComponent,
      },
      {
        path: 'montant-periode',
        canActivate: etape(isProgramme),
        data,
        loadComponent: async () =>
          (await import('./programme/montant-periode.component')).RachatCritereMontantPeriodeComponent,
      },
      {
        path: 'montant-percu',
        canActivate: etape(({ cadre }) => cadre),
        data,
        loadComponent: async () => (await import('./programme/montant-percu.component')).RachatMontantPercuComponent,
      },
      {
        path: 'avoirs-eligibles',
        canActivate: etape(depuis('TOTAL')),
        data,
        loadComponent: async () =>
          (await import('./avoirs-eligibles/avoirs-eligibles.component')).RachatAvoirsEligiblesComponent,
      },
      {
        path: 'documents-requis',
        canActivate: etape(depuis('TOTAL')),
        data,
        loadComponent: async () =>
          (await import('./documents/documents-requis.component')).RachatDocumentRequisComponent,
      },
      // Who goes on without the event opens the page anew.
      { ...saisie, canMatch: [matchEvenement] },
      saisie,
      { path: 'saisie-detail', redirectTo: 'saisie' },
      { path: 'choix-remboursement', redirectTo: 'saisie' },
      {
        path: 'coordonnees',
        canActivate: etape((reponses) => reponses.retrait ?? reponses.montant),
        data,
        loadComponent: async () => (await import('./coordonnees/coordonnees.component')).RachatCoordonneesComponent,
      },
      {
        path: 'recap',
        canMatch: [matchProgramme],
        canActivate: [nouveau, epargne.avantEnvoi(({ montant }) => montant)],
        canDeactivate: [isArrive],
        data,
        loadComponent: async () =>
          (await import('./programme/recap-programme.component')).RachatRecapProgrammeComponent,
      },
      {
        path: 'recap',
        canActivate: [nouveau, pourContrat(false), epargne.avantEnvoi(({ retrait }) => retrait)],
        canDeactivate: [isArrive],
        data,
        loadComponent: async () => (await import('./recap/recap.component')).RachatRecapComponent,
      },
      { path: 'validation', redirectTo: 'recap' },
      {
        path: 'synthese',
        canActivate: [epargne.apresEnvoi],
        data,
        loadComponent: async () => (await import('./synthese/synthese.component')).RachatSyntheseComponent,
      },
      {
        path: 'article83/documents-requis',
        canActivate: [nouveau, pourContrat(true), contrat.apres(depuis('CONTRAT'))],
        data,
        loadComponent: async () => (await import('./contrat/documents-requis.component')).DocumentsRequisComponent,
      },
      {
        path: 'article83/pieces-justificatives',
        canActivate: [nouveau, pourContrat(true), contrat.avantEnvoi(depuis('CONTRAT'))],
        canDeactivate: [isArrive],
        data,
        loadComponent: async () =>
          (await import('./contrat/pieces-justificatives.component')).PiecesJustificativesComponent,
      },
      {
        path: 'article83/demande-enregistree',
        canActivate: [contrat.apresEnvoi],
        data,
        loadComponent: async () =>
          (await import('./contrat/demande-enregistree.component')).DemandeEnregistreeComponent,
      },
    ],
  },
];
