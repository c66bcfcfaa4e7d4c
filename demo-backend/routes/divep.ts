import type { FastifyInstance } from 'fastify';
import { saverOf } from '../session.ts';

/** Robo-advice: one line for each plan on which it is offered. */
export function divepRoutes(app: FastifyInstance) {
  app.get('/api/individu/projetsDivep', (request) => saverOf(request).projetsDivep ?? []);
}
