import { randomUUID } from 'node:crypto';
import type { FastifyRequest } from 'fastify';
import type { Confirmation, OperationCode } from '../../src/app/core/individu/coordonnees.service.ts';
import type { CredentialOrSMSCode } from '../../src/app/core/security/auth.model.ts';
import type { Demo } from '../commun/demo.ts';
import { selonEpargnant, selonLangue } from '../commun/langue.ts';
import { Refus } from '../commun/refus.ts';
import { type Saver, saverOf } from '../commun/saver.ts';
import { essayer } from '../ordres/ordres.ts';
import { envoyerCode, isCode } from './codes.ts';
import { getConfirmees } from './coordonnees.ts';
import { exigerPassword, ouvrirPreuve, rangPreuve, readPassword } from './passwords.ts';

/** Operations that were begun, each by its event. */
const ouvertes = (demo: Demo) => demo.memory<{ login: string; operation: OperationCode }>('operationsOuvertes');
/** The events and keypads with which an operation was proved. */
const servis = (demo: Demo) => demo.memory<true>('preuvesServies');

/** What a code is asked for. */
export type Objet = [francais: string, anglais: string];
const OBJETS: Record<OperationCode, Objet> = {
  MAJ_COORD_BANCAIRE: ['changer de compte bancaire', 'change your bank account'],
  MAJ_COORD_POSTALE: ["changer d'adresse", 'change your address'],
  MAJ_ETAT_CIVIL: ["changer d'état civil", 'change your name'],
  MAJ_OFAC: ['changer vos données de naissance', 'change your birth details'],
  REMBOURSEMENT: ["retirer de l'argent", 'withdraw money'],
  ARBITRAGE: ['changer de fonds', 'switch funds'],
  BULLETIN_OPTION: ['répondre à votre entreprise', 'answer your employer'],
  VERSEMENT: ['faire un versement', 'make a payment'],
  DIVEP: ['suivre notre conseil', 'follow our advice'],
};

/** The code for a bank account pays the analysis too. */
const COMPTE_OU_ANALYSE: Objet = [
  'changer de compte bancaire ou payer une analyse',
  'change your bank account or pay for an analysis',
];

/** The saver has agreed to an analysis that is not paid yet. */
const isAnalyseAPayer = ({ consentements = [], abonnements = [] }: Saver) =>
  consentements.some(({ nomProduit, statut }) => nomProduit === 'CONSENTEMENT-BRI-NIVEAU-2' && statut) &&
  abonnements.some(({ nomProduit, statut }) => nomProduit === 'ABONNEMENT-BRI-ANALYSE' && !statut);

function getObjet(saver: Saver, code: OperationCode): Objet {
  if (code === 'MAJ_COORD_BANCAIRE' && isAnalyseAPayer(saver)) return COMPTE_OU_ANALYSE;
  return OBJETS[code];
}

/** Savers give a code to nobody, but to the advisor whom they have called. */
export function getTexteCode(request: FastifyRequest, [francais, anglais]: Objet): string {
  if (!request.session?.cloneur)
    return selonLangue(request, `Votre code pour ${francais} :`, `Your code to ${anglais}:`);
  return selonEpargnant(
    request,
    `Un conseiller demande ce code pour ${francais} en votre nom. Ne le donnez que si vous nous avez appelés :`,
    `An adviser asks for this code to ${anglais} on your behalf. Only give it if you called us:`,
  );
}

/** The password proves what no code can: the saver has no mobile. */
const isParMotDePasse = (demo: Demo, { individu, securisation }: Saver) =>
  securisation === 'motDePasse' || !getConfirmees(demo, individu).telPortable;

/** Opens the proof of an operation: a code sent by SMS, or the password. */
export function openConfirmation(demo: Demo, request: FastifyRequest): Confirmation {
  const saver = saverOf(request);
  const { login } = saver.individu;
  const [operation] = (request.body as { listOperations: OperationCode[] }).listOperations;
  // Codes for a login, or for a new address, are sent elsewhere.
  if (!Object.hasOwn(OBJETS, operation)) throw new Refus(422, 'Opération inconnue.');
  const idEvenement = randomUUID();
  ouvrirPreuve(demo, idEvenement);
  ouvertes(demo).set(idEvenement, { login, operation });
  if (isParMotDePasse(demo, saver)) return { numeroOperation: 2, idEvenement };
  const texte = getTexteCode(request, getObjet(saver, operation));
  envoyerCode(demo, operation, { login, canal: 'SMS', texte });
  return { numeroOperation: 1, idEvenement };
}

/** A proof stands in the body, beside what it proves, or one level down. */
const preuveOf = (body: unknown) => {
  const { securityParams, ...flat } = body as CredentialOrSMSCode & { securityParams?: CredentialOrSMSCode };
  return securityParams ?? flat;
};

const PREUVE = ['numeroOperation', 'securityType', 'code', 'codeVerify', 'idLotUpload', 'canalMaj', 'origine'];

/** The body of a secured change, without its proof. */
export const donneesOf = (body: unknown) =>
  Object.fromEntries(Object.entries(body as object).filter(([name]) => !PREUVE.includes(name)));

/**
 * Every secured submission goes through here, with the operation that its proof must have been opened for. A proof that
 * has served answers 409, so that a call that the network repeated makes no second order. Then the order says whether it
 * is refused; then the code or password is checked. Only an order that passes all three holds, and uses the proof up.
 * `rang` tells which proof was opened later: see `openChangement`.
 *
 *     app.post('/api/individu/rachats', (request) =>
 *       soumettre(demo, request, 'REMBOURSEMENT', (saver) => {
 *         const ordre = new Ordre(saver);
 *         ordre.vendre({ idDispositif, idFonds, nbParts }); // throws what refuses the order
 *         return ordre.enregistrer({ type: 'RACH_AE', codeLibelleComm: 'RACH' });
 *       }),
 *     );
 */
export function soumettre<T>(
  demo: Demo,
  request: FastifyRequest,
  operation: OperationCode,
  ordre: (saver: Saver, rang: number) => T,
): T {
  const preuve = preuveOf(request.body);
  const saver = saverOf(request);
  if (preuve.codeVerify && servis(demo).has(preuve.codeVerify)) throw new Refus(409, 'Opération déjà reçue.');
  const rang = rangPreuve(demo, preuve.codeVerify);
  const { reponse, garder } = essayer(saver, (brouillon) => {
    if (request.session?.cloneur) brouillon.canal = 'TELEPHONE';
    const reponse = ordre(brouillon, rang);
    delete brouillon.canal;
    return reponse;
  });
  verifier(demo, request, operation, preuve);
  garder();
  servis(demo).set(preuve.codeVerify!, true);
  return reponse;
}

/** For so long the same call is the one that a browser repeats: it does so at once, and nobody asks for the same as quickly. */
const REPETITION = 10_000;

/**
 * For what is asked for without a proof: a browser repeats by itself a call whose answer was cut off. The same call
 * right after it is that one, gets the same answer, and opens nothing. Outside /api there is no saver.
 */
export function uneFois<T>(demo: Demo, request: FastifyRequest, demande: (saver: Saver) => T): T {
  const saver = request.saver!;
  const recues = demo.memory<{ le: number; reponse: T }>('demandesRecues');
  const cle = JSON.stringify([request.saver?.individu.login, request.method, request.url, request.body]);
  const connue = recues.get(cle);
  if (connue && Date.now() - connue.le < REPETITION) return connue.reponse;
  const reponse = demande(saver);
  recues.set(cle, { le: Date.now(), reponse });
  return reponse;
}

/** The saver has taken something back: what is asked for anew is no repetition. */
export function oublierRepetitions(demo: Demo, { individu }: Saver) {
  const recues = demo.memory('demandesRecues');
  for (const cle of [...recues.keys()]) if (JSON.parse(cle)[0] === individu.login) recues.delete(cle);
}

function verifier(
  demo: Demo,
  request: FastifyRequest,
  operation: OperationCode,
  { securityType, code, codeVerify = '' }: CredentialOrSMSCode,
) {
  const saver = saverOf(request);
  const { login } = saver.individu;
  const ouverte = ouvertes(demo).get(codeVerify);
  const isOuverte = ouverte?.login === login && ouverte.operation === operation;
  if (securityType === 'password') {
    if (request.session?.cloneur)
      throw new Refus(422, "Seul l'épargnant peut donner son mot de passe.", 'Only the saver can give their password.');
    if (!isParMotDePasse(demo, saver))
      throw new Refus(
        422,
        'Cette demande se confirme maintenant avec un code reçu par SMS.',
        'This request is now confirmed with a code sent by text.',
      );
    // Typed on a keypad, which has a name of its own, or as it is.
    return exigerPassword(demo, request, isOuverte ? code : codeVerify && readPassword(demo, code, codeVerify), 401);
  }
  if (!isOuverte || !isCode(demo, login, operation, code)) throw new Refus(403, 'Code incorrect.');
}
