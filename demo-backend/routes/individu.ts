import type { FastifyInstance } from 'fastify';
import { saverOf } from '../session.ts';

export function individuRoutes(app: FastifyInstance) {
  app.get('/api/individu', (request) => saverOf(request).individu);
}
