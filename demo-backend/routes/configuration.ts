import { readFileSync } from 'node:fs';
import type { FastifyInstance } from 'fastify';
import type { ConfigDto } from '../../src/app/core/config/config.model.ts';
import { editionOf, EDITIONS } from '../reglages/editions.ts';

/** The configuration of the site: its edition, its colours, its partners. */
export function configurationCalls(app: FastifyInstance) {
  app.get('/public/configuration', (request): ConfigDto => {
    const { tcc, idTc, labelTc } = editionOf(request);
    const site = `${tcc}.localhost`;
    const bandeau = `${request.protocol}://${request.host}/bandeau/index.js`;
    return {
      tcc,
      idTc,
      labelTc,
      environment: 'prd',
      versionQuor: '1.0.0',
      virtualKeyboardEnabled: true,
      touchId: true,
      debug: false,
      langues: [
        { codeIso2: 'FR', langId: 'FRA' },
        { codeIso2: 'EN', langId: 'ENG' },
      ],
      hosts: [request.hostname, site],
      sisterHosts: EDITIONS.map((edition) => `${edition.tcc}.localhost`).filter((host) => host !== site),
      partnerHosts: ['rolfin.example', 'nerk.example', 'wesave.example', 'sapiendo.example'],
      kivBaseUrl: 'https://kiv.example/',
      nerkUrl: 'https://nerk.example/',
      pelBqElsHost: 'pel-els.example',
      wesaveUrl: 'https://wesave.example/',
      baseUrlCms: `${request.protocol}://${request.host}/public/cms/${tcc}`,
      idKb: { 'fr-FR': ['vek', 'bqa'] },
      credconsoSimUrl: 'https://zelb.example/simulation',
      calculettesUrl: `${request.protocol}://${request.host}/calculettes`,
      deblocageUrl: tcc === 'wex' ? 'https://wex.example/deblocage-anticipe' : undefined,
      siteTeneurCompte: `www.${tcc}.example`,
      sapiendoUrlCgu: 'https://sapiendo.example/cgu',
      sapiendoUrlConfidentialite: 'https://sapiendo.example/confidentialite',
      // One edition has no player.
      lecteurVideo: tcc === 'wex' ? undefined : `${request.protocol}://${request.host}/lecteur/index.min.js`,
      // One edition measures visits, as far as its savers agree.
      analytics:
        tcc === 'mervel'
          ? {
              traceur: bandeau,
              scripts: [bandeau],
              banieres: { 'fr-FR': bandeau, 'en-GB': bandeau },
              siteWeb: '1',
              siteApp: '2',
            }
          : undefined,
      banniereZelbName: 'banniere-zelb.svg',
      banniereValdorenName: 'banniere-valdoren.svg',
    };
  });

  app.get('/bandeau/index.js', (_request, reply) =>
    reply.type('text/javascript').send(readFileSync(new URL('../site/bandeau/index.js', import.meta.url))),
  );

  app.get('/public/theme', (request, reply) => {
    const { marque, marqueSombre, marquePale } = editionOf(request);
    return reply.type('text/css').send(`:root {
  --marque: ${marque};
  --marque-sombre: ${marqueSombre};
  --marque-pale: ${marquePale};
  --kiv-c-background: #f4f6f8;
  --kiv-c-white: #ffffff;
  --kiv-c-alert: #b3261e;
}
`);
  });
}
