import { randomUUID } from 'node:crypto';
import type { FastifyInstance } from 'fastify';
import { dessins, digitsOfLastKeypad } from '../acces/passwords.ts';
import { jetonsPortail } from '../acces/session.ts';
import type { Demo, Fault, Lateness } from '../commun/demo.ts';
import { jour } from '../commun/jours.ts';
import { Refus, trouve } from '../commun/refus.ts';
import type { Saver } from '../commun/saver.ts';
import type { Message } from '../courrier/messages.ts';
import { partir } from '../ordres/jours-ordre.ts';
import { annuler, essayer, operationOf } from '../ordres/ordres.ts';

/** A cheque is good for a year. */
const MOST_DAYS = 400;

/** For trying and testing: savers, faults and the requests received. */
export function demoCalls(app: FastifyInstance, demo: Demo) {
  app.put<{ Params: { login: string }; Body: Partial<Saver> }>('/demo/savers/:login', ({ params, body }) =>
    demo.putSaver(params.login, body),
  );
  app.get<{ Params: { login: string } }>(
    '/demo/savers/:login',
    ({ params }, reply) => demo.savers.get(params.login) ?? reply.code(404).send({}),
  );
  /** The benefits portal sends a saver to `#/connexion?token=`. */
  app.post<{ Params: { login: string } }>('/demo/savers/:login/portail', ({ params }) => {
    const token = randomUUID();
    jetonsPortail(demo).set(token, params.login);
    return { token };
  });
  /**
   * Moves the day on: by some days, to a day, which may be an earlier one, or until an operation has a state. Open sessions
   * end with it, as they do when nobody was there for ten minutes.
   */
  app.post<{ Body: { jours?: number; jour?: string; operation?: string; statut?: string } }>(
    '/demo/jour',
    ({ body: { jours = 0, jour: voulu, operation, statut } }) => {
      const isLa = () => {
        if (!operation) return voulu ? jour() >= voulu : jours <= 0;
        const savers = [...demo.savers.values()];
        const trouvee = savers
          .flatMap(({ operations = [] }) => operations)
          .find(({ idOpeInd }) => idOpeInd === operation);
        const contrats = savers.flatMap(({ operationsPer = [] }) => operationsPer);
        const detail = contrats
          .map(({ versement, arbitrage }) => versement ?? arbitrage)
          .find((une) => une?.referenceOperation === operation);
        return (trouvee?.statut ?? trouve(detail, 'Opération inconnue').codeStatutDemande) === statut;
      };
      if (voulu && voulu < jour()) demo.reculer(voulu);
      for (let passes = 0; !isLa(); passes++, jours--) {
        if (passes > MOST_DAYS) throw new Refus(422, `${operation} reste comme il est.`);
        demo.avancer();
      }
      return { jour: jour() };
    },
  );
  /** What others decide: a payment by card is paid, an order is refused. */
  app.post<{ Params: { id: string }; Body: { statut: 'VALIDE' | 'ANNULE' } }>(
    '/demo/operations/:id',
    ({ params, body }) => {
      const owner = [...demo.savers.values()].find(({ operations = [] }) =>
        operations.some(({ idOpeInd }) => idOpeInd === params.id),
      );
      const { reponse, garder } = essayer(trouve(owner, 'Opération inconnue'), (saver) => {
        const operation = operationOf(saver, params.id);
        if (body.statut === 'VALIDE') partir(saver, operation);
        else annuler(saver, operation);
        return operation;
      });
      garder();
      return reponse;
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
