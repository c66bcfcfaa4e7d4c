import type { FastifyInstance } from 'fastify';
import type { Demo, Session } from '../commun/demo.ts';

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

/** Tokens that a phone keeps behind a finger or a face. */
export const jetonsBio = (demo: Demo) => demo.memory<{ login: string; uuid?: string }>('bio');

/** Tokens that open one session, each for the saver and the advisor it names. */
export const jetonsSso = (demo: Demo) => demo.memory<Pick<Session, 'login' | 'cloneur'>>('sso');

/** Tokens with which the benefits portal names a saver. They open nothing. */
export const jetonsPortail = (demo: Demo) => demo.memory<string>('jetonsPortail');
