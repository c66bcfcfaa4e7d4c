import type { FastifyInstance, FastifyRequest } from 'fastify';
import type { Individu } from '../../src/app/core/individu/individu.model.ts';
import { saverOf } from './saver.ts';

/** The English of each content, by its French. */
const ANGLAIS = new Map<string, string>();

/** A content in both languages. Records hold its French; each reader is answered in his own. */
export function bilingue(francais: string, anglais: string): string {
  ANGLAIS.set(francais, anglais);
  return francais;
}

const isAnglais = (langue = '') => /^en\b/i.test(langue);

/** The content in a language, such as "en-GB". */
export const traduire = (langue: string | undefined, francais: string) =>
  (isAnglais(langue) && ANGLAIS.get(francais)) || francais;

/** An amount as it is read in a language, such as "en-GB". */
export const enEuros = (montant: number, langue: string) =>
  `${montant.toLocaleString(langue, { minimumFractionDigits: 2 }).replace(/\s/g, '\u00a0')}\u00a0€`;

/** What is written to somebody outside the application, in the language of the call that causes it. */
export const selonLangue = ({ headers }: Pick<FastifyRequest, 'headers'>, francais: string, anglais: string) =>
  isAnglais(headers['accept-language']) ? anglais : francais;

/** What a saver gets: somebody else whose call causes it, as an advisor, may read another language. */
export function selonEpargnant(
  request: FastifyRequest,
  francais: string,
  anglais: string,
  { login, codeLangue }: Individu = saverOf(request).individu,
) {
  const { session } = request;
  if (session?.login === login && !session.cloneur) return selonLangue(request, francais, anglais);
  return codeLangue === 'ENG' ? anglais : francais;
}

/** What answers hold is in the language that the browser asks for; texts are in the one that their address names. */
export function traduireReponses(app: FastifyInstance) {
  app.addHook('preSerialization', async ({ url, headers: { 'accept-language': langue } }, _reply, payload) => {
    if (!isAnglais(langue) || url.startsWith('/public/translations/')) return payload;
    // A code may be written like a content.
    const lire = (name: string, value: unknown) =>
      typeof value === 'string' && !name.startsWith('code') ? traduire(langue, value) : value;
    return JSON.parse(JSON.stringify(payload, lire));
  });
}
