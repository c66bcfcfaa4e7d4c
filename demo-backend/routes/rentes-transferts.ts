import { randomUUID } from 'node:crypto';
import type { FastifyInstance } from 'fastify';
import type { DemandeRente, ReponsesRente } from '../../src/app/demandes/rente/rente.service.ts';
import { openDemande } from '../demandes.ts';
import type { Demo } from '../demo.ts';
import { jour, minuit } from '../jours.ts';
import { REFERENTIELS } from '../referentiel.ts';
import { Refus, trouve } from '../refus.ts';
import type { Saver } from '../savers/saver.ts';
import { uneFois } from '../securisation.ts';
import { saverOf } from '../session.ts';

interface Contrat {
  id: string;
  affilie: string;
}

const getSousType = ({ flagReversion, flagResFisc, flagAdherentCfe }: ReponsesRente) =>
  `RENT_${flagReversion ? 'REV' : 'NOREV'}_NOIMP_${flagResFisc ? 'ETR' : 'NOETR'}_${flagAdherentCfe ? 'CFE' : 'NOCFE'}`;

/** What savers ask for with papers and without a proof: an annuity, savings brought from elsewhere. */
export function rentesTransfertsRoutes(app: FastifyInstance, demo: Demo) {
  const checkContrat = ({ plans }: Saver, { id, affilie }: Contrat) =>
    trouve(
      plans.find((plan) => plan.idContratPER === id && plan.numeroAffilieRetraite === affilie),
      'Contrat inconnu',
    );
  const checkLot = (idLotUpload?: string | null) => {
    if (idLotUpload && !demo.memory<unknown[]>('lots').get(idLotUpload)?.length) throw new Refus(412, 'Lot vide');
  };

  app.get<{ Params: Contrat; Querystring: Record<keyof ReponsesRente, string> }>(
    '/api/individu/per/:id/:affilie/soustyperente',
    (request) => {
      checkContrat(saverOf(request), request.params);
      const { flagAdherentCfe, flagResFisc, flagReversion } = request.query;
      if (![flagAdherentCfe, flagResFisc, flagReversion].every((flag) => /^(true|false)$/.test(flag)))
        throw new Refus(400, 'Réponses manquantes');
      const est = (flag: string) => flag === 'true';
      return {
        sousType: getSousType({
          flagAdherentCfe: est(flagAdherentCfe),
          flagResFisc: est(flagResFisc),
          flagReversion: est(flagReversion),
        }),
      };
    },
  );

  app.post<{ Params: Contrat; Body: DemandeRente }>('/api/individu/per/:id/:affilie/rente', (request) =>
    uneFois(demo, request, (saver) => {
      const { body } = request;
      checkContrat(saver, request.params);
      checkLot(body.idLotUpload);
      if (body.canal !== 'INTERNET' || (body.flagAdherentCfe && !body.flagResFisc))
        throw new Refus(412, 'Réponses contradictoires');
      openDemande(
        saver,
        { codeSousMotif: getSousType(body) },
        { type: 'GED_PER_RENTE', affichageBordereau: false, idLotUpload: body.idLotUpload },
      );
      return {};
    }),
  );

  const openTransfert = (saver: Saver, nature: string, idLotUpload?: string | null) => {
    checkLot(idLotUpload);
    (saver.transferts ??= []).push({
      idDs: randomUUID(),
      idIndividu: saver.individu.id,
      nature,
      statut: idLotUpload ? 'A_TRAITER' : 'INIT',
      dateCreation: minuit(jour()),
    });
    return {};
  };
  app.get('/api/individu/transfert/demandes', (request) => ({ demandesServices: saverOf(request).transferts ?? [] }));
  app.post<{ Params: { id: string }; Querystring: { idLotUpload?: string } }>(
    '/api/individu/transfert/:id',
    (request) =>
      uneFois(demo, request, (saver) => {
        const base = trouve(
          REFERENTIELS.find(({ idSousMotif }) => idSousMotif === request.params.id),
          'Motif inconnu',
        );
        return openTransfert(saver, base.codeSousMotif, request.query.idLotUpload);
      }),
  );
  app.post<{ Params: Contrat; Body: { canal: string; idLotUpload?: string | null } }>(
    '/api/individu/per/:id/:affilie/transfert',
    (request) =>
      uneFois(demo, request, (saver) => {
        checkContrat(saver, request.params);
        return openTransfert(saver, 'GED_TRANSFERT_ART83', request.body.idLotUpload);
      }),
  );
}
