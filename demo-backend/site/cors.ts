import type { FastifyInstance } from 'fastify';

/** Sites of this machine. */
const KNOWN = /^https?:\/\/(([\w-]+\.)*localhost|127\.0\.0\.1)(:\d+)?$/;

/** Lets an application that is served by another site of this machine call this back end. */
export function allowOtherSites(app: FastifyInstance) {
  app.addHook('onRequest', async ({ method, headers }, reply) => {
    const { origin = '' } = headers;
    if (!KNOWN.test(origin)) return;
    reply.headers({
      'Access-Control-Allow-Origin': origin,
      'Access-Control-Allow-Credentials': 'true',
      'Access-Control-Expose-Headers': 'Content-Disposition, Retry-After, X-secure-pwd',
      Vary: 'Origin',
    });
    if (method !== 'OPTIONS') return;
    return reply
      .headers({
        'Access-Control-Allow-Methods': 'GET, POST, PUT, PATCH, DELETE',
        'Access-Control-Allow-Headers': headers['access-control-request-headers'] ?? '',
      })
      .code(204)
      .send();
  });
}
