import type { FastifyInstance, FastifyRequest } from 'fastify';
import { saverOf } from '../session.ts';

/** From "31/12/2026" to a text that compares. */
const toDay = (text: string) => text.split('/').reverse().join('-');

/** The case of each type of option form that can be asked for. */
const CAS_BULLETIN: Record<string, string> = { AMED: 'ECHLEG', CET: 'VVENT' };

export function operationsRoutes(app: FastifyInstance) {
  app.get<{ Querystring: Record<string, string | undefined> }>('/api/individu/operations', (request) => {
    const { typeOI = '', statut = '', offset = '0', limit = '1000', dtDebut, dtFin } = request.query;
    const operations = (saverOf(request).operations ?? []).filter(
      (operation) =>
        typeOI.split(',').includes(operation.type) &&
        (!statut || statut.split(',').includes(operation.statut)) &&
        (!dtDebut || operation.dateDeLaDemande.slice(0, 10) >= toDay(dtDebut)) &&
        (!dtFin || operation.dateDeLaDemande.slice(0, 10) <= toDay(dtFin)),
    );
    return { operationsIndividuelles: operations.slice(Number(offset), Number(offset) + Number(limit)) };
  });
  app.get<{ Querystring: { type?: string } }>('/api/individu/bulletinsOptions', (request) => {
    const { type } = request.query;
    const bulletins = (saverOf(request).operations ?? []).filter(
      ({ casDeGestion = '', operationCollective }) =>
        operationCollective?.dateLimiteRetourBO && (!type || casDeGestion === CAS_BULLETIN[type]),
    );
    return { operationsIndividuelles: bulletins };
  });

  const operationOf = (request: FastifyRequest<{ Params: { id: string } }>) =>
    saverOf(request).operations?.find(({ idOpeInd }) => idOpeInd === request.params.id);
  app.get<{ Params: { id: string } }>('/api/operation/:id', (request, reply) => {
    return operationOf(request) ?? reply.code(404).send({});
  });
  app.get<{ Params: { id: string } }>('/api/operation/:id/concomitantes', (request) => {
    const others = (saverOf(request).operations ?? []).filter(
      ({ idOpeInd, statut, idEnt }) =>
        idOpeInd !== request.params.id && statut !== 'CPTA' && idEnt === operationOf(request)?.idEnt,
    );
    return { operationsIndividuelles: others };
  });
  app.put<{ Params: { id: string } }>('/api/operation/:id/remiseEnCours', (request, reply) => {
    const bulletin = operationOf(request);
    if (!bulletin?.operationCollective?.dateLimiteRetourBO) return reply.code(404).send({});
    bulletin.statut = 'EN_COURS';
    return {};
  });
}
