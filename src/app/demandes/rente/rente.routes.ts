import { type Routes } from '@angular/router';
import { OrganisationEnum } from '@app/core/organisation';
import { CadreFluxComponent } from '@app/shared/flux/cadre-flux.component';
import { gardes, isArrive } from '@app/shared/flux/gardes';
import { parcours } from '@app/shared/flux/parcours';
import { siOuvert } from '../si-ouvert';
import { RenteAccueilComponent } from './accueil.component';
import { ChoixRenteComponent } from './choix-rente.component';
import { RenteDocumentsComponent } from './documents.component';
import { RenteDonneesPersonnellesComponent } from './donnees-personnelles.component';
import { RenteInfosFiscalesComponent } from './infos-fiscales.component';
import { RenteInfosComponent } from './infos.component';
import { type ReponsesRente } from './reponses';
import { RenteSyntheseComponent } from './synthese.component';
import { RenteProvider } from './rente.provider';

const { debut, apres, avantEnvoi, apresEnvoi } = gardes<ReponsesRente>(RenteProvider, {
  accueil: '/demande-rente',
  envoi: '/demande-rente/documents',
  fin: '/demande-rente/synthese',
});

const data = { title: 'ui.page.pagetitle.demande_rente' };

export const renteRoutes: Routes = [
  {
    path: '',
    component: CadreFluxComponent,
    canActivate: [siOuvert((activations) => activations.forRetraite(OrganisationEnum.ACTIVATION_RENTE_PER))],
    providers: [
      RenteProvider,
      parcours(RenteProvider, {
        ns: 'demande-rente,profil,quor-core:base-juridique,journal,customer-service',
        accueil: '/demande-rente',
        avecPreuve: false,
      }),
    ],
    children: [
      { path: '', canActivate: [debut], component: RenteAccueilComponent, data },
      { path: 'infos', component: RenteInfosComponent, canActivate: [apres(({ idContrat }) => idContrat)], data },
      {
        path: 'infos-fiscales',
        component: RenteInfosFiscalesComponent,
        canActivate: [apres(({ idContrat }) => idContrat)],
        data,
      },
      {
        path: 'choix-rente',
        component: ChoixRenteComponent,
        canActivate: [apres(({ idContrat, fiscalite }) => idContrat && fiscalite)],
        data,
      },
      {
        path: 'donnees-personnelles',
        component: RenteDonneesPersonnellesComponent,
        canActivate: [apres(({ isChoisi }) => isChoisi)],
        data,
      },
      {
        path: 'documents',
        component: RenteDocumentsComponent,
        canActivate: [avantEnvoi(({ isChoisi }) => isChoisi)],
        canDeactivate: [isArrive],
        data,
      },
      { path: 'synthese', component: RenteSyntheseComponent, canActivate: [apresEnvoi], data },
    ],
  },
];
