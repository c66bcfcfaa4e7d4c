import { inject, type Type } from '@angular/core';
import { type CanActivateFn, type Route, Router, type Routes } from '@angular/router';
import { LETTRE_OUVERTE } from '@app/shared/flux/abandon.component';
import { gardes, isArrive } from '@app/shared/flux/gardes';
import { PARCOURS } from '@app/shared/flux/parcours';
import { AccueilLettreComponent } from './accueil-lettre.component';
import { type SorteLettre } from './lettre';
import { LettreProvider } from './lettre.provider';
import { ReponseLettre, type ReponsesLettre } from './reponse';
import { CadreLettreComponent, getParcoursLettre, ouvrirLettre } from './cadre-lettre.component';

type Gardes<R extends ReponsesLettre> = ReturnType<typeof gardes<R>>;

interface RoutesLettre<R extends ReponsesLettre> {
  page: SorteLettre['page'];
  /** The step that sends. */
  recap: string;
  /** All that is sent was answered. */
  isComplet: (reponses: Partial<R>) => unknown;
  /** The questions of the flow. */
  etapes: (gardes: Gardes<R>) => Route[];
}

/** Every plan that takes something has its funds: an answer is never sent in part. */
export const isLettreRepartie = ({ plans, fonds }: ReponsesLettre, sansFonds: readonly string[] = []) =>
  !!plans && Object.keys(plans).every((cle) => sansFonds.includes(cle) || fonds?.[cle]);

/** For the questions: a letter that is closed, or was answered on an earlier visit, has none. */
const isOuverte: CanActivateFn = () => {
  const { lettre } = inject(LettreProvider);
  return !lettre.isChargee() || lettre.isOuverte() || inject(Router).parseUrl(lettre.accueil());
};

/** The letter, the home, the questions, the recap and the confirmation, below `page/:id`. */
export function getRoutesLettre<R extends ReponsesLettre>(
  provider: Type<LettreProvider>,
  { page, recap, isComplet, etapes }: RoutesLettre<R>,
): Routes {
  const lesGardes = gardes<R>(ReponseLettre, {
    accueil: `/${page}/:id`,
    envoi: `/${page}/:id/${recap}`,
    fin: `/${page}/:id/synthese`,
  });
  const data = { title: `ui.page.pagetitle.${page}` };
  const pages: Route[] = [
    { path: '', component: AccueilLettreComponent },
    { path: 'lettre', loadComponent: async () => (await import('./mot-entreprise.component')).MotEntrepriseComponent },
    ...etapes(lesGardes).map((etape) => ({ ...etape, canActivate: [...(etape.canActivate ?? []), isOuverte] })),
    {
      path: recap,
      canActivate: [lesGardes.avantEnvoi(isComplet)],
      canDeactivate: [isArrive],
      loadComponent: async () => (await import('./recap-lettre.component')).RecapLettreComponent,
    },
    {
      path: 'synthese',
      canActivate: [lesGardes.apresEnvoi],
      loadComponent: async () => (await import('./synthese-lettre.component')).SyntheseLettreComponent,
    },
  ];
  return [
    {
      path: '',
      component: CadreLettreComponent,
      canActivate: [ouvrirLettre],
      providers: [
        provider,
        { provide: LettreProvider, useExisting: provider },
        { provide: PARCOURS, useFactory: getParcoursLettre },
        { provide: LETTRE_OUVERTE, useFactory: () => inject(provider).lettre.operation },
        { provide: ReponseLettre, useFactory: () => inject(provider).reponse },
      ],
      children: pages.map((route) => ({ data, ...route })),
    },
  ];
}
