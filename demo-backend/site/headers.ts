import type { FastifyInstance } from 'fastify';

/** Types that a browser would run as a page of this site, scripts included. */
const PAGE = /^(text\/html|image\/svg\+xml|(text|application)\/([\w.-]+\+)?xml)\b/;

/** Answers that are the same for everybody. */
const COMMUN = /^\/public\/(theme|translations|configuration|resource|cms|external)\b/;

/** Pictures with words in them. */
const IMAGE = /^\/public\/resource\/image\//;

/**
 * Answers are read as the type that they say, and a page among them opens without a way to the saver's session. Of a
 * saver's own data, documents and tokens nothing stays in a browser's cache.
 */
export function protectAnswers(app: FastifyInstance) {
  app.addHook('onSend', async ({ url }, reply, payload) => {
    reply.header('X-Content-Type-Options', 'nosniff');
    const isDelivered = /^\/(api|public)\//.test(url);
    // Added to what else they differ by.
    if (IMAGE.test(url)) reply.header('Vary', [reply.getHeader('Vary') ?? [], 'Accept-Language'].flat().join(', '));
    if (isDelivered && !COMMUN.test(url)) reply.header('Cache-Control', 'no-store');
    if (isDelivered && PAGE.test(String(reply.getHeader('Content-Type'))))
      reply.header('Content-Security-Policy', 'sandbox allow-popups');
    return payload;
  });
}
