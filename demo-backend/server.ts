import compress from '@fastify/compress';
import fastify from 'fastify';
import { allowOtherSites } from './cors.ts';
import { Demo } from './demo.ts';
import { delayAnswers, recordRequests } from './faults.ts';
import { Refus } from './refus.ts';
import { arbitragesRoutes } from './routes/arbitrages.ts';
import { configurationRoutes } from './routes/configuration.ts';
import { contratsRoutes } from './routes/contrats.ts';
import { divepRoutes } from './routes/divep.ts';
import { contenuRoutes } from './routes/contenu.ts';
import { demoRoutes } from './routes/demo.ts';
import { dispositifsRoutes } from './routes/dispositifs.ts';
import { entreprisesRoutes } from './routes/entreprises.ts';
import { fondsRoutes } from './routes/fonds.ts';
import { juridiqueRoutes } from './routes/juridique.ts';
import { organisationRoutes } from './routes/organisation.ts';
import { ibanRoutes } from './routes/iban.ts';
import { demandesRoutes } from './routes/demandes.ts';
import { abondementRoutes } from './routes/abondement.ts';
import { alertesRoutes } from './routes/alertes.ts';
import { bulletinsRoutes } from './routes/bulletins.ts';
import { operationsPerRoutes } from './routes/operations-per.ts';
import { operationsRoutes } from './routes/operations.ts';
import { individuRoutes } from './routes/individu.ts';
import { rachatsProgrammesRoutes } from './routes/rachats-programmes.ts';
import { rachatsRoutes } from './routes/rachats.ts';
import { recoveryRoutes } from './routes/recovery.ts';
import { rentesTransfertsRoutes } from './routes/rentes-transferts.ts';
import { sessionRoutes } from './routes/session.ts';
import { versementsRoutes } from './routes/versements.ts';
import { passerelleRoutes } from './passerelle.ts';
import { checkSessions } from './session.ts';
import { makeHoles } from './trous.ts';

/** A local back end that keeps state, for running and testing everything. */
export async function createServer() {
  const demo = new Demo();
  const app = fastify({ forceCloseConnections: true, bodyLimit: 20_000_000, routerOptions: { maxParamLength: 1000 } });

  app.setErrorHandler((error, _request, reply) =>
    error instanceof Refus ? reply.code(error.status).send(error.answer) : reply.send(error),
  );
  await app.register(compress);
  allowOtherSites(app);
  checkSessions(app, demo);
  recordRequests(app, demo);
  delayAnswers(app, demo);
  makeHoles(app);
  demoRoutes(app, demo);
  configurationRoutes(app);
  contenuRoutes(app);
  sessionRoutes(app, demo);
  recoveryRoutes(app, demo);
  individuRoutes(app, demo);
  operationsRoutes(app);
  operationsPerRoutes(app);
  bulletinsRoutes(app, demo);
  alertesRoutes(app);
  demandesRoutes(app, demo);
  rentesTransfertsRoutes(app, demo);
  ibanRoutes(app, demo);
  organisationRoutes(app);
  juridiqueRoutes(app);
  fondsRoutes(app);
  entreprisesRoutes(app);
  dispositifsRoutes(app);
  abondementRoutes(app);
  arbitragesRoutes(app, demo);
  versementsRoutes(app, demo);
  passerelleRoutes(app, demo);
  rachatsRoutes(app, demo);
  rachatsProgrammesRoutes(app, demo);
  contratsRoutes(app, demo);
  divepRoutes(app);
  return { app, demo };
}
