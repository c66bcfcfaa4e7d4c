/*
 * Lets a test step in between the application and its back end, in the manner of Playwright's
 * `route`. A call goes to the first detour whose address fits, or straight to the back end if
 * there is none. A call that was taken settles only when the detour fulfils, aborts, continues or
 * fails.
 */
import { HttpErrorResponse, type HttpRequest, HttpResponse } from '@angular/common/http';
import type { FastifyInstance } from 'fastify';
import { appeler } from './appel.ts';

type Adresse = string | RegExp;
interface Reponse {
  response?: { recue: HttpResponse<unknown> };
  json?: unknown;
  body?: unknown;
  status?: number;
}

const lireMotif = (adresse: string) =>
  new RegExp(`${adresse.replace(/[.?+^$()|[\]{}]/g, '\\$&').replace(/\*+/g, '.*')}$`);

/** A journey may change an answer, or keep it back. */
export class Detours {
  private detours: { adresse: Adresse; detour: (route: object) => unknown }[] = [];

  /**
   * The newest goes in front, so it wins over older ones for the same address.
   */
  readonly ajouter = async (adresse: Adresse, detour: (route: object) => unknown) =>
    void this.detours.unshift({ adresse, detour });

  /**
   * Addresses are compared as text, so an equal pattern written anew is found too.
   */
  readonly oublier = async (adresse: Adresse) =>
    void (this.detours = this.detours.filter((un) => `${un.adresse}` !== `${adresse}`));

  appeler(app: FastifyInstance, request: HttpRequest<unknown>, url: string): Promise<HttpResponse<unknown>> {
    const suivre = () => appeler(app, request);
    const isPris = ({ adresse }: { adresse: Adresse }) =>
      (typeof adresse === 'string' ? lireMotif(adresse) : adresse).test(url);
    const pris = this.detours.find(isPris);
    if (!pris) return suivre();
    return new Promise((repondre, echouer) => {
      const fetch = async () => {
        const recue = await suivre();
        return { recue, json: async () => structuredClone(recue.body) };
      };
      // Each default leans on the one before: without `body` the `json` is sent, and without that
      // the body received.
      const fulfill = async ({ response, json = response?.recue.body, body = json, status = 200 }: Reponse) =>
        status < 400
          ? repondre(new HttpResponse({ url, status, body }))
          : echouer(new HttpErrorResponse({ url, status, error: body }));
      const abort = async () => echouer(new HttpErrorResponse({ url, status: 0 }));
      const route = { fetch, fulfill, abort, continue: () => suivre().then(repondre, echouer) };
      // What only a browser has fails there.
      Promise.resolve(pris.detour(route)).catch(echouer);
    });
  }
}
