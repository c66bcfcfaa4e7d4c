import { type Type } from '@angular/core';
import { type Route, type Routes } from '@angular/router';
import { gardes, isArrive } from '@app/shared/flux/gardes';
import { AccueilBulletinComponent } from './accueil-bulletin.component';
import { type ReponsesBulletin } from './textes-bulletin';
import { BulletinProvider } from './bulletin.provider';
import { CadreBulletinComponent, ouvrirBulletin } from './cadre-bulletin.component';

type Reponses = ReponsesBulletin;
type Gardes<R extends Reponses> = ReturnType<typeof gardes<R>>;

interface RoutesLettre<R extends Reponses> {
  page: BulletinProvider['page'];
  /** The step that sends. */
  recap: string;
  /** All that is sent was answered. */
  isComplet: (reponses: Partial<R>) => unknown;
  /** The questions of the flow. */
  etapes: (gardes: Gardes<R>) => Route[];
}

/** Every plan that takes something has its funds: an answer is never sent in part. */
export const isLettreRepartie = ({ plans, fonds }: Reponses, sansFonds: readonly string[] = []) =>
  !!plans && Object.keys(plans).every((cle) => sansFonds.includes(cle) || fonds?.[cle]);

/** The letter, the home, the questions, the recap and the confirmation, below `page/:id`. */
export function getRoutesBulletin<R extends Reponses>(
  provider: Type<BulletinProvider<R>>,
  { page, recap, isComplet, etapes }: RoutesLettre<R>,
): Routes {
  const lesGardes = gardes<R>(provider, {
    accueil: `/${page}/:id`,
    envoi: `/${page}/:id/${recap}`,
    fin: `/${page}/:id/synthese`,
  });
  const data = { title: `ui.page.pagetitle.${page}` };
  const pages: Route[] = [
    { path: '', component: AccueilBulletinComponent },
    { path: 'lettre', loadComponent: async () => (await import('./lettre.component')).LettreComponent },
    ...etapes(lesGardes),
    {
      path: recap,
      canActivate: [lesGardes.avantEnvoi(isComplet)],
      canDeactivate: [isArrive],
      loadComponent: async () => (await import('./recap-bulletin.component')).RecapBulletinComponent,
    },
    {
      path: 'synthese',
      canActivate: [lesGardes.apresEnvoi],
      loadComponent: async () => (await import('./synthese-bulletin.component')).SyntheseBulletinComponent,
    },
  ];
  return [
    {
      path: '',
      component: CadreBulletinComponent,
      canActivate: [ouvrirBulletin],
      providers: [provider, { provide: BulletinProvider, useExisting: provider }],
      children: pages.map((route) => ({ data, ...route })),
    },
  ];
}
