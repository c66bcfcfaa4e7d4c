import { randomUUID } from 'node:crypto';
import type { FastifyInstance } from 'fastify';
import type { SimulateurParams } from '../../libs/front-services/src/index.ts';
import type { Demo } from '../demo.ts';
import { Refus, trouve } from '../refus.ts';
import { saverOf } from '../session.ts';

const EVENEMENTS = ['EVT-BRI-SIMULATEUR_45S', 'EVT-BRI-ANALYSE', 'EVT-BRI-SIMULATIONS'];

/** The retirement simulator: what the back end hands over, and the partner's own page. */
export function simulateurRoutes(app: FastifyInstance, demo: Demo) {
  const evenements = demo.memory<string>('evenementsSimulateur');
  const remises = demo.memory<SimulateurParams>('remisesSimulateur');

  app.get('/api/individu/infoCotisations', (request) => {
    const { cotisations } = saverOf(request);
    if (!cotisations) throw new Refus(412, 'Aucune cotisation');
    return { cotisations };
  });

  app.post<{ Body: { produit: string } }>('/api/simulateur/evtSimulateurRetraite', (request) => {
    if (!EVENEMENTS.includes(request.body.produit)) throw new Refus(422, 'Évènement inconnu');
    const message = randomUUID();
    evenements.set(message, saverOf(request).individu.login);
    return { message };
  });

  app.post<{ Body: SimulateurParams }>('/api/sapiendo', (request) => {
    const { eventId = '', gdpr, serviceRequested } = request.body;
    if (evenements.get(eventId) !== saverOf(request).individu.login) throw new Refus(422, 'Évènement inconnu');
    const niveau = serviceRequested === 'NIVEAU_1' ? 'NIVEAU_1' : 'NIVEAU_2';
    if (!gdpr.some(({ consent_type }) => consent_type === niveau)) throw new Refus(422, 'Consentement manquant');
    const id = randomUUID();
    remises.set(id, request.body);
    return { urlRedirection: `${request.protocol}://${request.host}/sapiendo/${id}` };
  });

  app.get<{ Params: { id: string } }>('/sapiendo/:id', ({ params }, reply) => {
    const { renteSeul, renteCapital, montantCotisation } = trouve(remises.get(params.id), 'Simulation inconnue');
    return reply.type('text/html; charset=utf-8').send(`<!doctype html><html lang="fr"><meta charset="utf-8">
<meta name="viewport" content="width=device-width"><title>Simulateur de retraite</title>
<main><h1>Simulateur de retraite</h1><p>Épargne en rente : ${renteSeul} €</p><p>Épargne en rente ou en capital : ${renteCapital} €</p>
<p>Cotisations : ${montantCotisation} €</p></main></html>`);
  });
}
