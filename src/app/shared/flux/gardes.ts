import { inject, type ProviderToken } from '@angular/core';
import { type CanActivateFn, type CanDeactivateFn, Router } from '@angular/router';
import { type Flux } from '@app/core/flux';
import { SecurisationService } from './securisation/securisation.service';

interface Adresses {
  /** The first step. */
  accueil: string;
  /** The step that sends the order, and tells what became of it. */
  envoi: string;
  /** The confirmation. */
  fin: string;
}

/** What the routes of a flow check: the answers before a step, and whether the order has left. */
export function gardes<Reponses extends object>(
  token: ProviderToken<{ flux: Flux<Reponses> }>,
  { accueil, envoi, fin }: Adresses,
) {
  const garde =
    (isAnswered: (reponses: Partial<Reponses>) => unknown, isEnvoi = false): CanActivateFn =>
    () => {
      const { flux } = inject(token);
      const router = inject(Router);
      if (flux.isAccepte()) return router.parseUrl(fin);
      if (flux.isEnvoye()) return isEnvoi || router.parseUrl(envoi);
      return !!isAnswered(flux.reponses()) || router.parseUrl(accueil);
    };
  return {
    /** For a step: what must have been answered before it. */
    apres: (isAnswered: (reponses: Partial<Reponses>) => unknown) => garde(isAnswered),
    /** For the step that sends. */
    avantEnvoi: (isAnswered: (reponses: Partial<Reponses>) => unknown) => garde(isAnswered, true),
    /** For the confirmation. */
    apresEnvoi: (() => inject(token).flux.isAccepte() || inject(Router).parseUrl(accueil)) as CanActivateFn,
  };
}

/** For the step that sends: the browser's Back waits for an order on its way; the end of a session does not. */
export const isArrive: CanDeactivateFn<unknown> = () =>
  !inject(SecurisationService).isSubmitting() || inject(Router).currentNavigation()?.trigger === 'imperative';
