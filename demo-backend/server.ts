import compress from '@fastify/compress';
import fastify from 'fastify';
import { checkRights } from './acces/droits.ts';
import { checkSessions } from './acces/session.ts';
import { Demo } from './commun/demo.ts';
import { traduireReponses } from './commun/langue.ts';
import { Refus } from './commun/refus.ts';
import { garderPasse } from './ordres/passe.ts';
import { abondementCalls } from './routes/abondement.ts';
import { aideCalls } from './routes/aide.ts';
import { alertesCalls } from './routes/alertes.ts';
import { arbitragesCalls } from './routes/arbitrages.ts';
import { bulletinsCalls } from './routes/bulletins.ts';
import { configurationCalls } from './routes/configuration.ts';
import { contenuCalls } from './routes/contenu.ts';
import { contratsCalls } from './routes/contrats.ts';
import { demandesCalls } from './routes/demandes.ts';
import { demoCalls } from './routes/demo.ts';
import { dispositifsCalls } from './routes/dispositifs.ts';
import { divepCalls } from './routes/divep.ts';
import { entreprisesCalls } from './routes/entreprises.ts';
import { fondsCalls } from './routes/fonds.ts';
import { ibanCalls } from './routes/iban.ts';
import { individuCalls } from './routes/individu.ts';
import { juridiqueCalls } from './routes/juridique.ts';
import { messagerieCalls } from './routes/messagerie.ts';
import { operationsPerCalls } from './routes/operations-per.ts';
import { operationsCalls } from './routes/operations.ts';
import { organisationCalls } from './routes/organisation.ts';
import { questionnaireCalls } from './routes/questionnaire.ts';
import { rachatsProgrammesCalls } from './routes/rachats-programmes.ts';
import { rachatsCalls } from './routes/rachats.ts';
import { recoveryCalls } from './routes/recovery.ts';
import { rendezVousCalls } from './routes/rendez-vous.ts';
import { rentesTransfertsCalls } from './routes/rentes-transferts.ts';
import { sessionCalls } from './routes/session.ts';
import { simulateurCalls } from './routes/simulateur.ts';
import { versementsCalls } from './routes/versements.ts';
import { SAVERS } from './savers/index.ts';
import { allowOtherSites } from './site/cors.ts';
import { delayAnswers, recordRequests } from './site/faults.ts';
import { protectAnswers } from './site/headers.ts';
import { passerelleRoutes } from './site/passerelle.ts';
import { makeHoles } from './site/trous.ts';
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
