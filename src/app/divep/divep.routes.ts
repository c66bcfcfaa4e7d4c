import { inject } from '@angular/core';
import { type CanActivateFn, Router, type Routes } from '@angular/router';
import { CadreFluxComponent } from '@app/shared/flux/cadre-flux.component';
import { gardes, isArrive } from '@app/shared/flux/gardes';
import { parcours } from '@app/shared/flux/parcours';
import { MONTAGE, type Montage } from '@app/shared/questionnaire/montage';
import { QuestionnaireProvider } from '@app/shared/questionnaire/questionnaire.provider';
import { etapesQuestionnaire } from '@app/shared/questionnaire/routes-questionnaire';
import { DivepAccueilComponent } from './accueil/divep-accueil.component';
import { DivepProvider, isOuvert, type ReponsesDivep, RISQUE } from './divep.provider';

const { debut, apres, avantEnvoi, apresEnvoi } = gardes<ReponsesDivep>(DivepProvider, {
  accueil: '/divep',
  envoi: '/divep/validation',
  fin: '/divep/synthese',
});

const data = { title: 'ui.page.pagetitle.divep' };
const hasHorizon = ({ contexte, horizon }: Partial<ReponsesDivep>) => contexte && horizon;

const montage = { racine: RISQUE, depart: '/divep/profil', fin: `${RISQUE}/synthese` };

/** The result of the questionnaire is there to read. */
const isRepondu: CanActivateFn = () =>
  inject(QuestionnaireProvider).isEnregistre() || inject(Router).parseUrl(montage.depart);

export const divepRoutes: Routes = [
  {
    path: '',
    component: CadreFluxComponent,
    providers: [DivepProvider, parcours(DivepProvider, { ns: 'divep,profil-epargnant', accueil: '/divep' })],
    children: [
      { path: '', canActivate: [debut], component: DivepAccueilComponent, data },
      {
        path: 'projet',
        canActivate: [isOuvert, apres(({ contexte }) => contexte)],
        data,
        loadComponent: async () => (await import('./projet/divep-projet.component')).DivepProjetComponent,
      },
      {
        path: 'echeance',
        canActivate: [isOuvert, apres(({ contexte, projet }) => contexte && projet)],
        data,
        loadComponent: async () => (await import('./echeance/divep-echeance.component')).DivepEcheanceComponent,
      },
      {
        path: 'profil',
        canActivate: [isOuvert, apres(hasHorizon)],
        providers: [
          { provide: MONTAGE, useFactory: (): Montage => ({ ...montage, chemin: inject(DivepProvider).chemin }) },
        ],
        children: [
          {
            path: '',
            pathMatch: 'full',
            data,
            loadComponent: async () => (await import('./profil/divep-profil.component')).DivepProfilComponent,
          },
          {
            path: 'risque/synthese',
            canActivate: [isRepondu],
            data,
            loadComponent: async () => (await import('./profil/risque-synthese.component')).RisqueSyntheseComponent,
          },
          { path: 'risque', children: etapesQuestionnaire },
        ],
      },
      {
        path: 'proposition',
        canActivate: [isOuvert, apres((reponses) => hasHorizon(reponses) && reponses.profil)],
        data,
        loadComponent: async () =>
          (await import('./proposition/divep-proposition.component')).DivepPropositionComponent,
      },
      {
        path: 'validation',
        canActivate: [isOuvert, avantEnvoi(({ proposition }) => proposition)],
        canDeactivate: [isArrive],
        data,
        loadComponent: async () => (await import('./validation/divep-validation.component')).DivepValidationComponent,
      },
      {
        path: 'synthese',
        canActivate: [apresEnvoi],
        data,
        loadComponent: async () => (await import('./synthese/divep-synthese.component')).DivepSyntheseComponent,
      },
      {
        path: 'consultation',
        data,
        loadComponent: async () =>
          (await import('./consultation/divep-consultation.component')).DivepConsultationComponent,
      },
    ],
  },
];
