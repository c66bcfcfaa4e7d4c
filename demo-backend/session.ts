import type { FastifyInstance, FastifyRequest } from 'fastify';
import type { Demo, Session } from './demo.ts';
import type { Saver } from './savers/saver.ts';

declare module 'fastify' {
  interface FastifyRequest {
    session?: Session;
    saver?: Saver;
  }
}

/** Nothing under `/api` answers without a session. */
export function checkSessions(app: FastifyInstance, demo: Demo) {
  app.addHook('onRequest', async (request, reply) => {
    if (!request.url.startsWith('/api/')) return;
    demo.vivre();
    const session = demo.session(request.headers['x-quor-authorization']);
    if (!session) return reply.code(401).send({ message: 'Session absente ou expirée.' });
    request.session = session;
    request.saver = demo.savers.get(session.login);
  });
}

/** The saver whose session the request carries. */
export function saverOf(request: FastifyRequest): Saver {
  if (!request.saver) throw new Error('Outside /api there is no saver');
  return request.saver;
}

/** Tokens that a phone keeps behind a finger or a face. */
export const jetonsBio = (demo: Demo) => demo.memory<{ login: string; uuid?: string }>('bio');

/** Tokens that open one session, each for the saver and the advisor it names. */
export const jetonsSso = (demo: Demo) => demo.memory<Pick<Session, 'login' | 'cloneur'>>('sso');

/** Tokens with which the benefits portal names a saver. They open nothing. */
export const jetonsPortail = (demo: Demo) => demo.memory<string>('jetonsPortail');
