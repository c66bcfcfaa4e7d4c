import { randomInt } from 'node:crypto';
import type { Demo } from '../commun/demo.ts';
import { type Message, sendMessage } from '../courrier/messages.ts';

type Envoi = Pick<Message, 'login' | 'canal' | 'texte'>;

/** The codes that a saver was sent for one purpose, and how often another one was typed since. */
interface CodesEnvoyes {
  envoi: Envoi;
  /** Until when each one counts: 0 once it has served. */
  fins: Map<string, number>;
  faux: number;
}

const codesEnvoyes = (demo: Demo) => demo.memory<CodesEnvoyes>('codesEnvoyes');
const cleDe = (login: string, objet: string) => `${login} ${objet}`;

const ESSAIS = 5;
/** A phone may load the page anew, and ask for another code, while the first one is read. */
const ANCIEN_VALIDE = 10 * 60_000;

/** Sends a code that proves this purpose, and no other. */
export function envoyerCode(demo: Demo, objet: string, envoi: Envoi) {
  const code = newCode();
  sendMessage(demo, { ...envoi, texte: `${envoi.texte} ${code}`, code });
  const cle = cleDe(envoi.login, objet);
  const { fins, faux } = codesEnvoyes(demo).get(cle) ?? { fins: new Map<string, number>(), faux: 0 };
  remplacer(fins);
  codesEnvoyes(demo).set(cle, { envoi, fins: fins.set(code, Infinity), faux });
}

/** Whether the saver was sent this code for this purpose. It serves once; after five others all end, and a new one is sent. */
export function isCode(demo: Demo, login: string, objet: string, code: string): boolean {
  const cle = cleDe(login, objet);
  const envoyes = codesEnvoyes(demo).get(cle);
  if (!envoyes) return false;
  const { envoi, fins } = envoyes;
  if ((fins.get(code) ?? 0) > Date.now()) {
    fins.set(code, 0);
    remplacer(fins);
    envoyes.faux = 0;
    return true;
  }
  envoyes.faux++;
  if (envoyes.faux < ESSAIS) return false;
  codesEnvoyes(demo).delete(cle);
  envoyerCode(demo, objet, envoi);
  return false;
}

/** Whether this one was sent, and counts no more. Who types it, or whose browser repeats a call, guesses nothing. */
export function isCodePasse(demo: Demo, login: string, objet: string, code: string): boolean {
  const fin = codesEnvoyes(demo).get(cleDe(login, objet))?.fins.get(code);
  return fin !== undefined && fin <= Date.now();
}

function remplacer(fins: CodesEnvoyes['fins']) {
  for (const [code, fin] of fins) fins.set(code, Math.min(fin, Date.now() + ANCIEN_VALIDE));
}

export const newCode = () => String(randomInt(1_000_000)).padStart(6, '0');
