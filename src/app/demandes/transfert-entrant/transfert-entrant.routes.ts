import { type Routes } from '@angular/router';
import { CadreFluxComponent } from '@app/shared/flux/cadre-flux.component';
import { gardes, isArrive } from '@app/shared/flux/gardes';
import { parcours } from '@app/shared/flux/parcours';
import { siOuvert } from '../si-ouvert';
import { TransfertChoixComponent } from './choix.component';
import { TransfertDocumentsComponent } from './documents.component';
import { TransfertSyntheseComponent } from './synthese.component';
import { type ReponsesTransfert, TransfertEntrantProvider } from './transfert-entrant.provider';

const { debut, avantEnvoi, apresEnvoi } = gardes<ReponsesTransfert>(TransfertEntrantProvider, {
  accueil: '/demande-transfert-entrant',
  envoi: '/demande-transfert-entrant/documents',
  fin: '/demande-transfert-entrant/synthese',
});

const data = { title: 'ui.page.pagetitle.demandetransfertrent' };

export const transfertEntrantRoutes: Routes = [
  {
    path: '',
    component: CadreFluxComponent,
    canActivate: [siOuvert((activations) => activations.forTransfertEntrant())],
    providers: [
      TransfertEntrantProvider,
      parcours(TransfertEntrantProvider, {
        ns: 'demande-transfert-entrant,quor-core:base-juridique,quor-core:requests,journal',
        accueil: '/demande-transfert-entrant',
        avecPreuve: false,
      }),
    ],
    children: [
      { path: '', canActivate: [debut], component: TransfertChoixComponent, data },
      {
        path: 'documents',
        component: TransfertDocumentsComponent,
        canActivate: [avantEnvoi(({ choix }) => choix)],
        canDeactivate: [isArrive],
        data,
      },
      { path: 'synthese', component: TransfertSyntheseComponent, canActivate: [apresEnvoi], data },
    ],
  },
];
