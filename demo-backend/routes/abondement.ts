import type { FastifyInstance } from 'fastify';
import { saverOf } from '../session.ts';

/** What an employer adds to the saver's payments. */
export function abondementRoutes(app: FastifyInstance) {
  app.get('/api/individu/abondement/:idEnt/details', (request) => {
    const percu = saverOf(request).abondement?.percu;
    return { instructionsAbondement: percu ? [{ montantBrut: percu }] : [] };
  });
  app.post('/api/abondement/optimisationVersement/:idEnt', (request) => {
    const restant = saverOf(request).abondement?.restant;
    return { versement: restant ? [{ mtVersement: restant }] : [] };
  });
}
