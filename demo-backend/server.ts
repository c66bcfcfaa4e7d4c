import compress from '@fastify/compress';
import fastify from 'fastify';
import { allowOtherSites } from './cors.ts';
import { Demo } from './demo.ts';
import { checkRights } from './droits.ts';
import { delayAnswers, recordRequests } from './faults.ts';
import { protectAnswers } from './headers.ts';
import { traduireReponses } from './langue.ts';
import { garderPasse } from './passe.ts';
import { Refus } from './refus.ts';
import { arbitragesCalls } from './routes/arbitrages.ts';
import { configurationCalls } from './routes/configuration.ts';
import { contratsCalls } from './routes/contrats.ts';
import { divepCalls } from './routes/divep.ts';
import { contenuCalls } from './routes/contenu.ts';
import { demoCalls } from './routes/demo.ts';
import { dispositifsCalls } from './routes/dispositifs.ts';
import { entreprisesCalls } from './routes/entreprises.ts';
import { fondsCalls } from './routes/fonds.ts';
import { juridiqueCalls } from './routes/juridique.ts';
import { organisationCalls } from './routes/organisation.ts';
import { ibanCalls } from './routes/iban.ts';
import { demandesCalls } from './routes/demandes.ts';
import { aideCalls } from './routes/aide.ts';
import { abondementCalls } from './routes/abondement.ts';
import { alertesCalls } from './routes/alertes.ts';
import { bulletinsCalls } from './routes/bulletins.ts';
import { messagerieCalls } from './routes/messagerie.ts';
import { operationsPerCalls } from './routes/operations-per.ts';
import { operationsCalls } from './routes/operations.ts';
import { individuCalls } from './routes/individu.ts';
import { rendezVousCalls } from './routes/rendez-vous.ts';
import { questionnaireCalls } from './routes/questionnaire.ts';
import { rachatsProgrammesCalls } from './routes/rachats-programmes.ts';
import { rachatsCalls } from './routes/rachats.ts';
import { recoveryCalls } from './routes/recovery.ts';
import { rentesTransfertsCalls } from './routes/rentes-transferts.ts';
import { simulateurCalls } from './routes/simulateur.ts';
import { sessionCalls } from './routes/session.ts';
import { versementsCalls } from './routes/versements.ts';
import { passerelleRoutes } from './passerelle.ts';
import { SAVERS } from './savers/index.ts';
import { checkSessions } from './session.ts';
import { makeHoles } from './trous.ts';
import { vivre } from './vie.ts';

/** A local back end that keeps state, for running and testing everything. */
export async function createServer() {
  const demo = new Demo(SAVERS, (saver) => garderPasse(saver, vivre));
  const app = fastify({
    forceCloseConnections: true,
    bodyLimit: 20_000_000,
    routerOptions: { maxParamLength: 1000 },
    // Behind a web server of this machine, addresses are those that the browser sees.
    trustProxy: 'loopback',
  });

  app.setErrorHandler((error, _request, reply) =>
    error instanceof Refus ? reply.code(error.status).send(error.answer) : reply.send(error),
  );
  await app.register(compress);
  allowOtherSites(app);
  protectAnswers(app);
  checkSessions(app, demo);
  recordRequests(app, demo);
  checkRights(app, demo);
  delayAnswers(app, demo);
  makeHoles(app);
  traduireReponses(app);
  demoCalls(app, demo);
  configurationCalls(app);
  contenuCalls(app);
  sessionCalls(app, demo);
  recoveryCalls(app, demo);
  individuCalls(app, demo);
  operationsCalls(app);
  operationsPerCalls(app);
  bulletinsCalls(app, demo);
  alertesCalls(app);
  demandesCalls(app, demo);
  rentesTransfertsCalls(app, demo);
  ibanCalls(app, demo);
  organisationCalls(app);
  juridiqueCalls(app);
  fondsCalls(app);
  entreprisesCalls(app);
  dispositifsCalls(app);
  abondementCalls(app);
  arbitragesCalls(app, demo);
  versementsCalls(app, demo);
  passerelleRoutes(app, demo);
  rachatsCalls(app, demo);
  rachatsProgrammesCalls(app, demo);
  contratsCalls(app, demo);
  aideCalls(app);
  messagerieCalls(app, demo);
  rendezVousCalls(app);
  divepCalls(app, demo);
  questionnaireCalls(app, demo);
  simulateurCalls(app, demo);
  return { app, demo };
}
