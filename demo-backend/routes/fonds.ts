import type { FastifyInstance } from 'fastify';
import type { Fond, FondVl } from '../../src/app/core/fonds/fonds.model.ts';
import { fondsOf, getCote, getDernierPrix, prochaineVl } from '../fonds.ts';
import { minuit } from '../jours.ts';
import { Refus, trouve } from '../refus.ts';
import { toPdf } from './demandes.ts';

/** Prices of the funds, and when the next ones come. */
export function fondsCalls(app: FastifyInstance) {
  app.get<{ Querystring: { listeId: string; dtAnnonce?: string } }>('/api/fonds/dateVl', ({ query }): FondVl[] => {
    const { listeId, dtAnnonce } = query;
    if (dtAnnonce && !/^\d{4}-\d\d-\d\d$/.test(dtAnnonce)) throw new Refus(400, "Ce n'est pas un jour.");
    return listeId.split(',').flatMap((id) => {
      const fonds = getCote(id);
      if (!fonds) return [];
      const { execution, denouement } = prochaineVl(id, dtAnnonce);
      return {
        fondsDto: { id, periodiciteVl: fonds.periodiciteVl },
        dateProchaineVL: minuit(execution),
        dateDenouement: minuit(denouement),
      };
    });
  });

  app.get<{ Params: { id: string } }>('/public/fonds/:id/document', ({ params }, reply) => {
    const { libelle } = trouve(getCote(params.id), 'Fonds inconnu');
    return reply.type('application/pdf').send(toPdf(`${libelle} : document d'informations clés`));
  });

  app.get<{ Params: { id: string } }>('/api/fonds/:id', ({ params }): Fond => {
    const { id } = trouve(getCote(params.id), 'Fonds inconnu');
    return { id, vl: fondsOf(id).vl, dtVl: minuit(getDernierPrix(id)) };
  });
}
