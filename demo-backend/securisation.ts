import { randomUUID } from 'node:crypto';
import type { FastifyReply, FastifyRequest } from 'fastify';
import type { Confirmation } from '../src/app/core/individu/coordonnees.service.ts';
import type { CredentialOrSMSCode } from '../src/app/core/security/auth.model.ts';
import type { Demo } from './demo.ts';
import { newCode, sendMessage } from './messages.ts';
import { readPassword } from './passwords.ts';
import { saverOf } from './session.ts';

const codes = (demo: Demo) => demo.memory<{ login: string; code: string }>('codesOperation');
/** The events and keypads with which an operation was proved. */
const servis = (demo: Demo) => demo.memory<true>('preuvesServies');

/** Opens the proof of an operation: a code sent by SMS, or the password where the saver has no mobile. */
export function openConfirmation(demo: Demo, request: FastifyRequest): Confirmation {
  const { individu, securisation = 'sms' } = saverOf(request);
  const idEvenement = randomUUID();
  if (securisation === 'motDePasse') return { numeroOperation: 2, idEvenement };
  const code = newCode();
  codes(demo).set(idEvenement, { login: individu.login, code });
  sendMessage(demo, { login: individu.login, canal: 'SMS', texte: `Votre code de validation : ${code}`, code });
  return { numeroOperation: 1, idEvenement };
}

/**
 * What a wrong proof answers: 403 for a code, 401 for a password. A proof serves once: when it comes again, with a call
 * that the network repeated, 409 says that the operation is known.
 */
export function refuseUnproved(demo: Demo, request: FastifyRequest, reply: FastifyReply): FastifyReply | undefined {
  const { securityType, code, codeVerify = '' } = request.body as CredentialOrSMSCode;
  const saver = saverOf(request);
  if (servis(demo).has(codeVerify)) return reply.code(409).send({ message: 'Opération déjà reçue' });
  if (securityType === 'password') {
    if (readPassword(demo, code, codeVerify) !== saver.password) {
      return reply.code(401).send({ message: 'Mot de passe incorrect' });
    }
    servis(demo).set(codeVerify, true);
    return undefined;
  }
  const sent = codes(demo).get(codeVerify);
  if (sent?.login !== saver.individu.login || sent.code !== code) {
    return reply.code(403).send({ message: 'Code incorrect' });
  }
  servis(demo).set(codeVerify, true);
  return undefined;
}
