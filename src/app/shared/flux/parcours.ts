import { inject, InjectionToken, type Provider, type ProviderToken } from '@angular/core';
import { type Chemin, type Flux } from '@app/core/flux';
import { type Droit } from '@app/core/security';
import { type Observable } from 'rxjs';
import { type Annonces, ANNONCES } from '../messages/annonces.component';

/** The provider of a flow, as its frame and its steps see it. */
export interface Parcours {
  readonly flux: Flux;
  readonly chemin: Chemin;
  load(): Observable<unknown>;
  /** Whether what was answered is still offered, once all is loaded. */
  readonly isOffert?: () => boolean;
  /** See `<app-cadre-flux>`. */
  readonly droit?: () => Droit | undefined;
  readonly messages?: Annonces;
  /** The saver leaves all of it. */
  readonly quitter?: () => void;
}

/** What its frame says and asks: see `<app-cadre-flux>`. */
interface Cadre {
  ns: string;
  accueil: string;
  avecPreuve?: boolean;
  perdu?: string;
}

export const PARCOURS = new InjectionToken<Cadre & { provider: Parcours }>('PARCOURS');

/** For the route around the steps: `component: CadreFluxComponent, providers: [X, parcours(X, { ns: 'x', accueil: '/x' })]`. */
export const parcours = (token: ProviderToken<Parcours>, cadre: Cadre): Provider[] => [
  { provide: PARCOURS, useFactory: () => ({ ...cadre, provider: inject(token) }) },
  { provide: ANNONCES, useFactory: () => inject(token).messages },
];
