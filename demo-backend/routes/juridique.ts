import type { FastifyInstance } from 'fastify';
import { DEBLOCAGES_CONTRAT, getDeblocages, REFERENTIELS } from '../reglages/referentiel.ts';

export function juridiqueCalls(app: FastifyInstance) {
  app.get<{ Querystring: { typeMotif?: string } }>('/api/juridique/referentiels', ({ query }) => ({
    listBaseJuridique: query.typeMotif ? DEBLOCAGES_CONTRAT : REFERENTIELS,
  }));
  app.get('/api/juridique/deblocages', () => ({ listBaseJuridique: getDeblocages() }));
}
