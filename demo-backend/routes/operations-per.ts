/*
 * Serves the operations of a saver's retirement contracts. The list and the list of type codes
 * both go through toResume, which flattens a payment or a switch into one common shape. The detail
 * and the cheque slip instead find one stored operation by contract, affiliation and reference
 * together. Reading leaves the saver as it is, except for the cheque slip, which adds a document
 * to it.
 */
import type { FastifyInstance } from 'fastify';
import type { OperationPer, OperationPerResume } from '../../src/app/core/operation/operation.model.ts';
import { somme } from '../argent/portefeuille.ts';
import { minuit } from '../commun/jours.ts';
import { bilingue } from '../commun/langue.ts';
import { Refus, trouve } from '../commun/refus.ts';
import { type OperationContrat, type Saver, saverOf } from '../commun/saver.ts';

interface Contrat {
  id: string;
  affilie: string;
  reference: string;
}

/**
 * The payment's reference wins; the switch's is used when there is none. The result is undefined
 * when the operation has neither.
 */
const referenceOf = ({ versement, arbitrage }: OperationPer) =>
  versement?.referenceOperation ?? arbitrage?.referenceOperation;

/** What a switch sells, in euros. */
const getVendu = (arbitrage: OperationPer['arbitrage']) =>
  somme((arbitrage?.listeSupportDesinvestissement?.supports ?? []).map(({ montantSupport = 0 }) => montantSupport)) ||
  undefined;

/**
 * A payment takes precedence over a switch for each value both can supply. A switch has no gross
 * amount, so getVendu adds up what it sells, and a total of 0 becomes undefined rather than a zero
 * amount.
 */
function toResume({ idContrat, numAffilie, versement, arbitrage, demandeLe }: OperationContrat): OperationPerResume {
  const { referenceOperation = '', typeReferenceOperation, codeStatutDemande = '' } = versement ?? arbitrage ?? {};
  // A cheque payment has detail code ALL until its status is CPTA; from then on it gets LPE like
  // the rest.
  const isCheque = versement?.codeModePaiement === 'CHQ' && codeStatutDemande !== 'CPTA';
  return {
    idContrat,
    numAffilie,
    referenceOperation,
    typeReferenceOperation,
    dateOperation: demandeLe
      ? minuit(demandeLe)
      : (versement?.dateDemandeVersement ?? arbitrage?.dateTraitementArbitrage ?? ''),
    codeRegroupementOperation: versement?.codeTypeVersement ?? arbitrage?.gestionFinanciere?.codeTypeArbitrage ?? '',
    montantOperation: versement?.montantVersementBrut ?? getVendu(arbitrage),
    codeStatutOperation: codeStatutDemande,
    codeDetailOperation: isCheque ? 'ALL' : 'LPE',
  };
}

/** Operations of the saver's retirement contracts. */
export function operationsPerCalls(app: FastifyInstance) {
  // The map makes a new array, so sorting leaves the saver's own list in its order. Newest come
  // first, and an operation without a date, whose text is empty, ends up last.
  const resumes = ({ operationsPer = [] }: Saver) =>
    operationsPer.map(toResume).sort((a, b) => b.dateOperation.localeCompare(a.dateOperation));

  app.get<{ Params: { id: string }; Querystring: { offset?: string; limit?: string; nature?: string } }>(
    '/api/individu/per/:id/operations',
    (request) => {
      const saver = saverOf(request);
      if (request.params.id !== saver.individu.id) throw new Refus(404, 'Personne inconnue.');
      // Query values arrive as text while the defaults are numbers, hence the Number calls below:
      // "10" + 10 would otherwise join into "1010". With offset 10 and limit 10 the reply holds
      // the 11th to the 20th operation.
      const { offset = 0, limit = 10, nature } = request.query;
      // Filtering by type comes before the slice, so offset and limit count matching operations.
      const operations = resumes(saver).filter((resume) => !nature || resume.codeRegroupementOperation === nature);
      return { operations: operations.slice(Number(offset), Number(offset) + Number(limit)) };
    },
  );

  app.get('/api/individu/per/typesOperations', (request) => ({
    codesOperations: [...new Set(resumes(saverOf(request)).map((resume) => resume.codeRegroupementOperation))],
  }));

  const operationOf = ({ operationsPer = [] }: Saver, { id, affilie, reference }: Contrat) =>
    trouve(
      operationsPer.find(
        (operation) =>
          operation.idContrat === id && operation.numAffilie === affilie && referenceOf(operation) === reference,
      ),
      'Opération inconnue',
    );

  // Takes five stored fields off the record and replies with the rest. The underscored names exist
  // just to leave those fields out; the rest is a new object, so the saver's record keeps them.
  app.get<{ Params: Contrat }>('/api/individu/per/:id/:affilie/operations/:reference', (request): OperationPer => {
    const {
      idContrat: _id,
      numAffilie: _affilie,
      idDispositif: _plan,
      demandeLe: _jour,
      prochain: _prochain,
      ...operation
    } = operationOf(saverOf(request), request.params);
    return operation;
  });

  app.get<{ Params: Contrat }>(
    '/api/individu/per/versement/:id/:affilie/telechargementBordereauCheque/:reference',
    (request, reply) => {
      const saver = saverOf(request);
      const document = `CHQ-${referenceOf(operationOf(saver, request.params))}`;
      // The key comes from the reference, so asking again for the same slip replaces its entry
      // instead of adding a second one.
      saver.documents = {
        ...saver.documents,
        [document]: bilingue('Bordereau à joindre à votre chèque', 'Slip to send with your cheque'),
      };
      // Fastify sends a string as it stands, so it is quoted here to make the body valid JSON.
      return reply.type('application/json').send(JSON.stringify(document));
    },
  );
}
