import { randomUUID } from 'node:crypto';
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import type {
  AuthenticationDto,
  Credential,
  Droit,
  KeyboardParams,
  PasswordChange,
  VirtualKeyboard,
} from '../../src/app/core/security/auth.model.ts';
import { noteDevice } from '../acces/devices.ts';
import { drawKeypad, KEYPAD_QUERY } from '../acces/keypad.ts';
import {
  admettre,
  choosePassword,
  countFailure,
  dessins,
  digitsOfKeypad,
  endRecovery,
  exigerPassword,
  failures,
  identify,
  newKeypad,
  readPassword,
} from '../acces/passwords.ts';
import { uneFois } from '../acces/securisation.ts';
import { jetonsBio, jetonsPortail, jetonsSso } from '../acces/session.ts';
import { digitSound } from '../acces/sounds.ts';
import type { Demo } from '../commun/demo.ts';
import { heure } from '../commun/jours.ts';
import { selonLangue } from '../commun/langue.ts';
import { type Saver, saverOf } from '../commun/saver.ts';

/** The saver's rights in the own account. An advisor's stand in the advisor's record. */
export const PERMISSIONS: readonly Droit[] = [
  'iban.controler',
  'individuEmail.modifier',
  'dateRetraite.modifier',
  'individuOperation.valider',
  'indSimulRetraite.creer',
  'indProfilEpargnant.creer',
  'individuProfilRisque.valider',
  'individuDesabonnementDivep.valider',
  'ficheEgan.creerModifier',
  'enquete.repondre',
  'mandat.annuler',
  'bulletinOptions.modifier',
  'individuMdp.modifier',
  'terminaux.modifier',
];

type LoginRequest = FastifyRequest<{ Body: Credential; Querystring: { loginCloneur?: string } }>;

/** Logins of every kind, the tokens that lead from one site to another, and their end. */
export function sessionCalls(app: FastifyInstance, demo: Demo) {
  app.get<{ Querystring: KeyboardParams }>(
    '/public/virtualKeyboard',
    { schema: { querystring: KEYPAD_QUERY } },
    ({ query }): VirtualKeyboard => {
      const { id, digits } = newKeypad(demo);
      const image = drawKeypad(digits, query);
      dessins(demo).set(image, digits);
      return { id, image };
    },
  );
  app.get<{ Params: { id: string } }>('/public/virtualKeyboard/:id/sounds', ({ params }, reply) => {
    const digits = digitsOfKeypad(demo, params.id);
    return digits ? { sounds: [...digits].map((digit) => digitSound(Number(digit))) } : reply.code(404).send({});
  });

  app.get<{ Querystring: { login: string } }>('/public/login/echecs', ({ query }) => ({
    nbEchecs: failures(demo).get(query.login) ?? 0,
  }));

  app.post('/public/login/virtualKeyboard', (request: LoginRequest, reply) => {
    const texte = selonLangue(request, 'Votre code de connexion :', 'Your login code:');
    const saver = admettre(demo, request.body, 'CONNEXION', () => texte);
    noterVisite(saver, request);
    return open(reply, saver);
  });

  app.post('/public/login', (request: LoginRequest, reply) => {
    const advisor = identify(demo, request.body);
    const saver = demo.savers.get(request.query.loginCloneur ?? '');
    if (!advisor?.conseiller || !saver || saver.conseiller) {
      countFailure(demo, request.body.username);
      return reply.code(403).send({ message: 'Identifiant ou mot de passe incorrect.' });
    }
    failures(demo).delete(advisor.individu.login);
    return open(reply, saver, advisor);
  });

  /** A visit begins with the saver's own login: who comes over from a sister site goes on with it. */
  function noterVisite(saver: Saver, { body, headers }: FastifyRequest<{ Body: { uuid?: string } }>) {
    noteDevice(saver, body.uuid, headers['user-agent']);
    const { individu, connexion } = saver;
    if (connexion?.derniere) individu.individuUserDto.dtAvantDerConnexionUtilisateur = connexion.derniere;
    saver.connexion = { ...connexion, derniere: heure() };
  }

  function open(reply: FastifyReply, saver: Saver, advisor?: Saver): AuthenticationDto {
    const { individu, connexion } = saver;
    const { token } = demo.openSession(individu.login, advisor?.individu.login, connexion?.secondes);
    if (!advisor) endRecovery(demo, individu.login);
    if (connexion?.motDePasseASecuriser && !advisor) reply.header('X-secure-pwd', 'MUST_SECURE');
    return {
      login: individu.login,
      token,
      agentCloneur: advisor !== undefined,
      permissions: advisor?.conseiller ?? PERMISSIONS,
      domain: connexion?.domain,
      unsupportedApp: connexion?.unsupportedApp,
    };
  }

  app.get('/public/session', ({ headers }) => ({
    isAuthenticated: demo.session(headers['x-quor-authorization']) !== undefined,
  }));
  app.post('/api/session/abort', () => ({}));
  app.post('/api/session/logout', (request) => {
    demo.sessions.delete(request.session!.token);
    return {};
  });

  /** An advisor comes with the token of the session in the sister site, and names the saver. */
  app.get<{ Params: { token: string }; Querystring: { loginClone?: string } }>(
    '/public/sso/:token',
    ({ params, query }, reply) => {
      const advisor = demo.session(params.token)?.cloneur;
      const { login = '', cloneur } = advisor
        ? { login: query.loginClone, cloneur: advisor }
        : { ...jetonsSso(demo).get(params.token) };
      const saver = demo.savers.get(login);
      if (!saver) return reply.code(403).send({ message: 'Jeton refusé.' });
      jetonsSso(demo).delete(params.token);
      return open(reply, saver, cloneur ? demo.savers.get(cloneur) : undefined);
    },
  );

  const newSsoToken = ({ session }: FastifyRequest, login = session!.login) => {
    const token = randomUUID();
    jetonsSso(demo).set(token, { login, cloneur: session!.cloneur });
    return token;
  };
  app.post('/api/sso/token', (request) => ({ generatedToken: newSsoToken(request) }));
  app.post('/api/sso/rolfin/token', () => ({ token: randomUUID() }));
  app.post('/api/sso/nerk/:idEntr/token', () => ({ data: randomUUID() }));
  app.post<{ Params: { username: string } }>('/api/sso/compteLie/:username/token', (request, reply) =>
    saverOf(request).individu.loginVisionAgregee === request.params.username
      ? { token: newSsoToken(request, request.params.username) }
      : reply.code(403).send({ message: "Ce compte n'est pas relié au vôtre." }),
  );
  app.get<{ Params: { token: string } }>('/public/benify/:token', ({ params }, reply) => {
    const login = jetonsPortail(demo).get(params.token);
    jetonsPortail(demo).delete(params.token);
    return login ? { login } : reply.code(404).send({});
  });

  app.post<{ Body: { uuid?: string } }>('/api/bio/token', ({ session, body }) => {
    const token = randomUUID();
    jetonsBio(demo).set(token, { login: session!.login, uuid: body.uuid });
    return { token };
  });
  app.post<{ Body: { token: string; uuid?: string } }>('/public/bio/authenticate', (request, reply) => {
    const { body } = request;
    const kept = jetonsBio(demo).get(body.token);
    const saver = kept?.uuid === body.uuid && demo.savers.get(kept?.login ?? '');
    if (!saver) return reply.code(403).send({ message: 'Jeton refusé.' });
    noterVisite(saver, request);
    return open(reply, saver);
  });

  app.put<{ Body: PasswordChange }>('/api/changerMotDePasse', (request) =>
    uneFois(demo, request, (saver) => {
      const { oldPassword, idKeyboardOld, newPassword, idKeyboardNew } = request.body;
      exigerPassword(demo, request, readPassword(demo, oldPassword, idKeyboardOld), 403);
      return choosePassword(demo, saver, readPassword(demo, newPassword, idKeyboardNew), request.session);
    }),
  );
}
