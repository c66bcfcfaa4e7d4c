import type { FastifyInstance } from 'fastify';
import type { Fond, FondVl } from '../../src/app/core/fonds/fonds.model.ts';
import { toPdf } from './demandes.ts';
import { FONDS, type FondsCatalogue } from '../fonds.ts';

const toFond = ({ id, libelle, periodiciteVl }: FondsCatalogue): Fond => ({ id, libelle, periodiciteVl });

/** The first working day some days after a date. */
function workingDay(from: Date, days: number): string {
  const day = new Date(from.getTime() + days * 86_400_000);
  while ([0, 6].includes(day.getUTCDay())) day.setUTCDate(day.getUTCDate() + 1);
  return `${day.toISOString().slice(0, 10)}T00:00:00.000+0100`;
}

export function fondsRoutes(app: FastifyInstance) {
  app.get<{ Querystring: { listeId: string; dtAnnonce?: string } }>('/api/fonds/dateVl', ({ query }): FondVl[] => {
    const from = query.dtAnnonce ? new Date(query.dtAnnonce) : new Date();
    return query.listeId.split(',').flatMap((id) => {
      const fond = FONDS.get(id);
      if (!fond) return [];
      const wait = fond.periodiciteVl === 'quotidien' ? 1 : 5;
      return {
        fondsDto: toFond(fond),
        dateProchaineVL: workingDay(from, wait),
        dateDenouement: workingDay(from, wait + 2),
      };
    });
  });
  app.get<{ Params: { id: string } }>('/public/fonds/:id/document', ({ params }, reply) => {
    const fond = FONDS.get(params.id);
    if (!fond) return reply.code(404).send({ message: 'Fonds inconnu' });
    return reply.type('application/pdf').send(toPdf(`${fond.libelle} : document d'informations clés`));
  });
  app.get<{ Params: { id: string } }>('/api/fonds/:id', ({ params }, reply) => {
    const fond = FONDS.get(params.id);
    return fond ? toFond(fond) : reply.code(404).send({ message: 'Fonds inconnu' });
  });
}
