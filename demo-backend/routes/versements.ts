import type { FastifyInstance } from 'fastify';
import type { InitVersementPer } from '../../libs/front-services/src/index.ts';
import { trouve } from '../refus.ts';
import { saverOf } from '../session.ts';

/** Payments that are planned, and the direct debits that they are made with. */
export function versementsRoutes(app: FastifyInstance) {
  app.get('/api/individu/versements/versementsVolontairesProgrammes', (request) => ({
    vvpOperation: saverOf(request).versementsProgrammes ?? [],
  }));

  app.delete<{ Params: { id: string } }>('/api/individu/versements/deleteVVP/:id', (request) => {
    const saver = saverOf(request);
    const programme = trouve(
      saver.versementsProgrammes?.find(({ idOperation }) => idOperation === request.params.id),
      'Versement inconnu',
    );
    saver.versementsProgrammes = saver.versementsProgrammes?.filter((autre) => autre !== programme);
    return {};
  });

  app.get<{ Params: { contrat: string } }>(
    '/api/individu/per/versement/:contrat/:affilie/initVersement',
    (request, reply): InitVersementPer | typeof reply => {
      const { plans, mandatPer } = saverOf(request);
      const isHeld = plans.some(({ idContratPER }) => idContratPER === request.params.contrat);
      return isHeld ? { mandat: mandatPer, compteReflet: '' } : reply.code(404).send({ message: 'Contrat inconnu' });
    },
  );
}
