/*
 * Helps savers who have lost their identifier or password, before they are logged in. Each path
 * finds the saver, then either sends a message or issues a token kept in the shared token store. A
 * token carries a login, a use and an expiry, and saverOfToken accepts it for that use alone. So a
 * token for an identifier cannot reset a password, and one for a letter can do no more than order
 * the letter.
 */
import { randomUUID } from 'node:crypto';
import type { FastifyInstance, FastifyRequest } from 'fastify';
import type {
  ForgetLogin,
  ForgottenLogin,
  ForgottenLoginFound,
  ForgottenPassword,
  ForgottenPasswordSent,
  LetterIdentification,
  PasswordReset,
} from '../../src/app/core/security/auth.model.ts';
import { newCode } from '../acces/codes.ts';
import { getConfirmees } from '../acces/coordonnees.ts';
import { choosePassword, type RecoveryToken, recoveryTokens, setPassword } from '../acces/passwords.ts';
import { uneFois } from '../acces/securisation.ts';
import type { Demo } from '../commun/demo.ts';
import { selonLangue } from '../commun/langue.ts';
import { Refus } from '../commun/refus.ts';
import type { Saver } from '../commun/saver.ts';
import { maskEmail, maskPhone, sendMessage } from '../courrier/messages.ts';
import { siteOf } from '../reglages/editions.ts';

/**
 * In milliseconds: 15 times 60,000 is 900,000, a quarter of an hour. It applies to tokens of every
 * use.
 */
const LINK_LIFE = 15 * 60_000;
const PWD_RESET = '#/connexion/pwd-reset/';
const LOGIN_RECOVERY = '#/connexion/login-recovery?token=';

/** Lost identifiers and passwords. What is secret goes to the saver's own mailbox, never to the page. */
export function recoveryCalls(app: FastifyInstance, demo: Demo) {
  const tokens = () => recoveryTokens(demo);

  function newToken(saver: Saver, use: RecoveryToken['use']) {
    const token = randomUUID();
    tokens().set(token, { login: saver.individu.login, use, until: Date.now() + LINK_LIFE });
    return token;
  }

  // Gives undefined for a missing, unknown or expired token, and for one issued for another use,
  // so callers have a single case to handle. Looking a token up does not use it up.
  function saverOfToken(token: string | undefined, use: RecoveryToken['use']): Saver | undefined {
    const known = tokens().get(token ?? '');
    return known?.use === use && known.until > Date.now() ? demo.savers.get(known.login) : undefined;
  }

  function sendLink(
    request: FastifyRequest,
    saver: Saver,
    texte: string,
    address: string,
    code: string,
    canal: 'mail' | 'SMS' = 'mail',
  ) {
    const { login } = saver.individu;
    sendMessage(demo, { login, canal, texte: `${texte} ${siteOf(request)}/${address}${code}`, code });
  }

  app.post<{ Body: ForgetLogin }>('/public/loginPerdu', (request) => {
    // Trimmed and put in lower case before it is compared with the confirmed address.
    const mail = request.body.userMail.trim().toLowerCase();
    const saver = [...demo.savers.values()].find(({ individu }) => getConfirmees(demo, individu).email === mail);
    if (saver) {
      const texte = selonLangue(request, 'Retrouver votre identifiant :', 'Find your login ID:');
      sendLink(request, saver, texte, LOGIN_RECOVERY, newToken(saver, 'identifiant'));
    }
    // The reply is the same whether or not the address was found, so the page cannot tell the two
    // apart.
    return {};
  });

  app.post<{ Body: ForgottenLogin }>('/public/loginPerdu/identification', (request, reply) => {
    const { body } = request;
    // All three values have to match. Base sensitivity ignores case and accents, so "lefevre"
    // finds "Lefèvre"; spaces around what was typed are dropped too.
    const saver = [...demo.savers.values()].find(({ individu: { nom, prenom, adressePrincipaleDto } }) =>
      [
        [nom, body.nom],
        [prenom, body.prenom],
        [adressePrincipaleDto?.codePostal ?? '', body.codePostal],
      ].every(([known, given]) => known.localeCompare(given.trim(), 'fr', { sensitivity: 'base' }) === 0),
    );
    if (!saver) return reply.code(404).send({ message: 'Personne à ce nom.' });
    const { login } = saver.individu;
    // The identifier goes to the page when the token from the mailed link belongs to this very
    // saver. Without such a token it goes out by mail, and the reply stays empty.
    if (saverOfToken(body.token, 'identifiant') === saver) return { login } satisfies ForgottenLoginFound;
    const texte = selonLangue(request, `Votre identifiant : ${login}`, `Your login ID: ${login}`);
    sendMessage(demo, { login, canal: 'mail', texte, code: login });
    return {} satisfies ForgottenLoginFound;
  });

  app.post<{ Body: ForgottenPassword }>('/public/passwordPerdu', (request): ForgottenPasswordSent => {
    const saver = demo.savers.get(request.body.login);
    if (!saver) return {};
    const texte = selonLangue(request, 'Choisir un mot de passe :', 'Choose a password:');
    const { email, telPortable } = getConfirmees(demo, saver.individu);
    // One token serves both channels, so the links in the text message and in the mail are
    // equivalent. The reply shows the addresses in masked form.
    const token = newToken(saver, 'motDePasse');
    if (telPortable) sendLink(request, saver, texte, PWD_RESET, token, 'SMS');
    if (email) sendLink(request, saver, texte, PWD_RESET, token);
    return { email: maskEmail(email), telPortable: maskPhone(telPortable) };
  });

  app.post<{ Body: LetterIdentification }>('/public/passwordPerdu/identification', ({ body }, reply) => {
    const saver = demo.savers.get(body.login);
    // The page receives a token here, but it just allows the letter below to be ordered; the
    // temporary password itself travels by post.
    return saver && saver.individu.adressePrincipaleDto?.codePostal === body.codePostal
      ? { token: newToken(saver, 'courrier') }
      : reply.code(404).send({ message: 'Personne à cette adresse.' });
  });

  app.post<{ Body: { token: string } }>('/public/passwordPerdu/courrier', (request) =>
    uneFois(demo, request, () => {
      const { token } = request.body;
      const saver = saverOfToken(token, 'courrier');
      if (!saver) throw new Refus(410, 'Demande expirée.', 'This request has expired.');
      // Deleted before the password changes, so the token works once: sending it again ends in the
      // 410 above.
      tokens().delete(token);
      const code = newCode();
      setPassword(demo, saver, code, false);
      const { login } = saver.individu;
      const texte = selonLangue(request, `Votre mot de passe provisoire : ${code}`, `Your temporary password: ${code}`);
      sendMessage(demo, { login, canal: 'courrier', texte, code });
      return {};
    }),
  );

  // Checks the link before the page asks for a new password. The token stays valid, because the
  // reset itself looks it up again.
  app.post<{ Body: { token: string } }>('/public/resetPassword/verification', ({ body }, reply) =>
    saverOfToken(body.token, 'motDePasse')
      ? { urlRedirect: `/connexion/pwd-reset/${body.token}` }
      : reply.code(410).send({ message: 'Lien expiré.' }),
  );

  app.post<{ Body: PasswordReset }>('/public/resetPassword', ({ body }, reply) => {
    const saver = saverOfToken(body.token, 'motDePasse');
    if (!saver) return reply.code(410).send({ message: 'Lien expiré.' });
    return choosePassword(demo, saver, body.newPassword);
  });
}
