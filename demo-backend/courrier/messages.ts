import { randomUUID } from 'node:crypto';
import type { Demo } from '../commun/demo.ts';

/** A mail, SMS or letter that a saver receives outside the application. */
export interface Message {
  login: string;
  canal: 'SMS' | 'mail' | 'courrier';
  texte: string;
  /** The code, password or token that the text carries. */
  code: string;
  /** Where it goes, if not to what the saver's record holds. */
  vers?: string;
}

/** Messages go to the server's log; `GET /demo/codes` lists them for tests. */
export function sendMessage(demo: Demo, message: Message) {
  demo.memory<Message>('messages').set(randomUUID(), message);
  console.log(`[${message.canal} pour ${message.vers ?? message.login}] ${message.texte}`);
}

/** Enough to recognise one's own address or number, not to learn it. */
export const maskEmail = (email = '') => email.replace(/(?<=^.)[^@]*/, '***');
export const maskPhone = (phone = '') => phone.replace(/\d(?=\d{2})/g, '*');
