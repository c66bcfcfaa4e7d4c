import type { FastifyInstance } from 'fastify';
import type { Demo, Fault, Lateness } from '../demo.ts';
import type { StatutOperation } from '../../src/app/core/operation/operation.model.ts';
import type { Message } from '../messages.ts';
import { avancer, essayer, operationOf } from '../ordres.ts';
import { dessins, digitsOfLastKeypad } from '../passwords.ts';
import { trouve } from '../refus.ts';
import type { Saver } from '../savers/saver.ts';

/** For trying and testing: savers, faults and the requests received. */
export function demoCalls(app: FastifyInstance, demo: Demo) {
  app.put<{ Params: { login: string }; Body: Partial<Saver> }>('/demo/savers/:login', ({ params, body }) =>
    demo.putSaver(params.login, body),
  );
  app.get<{ Params: { login: string } }>(
    '/demo/savers/:login',
    ({ params }, reply) => demo.savers.get(params.login) ?? reply.code(404).send({}),
  );
  /** Moves an operation on as the back office would: accepted, booked, refused. What waited is then carried out. */
  app.post<{ Params: { id: string }; Body: { statut: StatutOperation } }>(
    '/demo/operations/:id',
    ({ params, body }) => {
      const owner = [...demo.savers.values()].find(({ operations = [] }) =>
        operations.some(({ idOpeInd }) => idOpeInd === params.id),
      );
      const { reponse, garder } = essayer(trouve(owner, 'Opération inconnue'), (saver) => {
        const operation = operationOf(saver, params.id);
        avancer(saver, operation, body.statut);
        return operation;
      });
      garder();
      return reponse;
    },
  );
  /** Moves an operation of a retirement contract on. */
  app.post<{ Params: { reference: string }; Body: { statut: StatutOperation } }>(
    '/demo/operations-per/:reference',
    ({ params, body }) => {
      const operations = [...demo.savers.values()].flatMap(({ operationsPer = [] }) => operationsPer);
      const operation = operations.find(
        ({ versement, arbitrage }) => (versement ?? arbitrage)?.referenceOperation === params.reference,
      );
      const details = trouve(operation?.versement ?? operation?.arbitrage, 'Opération inconnue');
      details.codeStatutDemande = body.statut;
      return operation;
    },
  );
  app.post('/demo/reset', () => {
    demo.reset();
    return {};
  });
  app.put('/demo/kept', () => {
    demo.keep();
    return {};
  });
  app.post('/demo/kept', () => {
    demo.restore();
    return {};
  });
  app.post<{ Body: Fault }>('/demo/faults', ({ body }) => {
    demo.faults.push(body);
    return {};
  });
  app.delete('/demo/faults', () => {
    demo.repair();
    return {};
  });
  app.put<{ Body: Lateness }>('/demo/late', ({ body }) => {
    demo.late = body;
    return {};
  });
  app.post('/demo/sessions/end', () => {
    demo.sessions.clear();
    return {};
  });
  app.get('/demo/requests', () => demo.requests);
  app.get('/demo/keypad', () => digitsOfLastKeypad(demo));
  /** Where several are drawn, the drawing tells which. */
  app.post<{ Body: { image: string } }>('/demo/keypad', ({ body }) => dessins(demo).get(body.image) ?? '');
  app.get('/demo/codes', () => [...demo.memory<Message>('messages').values()]);
}
