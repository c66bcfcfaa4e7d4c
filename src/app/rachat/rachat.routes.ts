import { inject } from '@angular/core';
import { type CanActivateFn, type CanMatchFn, Router, type Routes } from '@angular/router';
import { gardes, isArrive } from '@app/shared/flux/gardes';
import { RachatAccueilComponent } from './accueil/rachat-accueil.component';
import { type Depart, type ReponsesRachat } from './chemin';
import { RachatComponent } from './rachat.component';
import { RachatProvider } from './rachat.provider';

const { apres, avantEnvoi, apresEnvoi } = gardes<ReponsesRachat>(RachatProvider, {
  accueil: '/rachat',
  envoi: '/rachat/validation',
  fin: '/rachat/synthese',
});

/** After a withdrawal, a step that is opened again begins another one. */
const nouveau: CanActivateFn = () => !inject(RachatProvider).flux.isAccepte() || inject(Router).parseUrl('/rachat');
const etape = (isAnswered: (reponses: ReponsesRachat) => unknown) => [nouveau, apres(isAnswered)];

const isProgramme = ({ frequence }: ReponsesRachat) => !!frequence?.isProgramme;
const matchProgramme: CanMatchFn = () => isProgramme(inject(RachatProvider).flux.reponses());
/** A regular withdrawal is sent from the page that sums it up. */
const versRecap: CanActivateFn = () =>
  !isProgramme(inject(RachatProvider).reponses()) || inject(Router).parseUrl('/rachat/recap');
const depuis =
  (...parcours: Depart['parcours'][]) =>
  ({ depart }: ReponsesRachat) =>
    !!depart && parcours.includes(depart.parcours);
/** All is taken, or amounts were given. */
const isSaisi = ({ choix, saisies }: ReponsesRachat) =>
  choix === 'PARTIEL' ? !!saisies && Object.keys(saisies).length > 0 : !!choix;

const data = { title: 'ui.page.pagetitle.rachat' };

export const rachatRoutes: Routes = [
  {
    path: '',
    component: RachatComponent,
    providers: [RachatProvider],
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
        path: 'choix-remboursement',
        canActivate: etape(depuis('DISPO', 'TOTAL')),
        data,
        loadComponent: async () =>
          (await import('./choix/choix-remboursement.component')).RachatChoixRemboursementComponent,
      },
      {
        path: 'saisie',
        canActivate: etape(({ choix }) => choix),
        data,
        loadComponent: async () => (await import('./saisie/saisie.component')).RachatSaisieComponent,
      },
      {
        path: 'saisie-detail',
        canActivate: etape(({ choix }) => choix),
        data,
        loadComponent: async () => (await import('./saisie/saisie-detail.component')).RachatSaisieDetailComponent,
      },
      {
        path: 'coordonnees',
        canActivate: etape((reponses) => isSaisi(reponses) || reponses.montant),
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
        canActivate: etape(isSaisi),
        data,
        loadComponent: async () => (await import('./recap/recap.component')).RachatRecapComponent,
      },
      {
        path: 'validation',
        canActivate: [nouveau, versRecap, avantEnvoi(isSaisi)],
        canDeactivate: [isArrive],
        data,
        loadComponent: async () => (await import('./validation/validation.component')).RachatValidationComponent,
      },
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
