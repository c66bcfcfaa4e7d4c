import { inject, InjectionToken, type Provider, type ProviderToken } from '@angular/core';
import { type Alerte } from '@app/core/alerte';
import { type Chemin, type Flux } from '@app/core/flux';
import { type Droit } from '@app/core/security';
import { type Observable } from 'rxjs';

/** What its frame and its steps ask of a flow: most often its provider. */
export interface Parcours {
  readonly flux: Flux;
  readonly chemin: Chemin;
  load(): Observable<unknown>;
  /** Whether what was answered is still offered, once all is loaded. */
  readonly isOffert?: () => boolean;
  /** See `getDroit`. */
  readonly droit?: () => Droit | undefined;
  /** What the account keeper tells savers about it, by the place where it stands. */
  readonly messages?: () => Partial<Record<'bandeau' | 'haut' | 'popin', readonly Alerte[]>> | undefined;
  /** The saver leaves all of it. */
  readonly quitter?: () => void;
}

export interface Cadre {
  /** The namespaces of its texts. */
  ns: string;
  /** The address of the first step; none where all steps share one. */
  accueil?: string;
  /** False where the request leaves with its papers, and takes no code. */
  avecPreuve?: boolean;
  /** Said of an order that was lost, and can't leave again as it was filled in. */
  perdu?: string;
}

export const PARCOURS = new InjectionToken<Cadre & { provider: Parcours }>('PARCOURS');

/** An advisor may prepare any order, and sends it only with this right; without one, only the saver does. */
export const getDroit = ({ droit = () => 'individuOperation.valider' }: Parcours) => droit();

/** For the route around the steps: `component: CadreFluxComponent, providers: [X, parcours(X, { ns: 'x', accueil: '/x' })]`. */
export const parcours = (token: ProviderToken<Parcours>, cadre: Cadre): Provider => ({
  provide: PARCOURS,
  useFactory: () => ({ ...cadre, provider: inject(token) }),
});
