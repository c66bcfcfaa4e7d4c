import type { FastifyInstance, FastifyRequest } from 'fastify';
import type { Versement } from '../../src/app/core/versement/versement.service.ts';
import type { VersementPer } from '../../src/app/core/versement/per.service.ts';
import type { Demo } from '../demo.ts';
import { annuler, avancer, essayer, operationOf } from '../ordres.ts';
import { getAccesEmbarque, getFormulaire, type PaiementCarte } from '../passerelle.ts';
import { Refus, trouve } from '../refus.ts';
import type { Saver } from '../savers/saver.ts';
import { soumettre } from '../securisation.ts';
import { saverOf } from '../session.ts';
import { conclurePer, type Contrat, fraisPer, initier, verserPer } from '../versements-per.ts';
import { fraisOf, verser } from '../versements.ts';

const RETOUR = {
  paye: '/versement/versement-synthese?status=success',
  autre: '/versement/mode-reglement?status=canceled',
};

/** Payments into savings plans and retirement contracts, once or regularly, and the card that pays them. */
export function versementsRoutes(app: FastifyInstance, demo: Demo) {
  const VERSEMENTS = '/api/individu/versements';
  const changer = (login: string, changement: (brouillon: Saver) => void) =>
    essayer(trouve(demo.savers.get(login), 'Personne inconnue'), changement).garder();

  app.post<{ Body: Versement }>(`${VERSEMENTS}/versementVolontaireExceptionnel/simulationTarification`, (request) => ({
    fraisDtoListe: fraisOf(saverOf(request), request.body.instructions),
  }));
  app.post<{ Body: Versement }>(`${VERSEMENTS}/versementVolontaireExceptionnel`, (request) =>
    soumettre(demo, request, (saver) => verser(saver, request.body, false)),
  );
  app.post<{ Body: Versement }>(`${VERSEMENTS}/versementVolontaireProgramme`, (request) =>
    soumettre(demo, request, (saver) => verser(saver, request.body, true)),
  );

  app.get(`${VERSEMENTS}/versementsVolontairesProgrammes`, (request) => ({
    vvpOperation: saverOf(request).versementsProgrammes ?? [],
  }));
  app.delete<{ Params: { id: string } }>(`${VERSEMENTS}/deleteVVP/:id`, (request) => {
    const saver = saverOf(request);
    const programme = trouve(
      saver.versementsProgrammes?.find(({ idOperation }) => idOperation === request.params.id),
      'Versement inconnu',
    );
    saver.versementsProgrammes = saver.versementsProgrammes?.filter((autre) => autre !== programme);
    return {};
  });

  // By card: the bank tells the back end, whatever the browser says when it comes back.

  type ParId = FastifyRequest<{ Params: { id: string } }>;
  const paiementOf = (request: ParId): PaiementCarte => {
    const saver = saverOf(request);
    const { idOpeInd, montantBrut = 0, statut } = operationOf(saver, request.params.id);
    if (statut !== 'FIN_SAISIE') throw new Refus(409, 'Ce versement n’attend plus de paiement');
    const conclure = (estPaye: boolean) =>
      changer(saver.individu.login, (brouillon) => {
        const operation = operationOf(brouillon, idOpeInd);
        if (operation.statut !== 'FIN_SAISIE') return;
        if (estPaye) avancer(brouillon, operation, 'VALIDE');
        else annuler(brouillon, operation);
      });
    const isFerme = () => operationOf(demo.savers.get(saver.individu.login)!, idOpeInd).statut !== 'FIN_SAISIE';
    return { montant: montantBrut, retour: RETOUR, conclure, isFerme };
  };
  app.get('/api/paybox/payment/call/:id/:langue', (request: ParId, reply) =>
    reply.type('text/html').send(getFormulaire(demo, request, paiementOf(request))),
  );
  app.get('/api/cb/:id', (request: ParId, reply) =>
    reply.type('text/html').send(getFormulaire(demo, request, paiementOf(request))),
  );
  app.get('/api/tessaro/payment/call/:id/:langue', (request: ParId) =>
    getAccesEmbarque(demo, request, paiementOf(request)),
  );

  // Retirement contracts

  const CONTRAT = '/api/individu/per/versement/:contrat/:affilie';
  interface ParContrat {
    Params: Contrat;
  }

  app.get<ParContrat & { Querystring: { deductible?: string } }>(`${CONTRAT}/initVersement`, (request) =>
    initier(saverOf(request), request.params, request.query.deductible),
  );
  app.get<{ Querystring: { montantBrut?: string } }>(`${CONTRAT}/frais`, ({ query }) =>
    fraisPer(Number(query.montantBrut ?? 0)),
  );
  app.post<ParContrat & { Querystring: { deductible?: string; dateSignature?: string }; Body: VersementPer }>(
    CONTRAT,
    (request) => soumettre(demo, request, (saver) => verserPer(saver, request.params, request.body, request.query)),
  );
  const operationPerOf = ({ operationsPer }: Saver, reference: string) =>
    trouve(
      operationsPer?.find(({ versement }) => versement?.referenceOperation === reference),
      'Opération inconnue',
    );
  app.post<{ Params: { reference: string }; Body: { data: string }[] }>(
    '/api/individu/per/:contrat/:affilie/uploadRib/:reference',
    (request) => {
      operationPerOf(saverOf(request), request.params.reference);
      if (!request.body.length || request.body.some(({ data }) => !data.startsWith('data:'))) {
        throw new Refus(422, 'Aucun document');
      }
      return {};
    },
  );
  app.get('/api/payboxPel/payment/call/:id/:langue', (request: ParId, reply) => {
    const saver = saverOf(request);
    const { id } = request.params;
    const { montantVersementBrut = 0 } = operationPerOf(saver, id).versement ?? {};
    const conclure = (estPaye: boolean) =>
      changer(saver.individu.login, (brouillon) => conclurePer(brouillon, operationPerOf(brouillon, id), estPaye));
    const formulaire = getFormulaire(demo, request, { montant: montantVersementBrut, retour: RETOUR, conclure });
    return reply.type('text/html').send(formulaire);
  });
}
