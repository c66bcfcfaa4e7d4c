import type { FastifyInstance, FastifyRequest } from 'fastify';
import type { ChoixEcheance, ChoixJours, ChoixPrime } from '../../src/app/core/operation/lettres.ts';
import { donneesOf, soumettre } from '../acces/securisation.ts';
import type { Demo } from '../commun/demo.ts';
import { bilingue } from '../commun/langue.ts';
import { saverOf } from '../commun/saver.ts';
import { isBulletin, isOuvert, isPrime, rouvrir } from '../lettres/bulletins.ts';
import { lireBulletin, repondreBulletin, repondreEcheance } from '../lettres/reponses-bulletins.ts';
import { essayer, operationOf } from '../ordres/ordres.ts';

type ParId = FastifyRequest<{ Params: { id: string } }>;

/** The type of form that can be asked for, by its case. */
const TYPES: Record<string, string> = { ECHLEG: 'AMED', VVENT: 'CET' };

/** The employer's letters: bonus, days, legal maturity. */
export function bulletinsCalls(app: FastifyInstance, demo: Demo) {
  app.get<{ Querystring: { type?: string } }>('/api/individu/bulletinsOptions', (request) => {
    const { type } = request.query;
    const saver = saverOf(request);
    const operationsIndividuelles = (saver.operations ?? [])
      .map((operation) => lireBulletin(saver, operation))
      .filter((operation) => isBulletin(operation) && isOuvert(operation) && operation.statut !== 'ANNULE')
      .filter(({ casDeGestion = '' }) => !type || TYPES[casDeGestion] === type);
    return { operationsIndividuelles, nbOperationsIndividuelles: operationsIndividuelles.length };
  });

  app.get('/api/operation/:id/concomitantes', (request: ParId) => {
    const saver = saverOf(request);
    const { idOpeInd } = operationOf(saver, request.params.id);
    return {
      operationsIndividuelles: saver.operations!.filter(
        (autre) => autre.idOpeInd !== idOpeInd && autre.statut === 'EN_COURS' && isPrime(autre) && isOuvert(autre),
      ),
    };
  });

  app.put('/api/operation/:id/debutSaisie', (request: ParId) => {
    operationOf(saverOf(request), request.params.id);
    return {};
  });

  app.put('/api/operation/:id/remiseEnCours', (request: ParId) => {
    essayer(saverOf(request), (saver) => rouvrir(saver, operationOf(saver, request.params.id))).garder();
    return {};
  });

  app.post('/api/operation/bulletinOptions/:id', (request: ParId) =>
    soumettre(demo, request, 'BULLETIN_OPTION', (saver) =>
      repondreBulletin(saver, request.params.id, donneesOf(request.body) as unknown as ChoixPrime | ChoixJours),
    ),
  );
  app.post('/api/operation/echeanceLegale/:id', (request: ParId) =>
    soumettre(demo, request, 'BULLETIN_OPTION', (saver) =>
      repondreEcheance(saver, request.params.id, donneesOf(request.body) as unknown as ChoixEcheance),
    ),
  );

  app.post('/api/operation/bulletinOptions/:id/document', (request: ParId) => {
    const saver = saverOf(request);
    const { idOpeInd } = operationOf(saver, request.params.id);
    const text = `BO-${idOpeInd}`;
    saver.documents = { ...saver.documents, [text]: bilingue('Votre avis d’option', 'Your choice') };
    return { data: { text } };
  });
}
