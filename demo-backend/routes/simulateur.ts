import { randomUUID } from 'node:crypto';
import type { FastifyInstance, FastifyRequest } from 'fastify';
import type { SimulateurParams } from '../../libs/front-services/src/index.ts';
import type { Demo } from '../demo.ts';
import { Refus, trouve } from '../refus.ts';
import { saverOf } from '../session.ts';

/** The pages of the calculators' site. */
const CALCULETTES: Record<string, string> = {
  'sob/': 'Me constituer un capital',
  opp: 'Emprunter',
  'rntrwd/opc/enter': 'Recevoir une rente',
};

const EVENEMENTS = ['EVT-BRI-SIMULATEUR_45S', 'EVT-BRI-ANALYSE', 'EVT-BRI-SIMULATIONS'];

/** The partners, which are other companies: what the back end hands over to them, and their own pages. */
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

  const factures = demo.memory<true>('facturesSimulateur');
  app.post<{ Params: { nom: string } }>('/api/individu/abonnement/:nom/facturation', (request) => {
    const { abonnements = [], individu } = saverOf(request);
    const facture = `${individu.login} ${request.params.nom}`;
    const isAbonne = abonnements.some(({ nomProduit, statut }) => nomProduit === request.params.nom && statut);
    if (!isAbonne || factures.has(facture)) throw new Refus(422, 'Rien à facturer');
    factures.set(facture, true);
    return { idCommission: randomUUID(), idTransaction: randomUUID() };
  });

  // The insurer takes who agreed to it.
  const accords = demo.memory<true>('accordsAssureur');
  app.put('/api/individu/consentementAdi', (request) => {
    accords.set(saverOf(request).individu.login, true);
    return {};
  });
  // The call names two content types; what it holds is JSON.
  const onRequest = async ({ headers }: FastifyRequest) => void (headers['content-type'] = 'application/json');
  app.post('/api/valdoren/signOn', { onRequest }, (request, reply) => {
    if (!accords.has(saverOf(request).individu.login)) throw new Refus(422, 'Consentement manquant');
    return reply.type('text/plain').send(`${request.protocol}://${request.host}/valdoren/${randomUUID()}`);
  });
  app.get('/valdoren/:jeton', (_request, reply) =>
    reply
      .type('text/html; charset=utf-8')
      .send(
        '<!doctype html><html lang="fr"><meta charset="utf-8"><title>Valdoren</title><h1>Votre adhésion</h1></html>',
      ),
  );

  app.get<{ Params: { '*': string } }>('/calculettes/*', ({ params }, reply) => {
    const titre = trouve(CALCULETTES[params['*']], 'Calculette inconnue');
    return reply
      .type('text/html; charset=utf-8')
      .send(`<!doctype html><html lang="fr"><meta charset="utf-8"><title>${titre}</title><h1>${titre}</h1></html>`);
  });

  app.get<{ Params: { id: string } }>('/sapiendo/:id', ({ params }, reply) => {
    const { renteSeul, renteCapital, montantCotisation } = trouve(remises.get(params.id), 'Simulation inconnue');
    return reply.type('text/html; charset=utf-8').send(`<!doctype html><html lang="fr"><meta charset="utf-8">
<meta name="viewport" content="width=device-width"><title>Simulateur de retraite</title>
<main><h1>Simulateur de retraite</h1><p>Épargne en rente : ${renteSeul} €</p><p>Épargne en rente ou en capital : ${renteCapital} €</p>
<p>Cotisations : ${montantCotisation} €</p></main></html>`);
  });
}
