import { inject } from '@angular/core';
import { type CanActivateFn, type CanMatchFn, Router, type Routes } from '@angular/router';
import { DemandesState } from '@app/core/demandes';
import { JuridiqueState } from '@app/core/juridique';
import { SalarieState } from '@app/core/entreprise/salaries.state';
import { gardes, isArrive } from '@app/shared/flux/gardes';
import { provideStates } from '@ngxs/store';
import { RachatAccueilComponent } from './accueil/rachat-accueil.component';
import { type Depart, type ReponsesRachat } from './reponses';
import { RachatComponent } from './rachat.component';
import { RachatProvider } from './rachat.provider';

const { apres, avantEnvoi, apresEnvoi } = gardes<ReponsesRachat>(RachatProvider, {
  accueil: '/rachat',
  envoi: '/rachat/recap',
  fin: '/rachat/synthese',
});

/** After a withdrawal, a step that is opened again begins another one. */
const nouveau: CanActivateFn = () => !inject(RachatProvider).flux.isAccepte() || inject(Router).parseUrl('/rachat');
const etape = (isAnswered: (reponses: ReponsesRachat) => unknown) => [nouveau, apres(isAnswered)];

const isProgramme = ({ frequence }: ReponsesRachat) => !!frequence?.isProgramme;
const matchProgramme: CanMatchFn = () => isProgramme(inject(RachatProvider).flux.reponses());
const depuis =
  (...parcours: Depart['parcours'][]) =>
  ({ depart }: ReponsesRachat) =>
    !!depart && parcours.includes(depart.parcours);

const data = { title: 'ui.page.pagetitle.rachat' };

export const rachatRoutes: Routes = [
  {
    path: '',
    component: RachatComponent,
    providers: [provideStates([DemandesState, JuridiqueState, SalarieState]), RachatProvider],
    children: [
      { path: '', component: RachatAccueilComponent, data },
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
      {
        path: 'saisie',
        canActivate: etape(depuis('DISPO', 'TOTAL')),
        data,
        loadComponent: async () => (await import('./saisie/saisie.component')).RachatSaisieComponent,
      },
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
        canActivate: [nouveau, avantEnvoi(({ montant }) => montant)],
        canDeactivate: [isArrive],
        data,
        loadComponent: async () =>
          (await import('./programme/recap-programme.component')).RachatRecapProgrammeComponent,
      },
      {
        path: 'recap',
        canActivate: [nouveau, avantEnvoi(({ retrait }) => retrait)],
        canDeactivate: [isArrive],
        data,
        loadComponent: async () => (await import('./recap/recap.component')).RachatRecapComponent,
      },
      { path: 'validation', redirectTo: 'recap' },
      {
        path: 'synthese',
        canActivate: [apresEnvoi],
        data,
        loadComponent: async () => (await import('./synthese/synthese.component')).RachatSyntheseComponent,
      },
      {
        path: 'article83/documents-requis',
        canActivate: etape(depuis('CONTRAT')),
        data,
        loadComponent: async () => (await import('./contrat/documents-requis.component')).DocumentsRequisComponent,
      },
      {
        path: 'article83/pieces-justificatives',
        canActivate: [nouveau, avantEnvoi(depuis('CONTRAT'))],
        data,
        loadComponent: async () =>
          (await import('./contrat/pieces-justificatives.component')).PiecesJustificativesComponent,
      },
      {
        path: 'article83/demande-enregistree',
        canActivate: [apresEnvoi],
        data,
        loadComponent: async () =>
          (await import('./contrat/demande-enregistree.component')).DemandeEnregistreeComponent,
      },
    ],
  },
];
