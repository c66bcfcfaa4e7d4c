import type { FastifyInstance } from 'fastify';
import { saverOf } from '../session.ts';

/** From "31/12/2026" to a text that compares. */
const toDay = (text: string) => text.split('/').reverse().join('-');

export function operationsRoutes(app: FastifyInstance) {
  app.get<{ Querystring: Record<string, string | undefined> }>('/api/individu/operations', (request) => {
    const { typeOI = '', statut = '', offset = '0', limit = '1000', dtDebut, dtFin } = request.query;
    const operations = (saverOf(request).operations ?? []).filter(
      (operation) =>
        typeOI.split(',').includes(operation.typeOI) &&
        statut.split(',').includes(operation.statut) &&
        (!dtDebut || operation.dateOperation.slice(0, 10) >= toDay(dtDebut)) &&
        (!dtFin || operation.dateOperation.slice(0, 10) <= toDay(dtFin)),
    );
    return { operationsIndividuelles: operations.slice(Number(offset), Number(offset) + Number(limit)) };
  });
  app.get('/api/individu/bulletinsOptions', () => ({ operationsIndividuelles: [] }));
  app.get('/api/operation/:id/concomitantes', () => ({ operationsIndividuelles: [] }));
}
