import { randomUUID } from 'node:crypto';
import type { FastifyRequest } from 'fastify';
import type { Credential } from '../../src/app/core/security/auth.model.ts';
import type { Demo, Session } from '../commun/demo.ts';
import { Refus } from '../commun/refus.ts';
import { type Saver, saverOf } from '../commun/saver.ts';
import { maskPhone } from '../courrier/messages.ts';
import { envoyerCode, isCode, isCodePasse } from './codes.ts';
import { getConfirmees } from './coordonnees.ts';
import { jetonsBio, jetonsSso } from './session.ts';

/** The digits of each keypad that was drawn, in the order of its keys, and until when it is known. */
const keypads = (demo: Demo) => demo.memory<{ digits: string; fin: number }>('keypads');
const KEYPAD_LIFE = 15 * 60_000;

/** The digits of each keypad, by its drawing. */
export const dessins = (demo: Demo) => demo.memory<string>('dessins');

/** Logins that failed in a row, for each identifier. */
export const failures = (demo: Demo) => demo.memory<number>('echecs');

/** Unknown identifiers are counted too, so that nobody learns which ones exist. */
export function countFailure(demo: Demo, login: string) {
  failures(demo).set(login, (failures(demo).get(login) ?? 0) + 1);
}

const ATTEMPTS = 3;
const isBlocked = (demo: Demo, login: string) => (failures(demo).get(login) ?? 0) >= ATTEMPTS;

/** The person whose password this is, unless too many attempts have failed. */
export function identify(demo: Demo, { username, password, idKeyboard }: Credential): Saver | undefined {
  const saver = demo.savers.get(username);
  const isTheirs = saver?.password === readPassword(demo, password, idKeyboard);
  return isTheirs && !isBlocked(demo, username) ? saver : undefined;
}

/**
 * The saver whom these credentials let in. Where the account wants a code besides, it is sent with this text, and proves this
 * purpose alone. What is wrong counts.
 */
export function admettre(demo: Demo, credential: Credential, objet: string, texte: (saver: Saver) => string): Saver {
  const { username: login, code = '' } = credential;
  const refuser = () => {
    countFailure(demo, login);
    return new Refus(403, 'Identifiant ou mot de passe incorrect.');
  };
  const saver = identify(demo, credential);
  if (!saver || saver.conseiller) throw refuser();
  if (saver.individu.oppositionIndividu === 'Decede') throw new Refus(406, 'Compte clos.');
  if (saver.connexion?.codeSms && (!code || isCodePasse(demo, login, objet, code))) {
    envoyerCode(demo, objet, { login, canal: 'SMS', texte: texte(saver) });
    throw new Refus(428, maskPhone(getConfirmees(demo, saver.individu).telPortable));
  }
  if (saver.connexion?.codeSms && !isCode(demo, login, objet, code)) throw refuser();
  failures(demo).delete(login);
  return saver;
}

/**
 * Refuses what is not the password of who is logged in: somebody else may have found the page open. It counts as at the
 * login, and the third one ends the session.
 */
export function exigerPassword(demo: Demo, request: FastifyRequest, password: string | undefined, refus: 401 | 403) {
  const { individu, password: attendu } = saverOf(request);
  const { login } = individu;
  if (password === attendu) {
    if (!isBlocked(demo, login)) failures(demo).delete(login);
    return;
  }
  countFailure(demo, login);
  if (!isBlocked(demo, login)) throw new Refus(refus, 'Mot de passe incorrect.');
  demo.sessions.delete(request.session!.token);
  throw new Refus(401, 'Session terminée.');
}

/** Opens the way back to an account, for one use and until an instant. */
export interface RecoveryToken {
  login: string;
  use: 'identifiant' | 'motDePasse' | 'courrier';
  until: number;
}

export const recoveryTokens = (demo: Demo) => demo.memory<RecoveryToken>('jetonsPerdus');

/** Who is in needs no way back: a mail that is found later opens nothing. */
export function endRecovery(demo: Demo, login: string) {
  for (const [token, known] of recoveryTokens(demo)) if (known.login === login) recoveryTokens(demo).delete(token);
}

/** Events and keypads with which something can be proved, in the order in which they were opened. */
const preuves = (demo: Demo) => demo.memory<number>('preuvesOuvertes');
export const ouvrirPreuve = (demo: Demo, id: string) => void preuves(demo).set(id, preuves(demo).size + 1);
export const rangPreuve = (demo: Demo, id = '') => preuves(demo).get(id) ?? 0;

export function newKeypad(demo: Demo): { id: string; digits: string } {
  const digits = [...'0123456789']
    .map((digit) => ({ digit, place: Math.random() }))
    .sort((a, b) => a.place - b.place)
    .map(({ digit }) => digit)
    .join('');
  const id = randomUUID();
  keypads(demo).set(id, { digits, fin: Date.now() + KEYPAD_LIFE });
  ouvrirPreuve(demo, id);
  return { id, digits };
}

export function digitsOfKeypad(demo: Demo, id: string): string | undefined {
  const keypad = keypads(demo).get(id);
  return keypad && keypad.fin > Date.now() ? keypad.digits : undefined;
}

export const digitsOfLastKeypad = (demo: Demo) => [...keypads(demo).values()].at(-1)?.digits;

/** A password as the saver means it: from the positions on a keypad, or as typed where none was shown. */
export function readPassword(demo: Demo, typed: string, idKeyboard?: string): string | undefined {
  if (!idKeyboard) return typed;
  const digits = digitsOfKeypad(demo, idKeyboard);
  return digits && [...typed].map((position) => digits[Number(position)]).join('');
}

/** Takes a new password, or refuses it. Whoever was in with the former one is out, but for the session that chooses it. */
export function choosePassword(demo: Demo, saver: Saver, password = '', session?: Session) {
  const status = refusal(saver, password);
  if (status) throw new Refus(status, 'Nouveau mot de passe refusé.', 'The new password was refused.');
  setPassword(demo, saver, password, true);
  fermerAcces(demo, saver.individu.login, session);
  return {};
}

/** Ends all that opens the account without its password. Advisors go on. */
function fermerAcces(demo: Demo, login: string, sauf?: Session) {
  const ouvrants: Map<string, { login: string; cloneur?: string }>[] = [
    demo.sessions,
    jetonsSso(demo),
    jetonsBio(demo),
  ];
  for (const jetons of ouvrants) {
    for (const [jeton, ouvre] of jetons)
      if (ouvre.login === login && !ouvre.cloneur && jeton !== sauf?.token) jetons.delete(jeton);
  }
  for (const { individu } of demo.savers.values())
    if (individu.loginVisionAgregee === login) individu.loginVisionAgregee = undefined;
  endRecovery(demo, login);
}

/** Badly formed, easy to guess, or the one in use. */
function refusal(saver: Saver, password: string): 417 | 406 | 409 | undefined {
  if (!/^\d{6}$/.test(password)) return 417;
  if (/^(\d)\1*$/.test(password) || '0123456789 9876543210'.includes(password)) return 406;
  return password === saver.password ? 409 : undefined;
}

/** A new password opens a blocked account. One that the saver did not choose must be changed. */
export function setPassword(demo: Demo, saver: Saver, password: string, chosen: boolean) {
  saver.password = password;
  saver.individu.individuUserDto.estMotPassePersonnaliseUtilisateur = chosen;
  saver.connexion = { ...saver.connexion, motDePasseASecuriser: !chosen };
  failures(demo).delete(saver.individu.login);
}
