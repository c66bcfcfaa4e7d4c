import { inject, type ProviderToken } from '@angular/core';
import {
  type ActivatedRouteSnapshot,
  type CanActivateFn,
  type CanDeactivateFn,
  Router,
  type UrlTree,
} from '@angular/router';
import { isOnTheWay, isSurUnePage } from '@app/core/app/app.model';
import { AppProvider } from '@app/core/app/app.provider';
import { isDejaVue, isParRetour } from '@app/core/app/page-quittee';
import { isDUneAutreSession } from '@app/core/app/page-session';
import { Envois } from '@app/core/envoi';
import { type Flux } from '@app/core/flux';

/** `:id` in an address stands for the parameter of that name in the page's own. */
interface Adresses {
  /** The first step. */
  accueil: string;
  /** The step that sends the order, and tells what became of it. */
  envoi: string;
  /** The confirmation. */
  fin: string;
  /** Where the order shows, when not among the operations. */
  suivi?: string;
}

/**
 * Back, Forward or the way back of a page goes on with an order that was left for a look elsewhere, also past what had to be
 * read or tried again first. From one that is over, or of an earlier session, with which its answers have gone, it leads home.
 * Any other way begins anew.
 */
export function reprendre(flux: Pick<Flux, 'isFini' | 'isLaisse' | 'recommencer'>): UrlTree | undefined {
  const router = inject(Router);
  const isRetour = isDejaVue(router) || isParRetour(router);
  if (flux.isLaisse() && !isRetour && !isOnTheWay(router.url)) flux.recommencer();
  return (flux.isFini() && isRetour) || isDUneAutreSession(router) ? router.parseUrl('/dashboard') : undefined;
}

/** The guards of a flow's routes: they check the answers before a step, and whether the order has left. */
export function gardes<Reponses extends object>(
  token: ProviderToken<{ flux: Flux<Reponses> }>,
  { accueil, envoi, fin, suivi = '/operations' }: Adresses,
) {
  const garde =
    (isAnswered: (reponses: Partial<Reponses>) => unknown, isEnvoi = false): CanActivateFn =>
    (route) => {
      const { flux } = inject(token);
      const aller = versAdresse(route);
      const sortie = reprendre(flux);
      if (sortie) return sortie;
      if (flux.isAccepte()) return aller(fin);
      if (flux.isEnvoye()) return isEnvoi || aller(envoi);
      return !!isAnswered(flux.reponses()) || aller(accueil);
    };
  return {
    /** For the first step: an order in doubt opens the page that tells of it. */
    debut: ((route) => {
      const { flux } = inject(token);
      return reprendre(flux) ?? (!flux.isEnDoute() || versAdresse(route)(envoi));
    }) as CanActivateFn,
    /** For a step: what must have been answered before it. Who comes back there after a login reads why it begins anew. */
    apres:
      (isAnswered: (reponses: Partial<Reponses>) => unknown): CanActivateFn =>
      (route, state) => {
        const app = inject(AppProvider);
        const isPartiAvant = isOnTheWay(inject(Router).url) ? inject(token).flux.isPartiAvant() : undefined;
        void isPartiAvant?.then((isParti) => {
          if (!isParti) app.showSnackBar({ message: 'ui.component.envoi.tard.non_parti', opts: { isFait: true } });
        });
        return garde(isAnswered)(route, state);
      },
    /**
     * For the step that sends. Who comes back there after a login finds the order among his operations, or reads that it had not
     * left: the tab has forgotten it.
     */
    avantEnvoi:
      (isAnswered: (reponses: Partial<Reponses>) => unknown): CanActivateFn =>
      (route, state) => {
        const [router, envois, debut] = [inject(Router), inject(Envois), versAdresse(route)(accueil)];
        const isPartiAvant = isSurUnePage(router) ? undefined : inject(token).flux.isPartiAvant();
        if (!isPartiAvant) return garde(isAnswered, true)(route, state);
        return isPartiAvant.then((isParti) => {
          if (!isParti) void envois.quitter(router.serializeUrl(debut));
          return router.parseUrl(suivi);
        });
      },
    /** For the confirmation. After a login the order is over, and another one does not begin by itself. */
    apresEnvoi: ((route) => {
      const { flux } = inject(token);
      const suite = isSurUnePage(inject(Router)) ? accueil : '/dashboard';
      return flux.isAccepte() || (reprendre(flux) ?? versAdresse(route)(suite));
    }) as CanActivateFn,
  };
}

function versAdresse(route: ActivatedRouteSnapshot) {
  const router = inject(Router);
  return (adresse: string) =>
    router.parseUrl(adresse.replace(/:(\w+)/g, (_, nom: string) => encodeURIComponent(getParametre(route, nom))));
}

/** A parameter of the opened page, or of a page around it. */
export const getParametre = ({ pathFromRoot }: ActivatedRouteSnapshot, nom: string): string =>
  pathFromRoot.reduce((trouve, { paramMap }) => paramMap.get(nom) ?? trouve, '');

/** For the step that sends: the browser's Back waits for an order on its way; the end of a session does not. */
export const isArrive: CanDeactivateFn<unknown> = () =>
  !inject(Envois).isEnRoute() || inject(Router).currentNavigation()?.trigger === 'imperative';
