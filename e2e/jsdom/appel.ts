/*
 * Passes a request of Angular's HTTP client to a Fastify instance by injection, with no socket
 * between them, and turns the reply into what that client expects. A reply below 400 is returned
 * as a response; one from 400 on, or an injection that fails, is thrown as an error response. Form
 * data is first written out as multipart text by `ecrire`.
 */
import { HttpErrorResponse, type HttpRequest, HttpResponse } from '@angular/common/http';
import type { FastifyInstance } from 'fastify';

/** A call of the application, answered by a back end in the same process. */
export async function appeler(app: FastifyInstance, request: HttpRequest<unknown>): Promise<HttpResponse<unknown>> {
  const { method, urlWithParams: url, headers, responseType, body: payload } = request;
  const isFormulaire = payload instanceof FormData;
  const reponse = await app
    .inject({
      method: method as 'GET',
      url,
      payload: isFormulaire ? ecrire(payload) : (payload as object),
      headers: {
        ...Object.fromEntries(headers.keys().map((nom) => [nom, headers.get(nom) ?? ''])),
        ...(isFormulaire && { 'content-type': `multipart/form-data; boundary=${LIMITE}` }),
      },
    })
    .catch((error: unknown) => {
      // Status 0 is how Angular marks a call that got no answer at all.
      throw new HttpErrorResponse({ status: 0, error, url });
    });
  const { statusCode: status, body } = reponse;
  // An empty body becomes null, and one that starts with `<` stays text even where JSON was asked
  // for, since parsing it would throw.
  const lu = body && responseType === 'json' && !body.startsWith('<') ? JSON.parse(body) : body || null;
  if (status >= 400) throw new HttpErrorResponse({ status, error: lu, url });
  return new HttpResponse({ status, body: lu, url });
}

const LIMITE = 'limite';

/** A form as a browser sends it. Of its files only the size is true. */
function ecrire(formulaire: FormData): Buffer {
  // A file of 3 bytes is written as `...`, which keeps its length.
  const parties = [...formulaire].flatMap(([nom, valeur]) => {
    const debut = `--${LIMITE}\r\nContent-Disposition: form-data; name="${nom}"`;
    return typeof valeur === 'string'
      ? [`${debut}\r\n\r\n${valeur}\r\n`]
      : [
          `${debut}; filename="${valeur.name}"\r\nContent-Type: ${valeur.type}\r\n\r\n`,
          '.'.repeat(valeur.size),
          '\r\n',
        ];
  });
  return Buffer.from([...parties, `--${LIMITE}--\r\n`].join(''));
}
