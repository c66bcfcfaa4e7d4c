import type { FastifyInstance } from 'fastify';
import { trouve } from '../refus.ts';
import { saverOf } from '../session.ts';

/** Withdrawals that come back regularly. */
export function rachatsRoutes(app: FastifyInstance) {
  app.get('/api/individu/rachatsProgrammes/programmes', (request) => saverOf(request).rachatsProgrammes ?? []);

  app.delete<{ Params: { id: string } }>('/api/individu/rachatsProgrammes/:id/programmes', (request) => {
    const saver = saverOf(request);
    const programme = trouve(
      saver.rachatsProgrammes?.find(({ id }) => id === request.params.id),
      'Programme inconnu',
    );
    saver.rachatsProgrammes = saver.rachatsProgrammes?.filter((autre) => autre !== programme);
    return {};
  });
}
