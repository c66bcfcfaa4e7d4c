import { randomInt, randomUUID } from 'node:crypto';
import type { Demo } from './demo.ts';
import { modifier } from './modifier.ts';

/** A mail, SMS or letter that a saver receives outside the application. */
export interface Message {
  login: string;
  canal: 'SMS' | 'mail' | 'courrier';
  texte: string;
  /** The code, password or token that the text carries. */
  code: string;
  /** Where it goes, if not to what the saver's record holds. */
  numero?: string;
}

/** Messages go to the server's log; `GET /demo/codes` lists them for tests. */
export function sendMessage(demo: Demo, message: Message) {
  demo.memory<Message>('messages').set(randomUUID(), message);
  console.log(`[${message.canal} pour ${message.numero ?? message.login}] ${message.texte}`);
}

/** A code that a saver was sent, and how often another one was typed since. */
export interface CodeEnvoye extends Message {
  faux: number;
}

const ESSAIS = 5;

export function envoyerCode(demo: Demo, message: Pick<Message, 'login' | 'canal' | 'texte'>): CodeEnvoye {
  const code = newCode();
  sendMessage(demo, { ...message, texte: `${message.texte} ${code}`, code });
  return { ...message, code, faux: 0 };
}

/** Whether it is this code. After five others it ends, and a new one is sent in its place. */
export function isCode(demo: Demo, envoye: CodeEnvoye, code: string): boolean {
  if (code === envoye.code) return true;
  envoye.faux++;
  if (envoye.faux === ESSAIS) modifier(envoye, envoyerCode(demo, envoye));
  return false;
}

export const newCode = () => String(randomInt(1_000_000)).padStart(6, '0');

/** Enough to recognise one's own address or number, not to learn it. */
export const maskEmail = (email = '') => email.replace(/(?<=^.)[^@]*/, '***');
export const maskPhone = (phone = '') => phone.replace(/\d(?=\d{2})/g, '*');
