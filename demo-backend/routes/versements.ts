import type { FastifyInstance, FastifyRequest } from 'fastify';
import type { Versement } from '../../src/app/core/versement/versement.service.ts';
import type { DemandeVersementPer } from '../../src/app/core/versement/per.service.ts';
import { soumettre } from '../acces/securisation.ts';
import { fraisPer } from '../argent/frais.ts';
import type { Demo } from '../commun/demo.ts';
import { Refus, trouve } from '../commun/refus.ts';
import { type Saver, saverOf } from '../commun/saver.ts';
import { raconter } from '../courrier/journal.ts';
import { partir } from '../ordres/jours-ordre.ts';
import { annuler, essayer, operationOf } from '../ordres/ordres.ts';
import { conclurePer, type Contrat, initier, verifierRib, verserPer } from '../ordres/versements-per.ts';
import { fraisOf, verser } from '../ordres/versements.ts';
import { exigerOuvert } from '../reglages/employeurs.ts';
import { getAccesEmbarque, getFormulaire, type PaiementCarte } from '../site/passerelle.ts';

const RETOUR = {
  paye: '/versement/versement-synthese?status=success',
  refuse: '/versement/mode-reglement?status=refused',
  autre: '/versement/mode-reglement?status=canceled',
};

/** Payments into savings plans and retirement contracts, once or regularly, and the card that pays them. */
export function versementsCalls(app: FastifyInstance, demo: Demo) {
  const VERSEMENTS = '/api/individu/versements';
  const changer = (login: string, changement: (brouillon: Saver) => void) =>
    essayer(trouve(demo.savers.get(login), 'Personne inconnue'), changement).garder();

  app.post<{ Body: Versement }>(`${VERSEMENTS}/versementVolontaireExceptionnel/simulationTarification`, (request) => ({
    fraisDtoListe: fraisOf(saverOf(request), request.body.instructions),
  }));
  app.post<{ Body: Versement }>(`${VERSEMENTS}/versementVolontaireExceptionnel`, (request) =>
    soumettre(demo, request, 'VERSEMENT', (saver) => {
      exigerOuvert(saver, request.body.idEnt, ({ flagVVEInternet }) => flagVVEInternet === 'Y');
      return verser(saver, request.body, false);
    }),
  );
  app.post<{ Body: Versement }>(`${VERSEMENTS}/versementVolontaireProgramme`, (request) =>
    soumettre(demo, request, 'VERSEMENT', (saver) => {
      exigerOuvert(saver, request.body.idEnt, ({ flagVVPInternet }) => flagVVPInternet === 'Y');
      return verser(saver, request.body, true);
    }),
  );

  app.get(`${VERSEMENTS}/versementsVolontairesProgrammes`, (request) => ({
    vvpOperation: (saverOf(request).versementsProgrammes ?? []).map(({ premier: _premier, ...programme }) => programme),
  }));
  app.delete<{ Params: { id: string } }>(`${VERSEMENTS}/deleteVVP/:id`, (request) => {
    const saver = saverOf(request);
    const programme = trouve(
      saver.versementsProgrammes?.find(({ idOperation }) => idOperation === request.params.id),
      'Versement inconnu',
    );
    saver.versementsProgrammes = saver.versementsProgrammes?.filter((autre) => autre !== programme);
    raconter(saver, 'EVT-IND-VVP-ARRET', programme.montantNet);
    return {};
  });

  // By card: the bank tells the back end, whatever the browser says when it comes back.

  type ParId = FastifyRequest<{ Params: { id: string } }>;
  /** Once it is paid or cancelled no card is debited any more, whichever page of the bank is still open. */
  function attendre(
    request: ParId,
    lire: (saver: Saver) => { montant?: number; statut?: string },
    conclure: (saver: Saver, estPaye: boolean) => void,
  ): PaiementCarte {
    const { login } = saverOf(request).individu;
    const getActuel = () => lire(demo.savers.get(login)!);
    const isFerme = () => getActuel().statut !== 'FIN_SAISIE';
    if (isFerme())
      throw new Refus(
        409,
        "Ce versement n'attend plus de paiement.",
        'This payment is no longer waiting for your card.',
      );
    return {
      montant: getActuel().montant ?? 0,
      retour: RETOUR,
      isFerme,
      conclure: (estPaye) => changer(login, (brouillon) => conclure(brouillon, estPaye)),
    };
  }
  const paiementOf = (request: ParId) => {
    const { id } = request.params;
    return attendre(
      request,
      (saver) => {
        const { montantBrut: montant, statut } = operationOf(saver, id);
        return { montant, statut };
      },
      (saver, estPaye) => (estPaye ? partir(saver, operationOf(saver, id)) : annuler(saver, operationOf(saver, id))),
    );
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
  app.post<
    ParContrat & {
      Querystring: { deductible?: string; dateSignature?: string; statutRib?: string };
      Body: DemandeVersementPer;
    }
  >(CONTRAT, (request) =>
    soumettre(demo, request, 'VERSEMENT', (saver) => {
      verifierRib(request.body, request.query);
      return verserPer(saver, request.params, request.body, request.query);
    }),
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
        throw new Refus(422, 'Aucun document.');
      }
      return {};
    },
  );
  app.get('/api/payboxPel/payment/call/:id/:langue', (request: ParId, reply) => {
    const { id } = request.params;
    const paiement = attendre(
      request,
      (saver) => {
        const { montantVersementBrut: montant, codeStatutDemande: statut } = operationPerOf(saver, id).versement ?? {};
        return { montant, statut };
      },
      (saver, estPaye) => conclurePer(saver, operationPerOf(saver, id), estPaye),
    );
    return reply.type('text/html').send(getFormulaire(demo, request, paiement));
  });
}
