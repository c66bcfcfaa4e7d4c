import { randomUUID } from 'node:crypto';
import type { FastifyInstance, FastifyRequest } from 'fastify';
import type { ConsentementWesave, DeviceUpdate } from '../../libs/front-services/src/index.ts';
import type { OperationCode } from '../../src/app/core/individu/coordonnees.service.ts';
import type { AdressePostale, Consentement } from '../../src/app/core/individu/individu.model.ts';
import type { Pco } from '../../src/app/core/individu/pco.service.ts';
import type { Demo } from '../demo.ts';
import { newCode, sendMessage } from '../messages.ts';
import { monthsSince } from '../portefeuille.ts';
import { donneesOf, openConfirmation, soumettre } from '../securisation.ts';
import { saverOf } from '../session.ts';

/** The saver record and everything that the saver changes in it. */
export function individuRoutes(app: FastifyInstance, demo: Demo) {
  app.get('/api/individu', (request) => saverOf(request).individu);

  app.get('/api/individu/per/contrats', (request) => {
    const plans = saverOf(request).plans.filter(({ idContratPER }) => idContratPER);
    return {
      contrats: [...new Map(plans.map((plan) => [plan.idContratPER, plan])).values()].map((plan) => ({
        idContrat: plan.idContratPER,
        numeroContrat: plan.numeroContratPER,
        numeroAffilieRetraite: plan.numeroAffilieRetraite,
        idEntreprise: plan.idEntreprise,
        flagDeployePacte: plan.flagDeployePacte,
      })),
    };
  });

  app.put('/api/individu/cgu', (request) => {
    saverOf(request).individu.individuUserDto.dateAcceptationCGU = new Date().toISOString();
    return {};
  });

  app.post<{ Body: { canal: string; listOperations: OperationCode[] } }>('/api/individu/confirmOperation', (request) =>
    openConfirmation(demo, request),
  );

  // Contact details: a new one waits for the code that was sent to it.

  const pending = () => demo.memory<{ login: string; kind: 'email' | 'mobile'; code: string; former?: string }>('pco');

  function announce(login: string, kind: 'email' | 'mobile', former?: string) {
    const id = randomUUID();
    const code = newCode();
    pending().set(id, { login, kind, code, former });
    sendMessage(demo, { login, canal: kind === 'email' ? 'mail' : 'SMS', texte: `Votre code : ${code}`, code });
    return id;
  }

  app.put<{ Querystring: { email: string } }>('/api/individu/majEmail', (request, reply) => {
    const { individuProfilDto: profil, login } = saverOf(request).individu;
    const email = request.query.email.trim().toLowerCase();
    if (!/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email)) return reply.code(422).send({ message: 'Adresse incorrecte' });
    const idPcoEmail = announce(login, 'email', profil.email);
    Object.assign(profil, {
      email,
      origineEmail: 'SALARIE',
      statutEmail: 'A_INTEG',
      flagConfirmEmail: true,
      idPcoEmail,
    });
    return {};
  });

  app.put<{ Querystring: { telPortable: string } }>('/api/individu/majTelPortable', (request, reply) => {
    const { individuProfilDto: profil, login } = saverOf(request).individu;
    const given = request.query.telPortable.replace(/\s/g, '');
    if (!/^\+\d{10,14}$/.test(given)) return reply.code(422).send({ message: 'Numéro incorrect' });
    // Numbers of Réunion are saved under their own prefix.
    const telPortable = given.replace(/^\+33(692|693)/, '+262$1');
    const idPcoTelPortable = announce(login, 'mobile', profil.telPortable);
    Object.assign(profil, { telPortable, statutTelPortable: 'A_INTEG', flagConfimTelPortable: true, idPcoTelPortable });
    return { telPortable };
  });

  app.put<{ Querystring: { idPco: string; code: string } }>('/api/individu/validateOperation', (request, reply) => {
    const { idPco, code } = request.query;
    const { individuProfilDto: profil, login } = saverOf(request).individu;
    const change = pending().get(idPco);
    if (change?.login !== login || change.code !== code) return reply.code(422).send({ message: 'Code incorrect' });
    pending().delete(idPco);
    Object.assign(
      profil,
      change.kind === 'email'
        ? { statutEmail: 'INTEG', flagConfirmEmail: false, idPcoEmail: undefined }
        : { statutTelPortable: 'INTEG', flagConfimTelPortable: false, idPcoTelPortable: undefined },
    );
    return {};
  });

  app.get<{ Querystring: { typeActivite: string } }>('/api/pco', (request) => {
    const { login, ibanDto = [] } = saverOf(request).individu;
    const changes = [...pending()].filter(([, change]) => change.login === login);
    const listeIndividuPcoDto: Pco[] = [
      ...changes.map(([id, { kind }]) => ({ id, statut: 'A_INTEG' as const, typeActivite: kind })),
      // A mandate is revoked through the change that brought it.
      ...ibanDto.flatMap(({ mandatDto }) =>
        mandatDto?.id ? { id: mandatDto.id, statut: 'INTEG' as const, typeActivite: 'ibanPrelevement' } : [],
      ),
    ];
    return {
      listeIndividuPcoDto: listeIndividuPcoDto.filter(
        ({ typeActivite }) => typeActivite === request.query.typeActivite,
      ),
    };
  });

  app.delete<{ Params: { id: string } }>('/api/pco/cancel/:id', (request, reply) => {
    const change = pending().get(request.params.id);
    const { individuProfilDto: profil, login } = saverOf(request).individu;
    if (change?.login !== login) return reply.code(404).send({ message: 'Demande inconnue' });
    pending().delete(request.params.id);
    Object.assign(
      profil,
      change.kind === 'email'
        ? { email: change.former, statutEmail: 'INTEG', flagConfirmEmail: false, idPcoEmail: undefined }
        : {
            telPortable: change.former,
            statutTelPortable: 'INTEG',
            flagConfimTelPortable: false,
            idPcoTelPortable: undefined,
          },
    );
    return {};
  });

  app.put('/api/individu/majTelephone', () => ({}));
  app.put<{ Body: { codePays: string } }>('/api/individu/paysFiscal', (request) => {
    const { individu } = saverOf(request);
    individu.individuFiscaliteDto = { ...individu.individuFiscaliteDto, codePaysFiscalDeclare: request.body.codePays };
    return {};
  });
  app.put('/api/individu/npai', (request) => {
    saverOf(request).individu.estNPAIIndividu = 'N';
    return {};
  });

  // Secured changes

  for (const address of ['etatCivil', 'donneesFiscales']) {
    app.put(`/api/individu/${address}`, (request) =>
      soumettre(demo, request, ({ individu }) => {
        Object.assign(individu, donneesOf(request.body));
        return {};
      }),
    );
  }
  app.put<{ Body: AdressePostale }>('/api/individu/adresse', (request) =>
    soumettre(demo, request, ({ individu }) => {
      individu.adressePrincipaleDto = donneesOf(request.body);
      return {};
    }),
  );

  // Choices

  const consentements = (request: FastifyRequest) =>
    (saverOf(request).consentements ??= structuredClone(CONSENTEMENTS));
  app.get<{ Querystring: { gammes?: string } }>('/api/individuConsentements', (request) =>
    consentements(request).filter(({ gamme }) => request.query.gammes?.includes(gamme ?? '')),
  );
  const update = (request: FastifyRequest, changes: Consentement[]) => {
    for (const { codeProduit, nomProduit, statut } of changes) {
      const dateConsentement = new Date().toISOString();
      const held = consentements(request).find((consentement) => consentement.codeProduit === codeProduit);
      if (held) Object.assign(held, { statut, dateConsentement });
      else consentements(request).push({ codeProduit, nomProduit, statut, dateConsentement, gamme: 'Individu' });
    }
    return {};
  };
  app.put<{ Body: Consentement }>('/api/individuConsentements/update', (request) => update(request, [request.body]));
  app.put<{ Body: { consentements: Consentement[] } }>('/api/individuListeConsentements/update', (request) =>
    update(request, request.body.consentements),
  );
  app.put<{ Body: { preference: string; choice: 'Y' | 'N' } }>('/api/individu/preferences', (request) => {
    const { preference, choice } = request.body;
    Object.assign(saverOf(request).individu.individuProfilDto, { [preference]: choice });
    return {};
  });
  app.put('/api/individu/profilage', () => ({}));

  // Devices: a login leaves one.

  const devices = (request: FastifyRequest) => (saverOf(request).terminaux ??= []);
  app.get('/api/individu/devices', (request) => ({ devicesUserDto: devices(request) }));
  app.put<{ Params: { id: string }; Body: DeviceUpdate }>('/api/individu/devices/:id', (request, reply) => {
    const device = devices(request).find(({ id }) => id === request.params.id);
    if (!device) return reply.code(404).send({ message: 'Appareil inconnu' });
    const { nomTerminal, isConfiance, biometrics, navigateurVersion, uuid } = request.body;
    if (nomTerminal !== undefined) device.nomDuTerminal = nomTerminal;
    if (isConfiance !== undefined) device.terminalDeConfiance = isConfiance;
    if (biometrics !== undefined) device.biometrics = biometrics;
    if (navigateurVersion) device.navigateurVersion = navigateurVersion;
    if (uuid) device.uuid = uuid;
    return device;
  });
  app.delete<{ Params: { id: string } }>('/api/individu/devices/:id', (request) => {
    const kept = devices(request);
    kept.splice(kept.findIndex(({ id }) => id === request.params.id) >>> 0, 1);
    return {};
  });

  // Linked account, partner, loan

  app.post<{ Body: { username: string; password: string } }>('/api/individu/compteLie', (request, reply) => {
    const { username, password } = request.body;
    if (demo.savers.get(username)?.password !== password) return reply.code(403).send({ message: 'Compte refusé' });
    saverOf(request).individu.loginVisionAgregee = username;
    return {};
  });
  app.get('/api/individu/compteLie', (request, reply) => {
    const { loginVisionAgregee } = saverOf(request).individu;
    return loginVisionAgregee ? { montant: 15_320.4 } : reply.code(404).send({ message: 'Aucun compte lié' });
  });
  app.delete('/api/individu/compteLie', (request) => {
    saverOf(request).individu.loginVisionAgregee = undefined;
    return {};
  });
  app.get('/api/individu/wesave', (_request, reply) => reply.code(404).send({ message: 'Aucun compte partenaire' }));
  app.get('/api/individu/wesave/token', () => ({ token: randomUUID() }));
  app.get('/api/individu/wesave/consentement', (request): ConsentementWesave =>
    consentements(request).find(({ nomProduit }) => nomProduit.includes('WESAVE'))!,
  );
  app.get('/api/individu/pret', () => ({ mtEmpruntable: 9000, mtEmpruntableDispo: 4000, mtEmpruntableIndipo: 5000 }));

  app.get<{ Params: { id: string } }>('/api/individu/entreprises/:id/positions', (request) => ({
    hasPos: saverOf(request).plans.some(
      ({ idEntreprise, avoirs, ouvertLe }) =>
        idEntreprise === request.params.id && avoirs.length > 0 && monthsSince(ouvertLe) >= 0,
    ),
  }));
  app.post('/api/individu/evenements/acquittement', () => ({}));
}

const CONSENTEMENTS: Consentement[] = [
  { codeProduit: 'NEWS', nomProduit: 'INFOS-UTILES', gamme: 'INTERET_LEGITIME', famille: 'INFOS' },
  { codeProduit: 'ENQUETE', nomProduit: 'ENQUETE-SATISFACTION', gamme: 'INTERET_LEGITIME', famille: 'ENQUETES' },
  {
    codeProduit: 'WESAVE',
    nomProduit: 'CONSENTEMENT-AGREGATEUR-WESAVE',
    gamme: 'CONSENTEMENT',
    famille: 'PARTENAIRES',
    statut: false,
  },
];
