/*
 * Handles money taken out once. For savings plans, the page reads the positions and payment
 * options, simulates, then submits; simulation and submission both go through racheter, so the
 * figures shown come from the same calculation. For a retirement contract nothing is paid out
 * here: after its checks, the route opens a request through openDemande. Checks come before the
 * step that changes the saver.
 */
import type { FastifyInstance } from 'fastify';
import type { AdressePostale } from '../../src/app/core/individu/individu.model.ts';
import type {
  DemandeRachat,
  DemandeRachatContrat,
  OptionsPaiement,
  SimulationRachat,
} from '../../src/app/core/rachat/rachat.model.ts';
import { soumettre, uneFois } from '../acces/securisation.ts';
import { somme } from '../argent/portefeuille.ts';
import type { Demo } from '../commun/demo.ts';
import { jour, minuit } from '../commun/jours.ts';
import { Refus } from '../commun/refus.ts';
import { saverOf } from '../commun/saver.ts';
import { openDemande, papiersOf, refuserSiRente } from '../courrier/demandes.ts';
import { contratOuvert, essayer } from '../ordres/ordres.ts';
import { casOf, isParCheque, isPayeur, positionsOf, racheter, refuserOpposition } from '../ordres/rachats.ts';
import { exigerOuvert } from '../reglages/employeurs.ts';
import { DEBLOCAGES, DEBLOCAGES_CONTRAT } from '../reglages/referentiel.ts';

interface QueryCas {
  idSousMotif?: string;
  dateMotif?: string;
  idEnt?: string;
}

/** Money that is taken out once: from savings plans, or by a request from a retirement contract. */
export function rachatsCalls(app: FastifyInstance, demo: Demo) {
  app.get('/api/individu/rachats/positions/DISPO', (request) => positionsOf(saverOf(request), {}));
  // Without a reason the query falls back to '-', so casOf receives text either way. The employer
  // is added after casOf's result and therefore wins over any idEnt in it.
  app.get<{ Querystring: QueryCas }>('/api/individu/rachats/positions/TOTAL', (request) => {
    const { idSousMotif = '-', idEnt } = request.query;
    return positionsOf(saverOf(request), { ...casOf({ ...request.query, idSousMotif }), idEnt });
  });
  app.get('/api/individu/rachats/dettes', (request) => ({ dette: saverOf(request).dettes ?? [] }));
  // The answer is an empty object when the reason allows the simplified certificate, and JSON null
  // when it does not or is unknown. The null is sent as text with its type, so that the body
  // really contains it.
  app.get<{ Querystring: QueryCas }>('/api/individu/rachats/attestationSimplifiee', ({ query }, reply) =>
    DEBLOCAGES.some(
      ({ idSousMotif, attestationSimplifiee }) => idSousMotif === query.idSousMotif && attestationSimplifiee,
    )
      ? {}
      : reply.type('application/json').send('null'),
  );
  app.get<{ Params: { idEnt: string } }>(
    '/api/individu/optionsPaiement/:idEnt',
    (request): OptionsPaiement & { adressePrincipal?: AdressePostale } => ({
      entreprisePayeuse: isPayeur(request.params.idEnt),
      cheque: isParCheque(request.params.idEnt),
      adressePrincipal: saverOf(request).individu.adressePrincipaleDto,
    }),
  );

  app.post<{ Body: DemandeRachat }>('/api/individu/rachats/simule', (request): SimulationRachat => {
    // Runs the withdrawal inside essayer and uses just its answer. Unlike the cancelling of an
    // operation, garder is not called.
    const { reponse: operations } = essayer(saverOf(request), (saver) => racheter(saver, request.body, 'simulation'));
    // The latest date is the one that counts for the whole withdrawal. Missing dates become empty
    // text and sort first, so at(-1) finds a real date if there is one; if none exists, the empty
    // text turns into undefined.
    const jours = operations.map(({ datePrevReglementFCP }) => datePrevReglementFCP ?? '').sort();
    return {
      montantNet: somme(operations.map(({ montantNet = 0 }) => montantNet)),
      datePrevReglementFCP: jours.at(-1) || undefined,
      operationsIndividuellesDto: operations,
    };
  });

  app.post<{ Body: DemandeRachat }>('/api/individu/rachats', (request) =>
    soumettre(demo, request, 'REMBOURSEMENT', (saver) => {
      const { idEntreprise } = saver.individu;
      // Tests the employer on the saver's own record, not one named in the request, and does so
      // before racheter runs.
      exigerOuvert(saver, idEntreprise, ({ habilitationEntreprise }) => habilitationEntreprise.flagInternetRachat);
      if (request.body.idLotUpload) papiersOf(saver, request.body.idLotUpload);
      // racheter returns full operations; the reply keeps four fields of each.
      return {
        operationsIndividuelles: racheter(saver, request.body).map(({ idOpeInd, statut, referenceDS, idEnt }) => ({
          idOpeInd,
          statut,
          referenceDS,
          idEnt,
        })),
      };
    }),
  );

  // Works under uneFois, where the savings plan route uses soumettre.
  app.post<{ Params: { contrat: string; affilie: string }; Body: DemandeRachatContrat }>(
    '/api/individu/per/:contrat/:affilie/rachat',
    (request) =>
      uneFois(demo, request, (saver) => {
        refuserOpposition(saver);
        const { contrat, affilie } = request.params;
        const { idCasDeblocage, dateMotif, idLotUpload } = request.body;
        contratOuvert(saver, contrat, affilie);
        const cas = DEBLOCAGES_CONTRAT.find(({ idSousMotif }) => idSousMotif === idCasDeblocage);
        // An unknown reason and a date not written as dd/MM/yyyy get the same refusal.
        if (!cas || !/^\d{2}\/\d{2}\/\d{4}$/.test(dateMotif)) throw new Refus(422, 'Choisissez un motif et sa date.');
        refuserSiRente(saver, contrat);
        // One code fills two fields of the request, under two names: codeSsMotif inside rachat and
        // codeSousMotif beside it.
        const { codeSousMotif: codeSsMotif } = cas;
        openDemande(
          saver,
          {
            rachat: { idOi: '', idSsMotif: idCasDeblocage, codeSsMotif, dateDemande: minuit(jour()) },
            codeSousMotif: codeSsMotif,
          },
          { idLotUpload, idContrat: contrat },
        );
        return {};
      }),
  );
}
