import type { FastifyInstance } from 'fastify';
import type { Fond, FondVl } from '../../src/app/core/fonds/fonds.model.ts';
import { fondsOf, getCote, getDernierPrix, getNomAnglais, prochaineVl } from '../argent/fonds.ts';
import { minuit } from '../commun/jours.ts';
import { bilingue, traduire } from '../commun/langue.ts';
import { Refus, trouve } from '../commun/refus.ts';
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

  app.get<{ Params: { id: string }; Querystring: { locale?: string } }>(
    '/public/fonds/:id/document',
    ({ params, query }, reply) => {
      const { id, libelle } = trouve(getCote(params.id), 'Fonds inconnu');
      const titre = bilingue(
        `${libelle} : document d'informations clés`,
        `${getNomAnglais(id)}: key information document`,
      );
      return reply.type('application/pdf').send(toPdf(traduire(query.locale, titre)));
    },
  );

  app.get<{ Params: { id: string } }>('/api/fonds/:id', ({ params }): Fond => {
    const { id } = trouve(getCote(params.id), 'Fonds inconnu');
    return { id, vl: fondsOf(id).vl, dtVl: minuit(getDernierPrix(id)) };
  });
}
