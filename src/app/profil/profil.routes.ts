import { type Type } from '@angular/core';
import { type Route, type Routes } from '@angular/router';
import { CadrePagesComponent } from '@app/shared/page/cadre-pages.component';
import { MONTAGE, type Montage } from '@app/shared/questionnaire/montage';
import { etapesQuestionnaire } from '@app/shared/questionnaire/routes-questionnaire';

/** `titre`: the end of the key of the page's name. */
const page = (path: string, titre: string, loadComponent: () => Promise<Type<unknown>>): Route => ({
  path,
  loadComponent,
  data: {
    title: 'ui.page.pagetitle.profil',
    displayNavbar: true,
    titre: titre.includes('#') ? titre : `profil#ui.page.profil.main_page.${titre}`,
  },
});

const montage: Montage = {
  racine: '/profil/epargnant/risque',
  depart: '/profil/epargnant',
  fin: '/profil/epargnant',
};

export const profilRoutes: Routes = [
  {
    path: '',
    component: CadrePagesComponent,
    data: { ns: 'profil,journal,simulateur,quor-core:quor,quor-core:country' },
    children: [
      page('', 'titre', async () => (await import('./menu/menu.component')).MenuComponent),
      page(
        'coordonnees',
        'coordonnees',
        async () => (await import('./coordonnees/coordonnees-page.component')).CoordonneesPageComponent,
      ),
      page(
        'etat-civil',
        'etat_civil',
        async () => (await import('./etat-civil/etat-civil-page.component')).EtatCivilPageComponent,
      ),
      page(
        'coordonnees-bancaires',
        'donnees_bancaires',
        async () => (await import('./coordonnees-bancaires/profil-iban-page.component')).ProfilIbanPageComponent,
      ),
      page(
        'donnees-fiscales',
        'donnees_fiscales',
        async () => (await import('./fiscalite/fiscalite-page.component')).FiscalitePageComponent,
      ),
      page(
        'entreprises',
        'statut_pro',
        async () => (await import('./entreprises/entreprises-page.component')).EntreprisesPageComponent,
      ),
      page(
        'preferences-contact',
        'pref_contact',
        async () => (await import('./consentements/preferences-page.component')).PreferencesPageComponent,
      ),
      page(
        'consentements',
        'consentements',
        async () => (await import('./consentements/consentements-page.component')).ConsentementsPageComponent,
      ),
      page(
        'cookies',
        'cookies',
        async () => (await import('./consentements/cookies-page.component')).CookiesPageComponent,
      ),
      page(
        'mot-de-passe',
        'password',
        async () => (await import('./securite/mot-de-passe-page.component')).MotDePassePageComponent,
      ),
      page(
        'appareils',
        'appareils',
        async () => (await import('./securite/appareils-page.component')).AppareilsPageComponent,
      ),
      page(
        'donnees-collectees',
        'donnees-collectees',
        async () => (await import('./securite/donnees-collectees-page.component')).DonneesCollecteesPageComponent,
      ),
      page(
        'vision-agregee',
        'vision_agregee',
        async () => (await import('./securite/vision-agregee-page.component')).VisionAgregeePageComponent,
      ),
      page(
        'clause-beneficiaire',
        'clause_beneficiaire',
        async () => (await import('./documents/clause-beneficiaire.component')).ClauseBeneficiaireComponent,
      ),
      page(
        'documents-per',
        'docs_per_entreprise',
        async () => (await import('./documents/documents-per.component')).DocumentsPerComponent,
      ),
      page(
        'guide-tarifaire',
        'profil#ui.page.profil.guide_tarifaire.title_guide_tarifaire',
        async () => (await import('./documents/guide-tarifaire.component')).GuideTarifaireComponent,
      ),
      page(
        'epargnant',
        'profil_epargne',
        async () => (await import('./epargnant/profil-epargnant.component')).ProfilEpargnantComponent,
      ),
      page(
        'operations',
        'operations',
        async () => (await import('./operations/programmes-list.component')).ProgrammesListComponent,
      ),
      page(
        'operations/:idOp',
        'operations',
        async () => (await import('./operations/programme-detail.component')).ProgrammeDetailComponent,
      ),
    ],
  },
  {
    path: 'epargnant/risque',
    providers: [{ provide: MONTAGE, useValue: montage }],
    loadComponent: async () => (await import('./epargnant/questionnaire.component')).QuestionnaireComponent,
    children: [{ path: '', pathMatch: 'full', redirectTo: '/profil/epargnant' }, ...etapesQuestionnaire],
  },
];
