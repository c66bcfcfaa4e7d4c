import type { FastifyInstance } from 'fastify';
import type { DemandeRente, CriteresRente } from '../../src/app/demandes/rente/rente.service.ts';
import type { TransfertEntrant } from '../../src/app/demandes/transfert-entrant/transfert-entrant.service.ts';
import { uneFois } from '../acces/securisation.ts';
import type { Demo } from '../commun/demo.ts';
import { jour, minuit } from '../commun/jours.ts';
import { Refus, trouve } from '../commun/refus.ts';
import { type Saver, saverOf } from '../commun/saver.ts';
import { demandesOf, openDemande, refuserSiRente, TRANSFERT } from '../courrier/demandes.ts';
import { contratOuvert } from '../ordres/ordres.ts';
import { ICI } from '../ordres/transferts.ts';
import { REFERENTIELS } from '../reglages/referentiel.ts';

interface Contrat {
  id: string;
  affilie: string;
}

const getSousType = ({ flagReversion, flagResFisc, flagAdherentCfe }: CriteresRente) =>
  `RENT_${flagReversion ? 'REV' : 'NOREV'}_NOIMP_${flagResFisc ? 'ETR' : 'NOETR'}_${flagAdherentCfe ? 'CFE' : 'NOCFE'}`;

/** Requests with documents and without a proof: an annuity, savings brought from elsewhere. */
export function rentesTransfertsCalls(app: FastifyInstance, demo: Demo) {
  app.get<{ Params: Contrat; Querystring: Record<keyof CriteresRente, string> }>(
    '/api/individu/per/:id/:affilie/soustyperente',
    (request) => {
      contratOuvert(saverOf(request), request.params.id, request.params.affilie);
      const { flagAdherentCfe, flagResFisc, flagReversion } = request.query;
      if (![flagAdherentCfe, flagResFisc, flagReversion].every((flag) => /^(true|false)$/.test(flag)))
        throw new Refus(400, 'Réponses manquantes.');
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
      contratOuvert(saver, request.params.id, request.params.affilie);
      if (body.canal !== 'INTERNET' || (body.flagAdherentCfe && !body.flagResFisc))
        throw new Refus(412, 'Réponses contradictoires.');
      const ouverte = demandesOf(saver).find(({ idContrat }) => idContrat === request.params.id);
      if (ouverte) {
        const [francais, anglais] = ouverte.rente
          ? ['une rente', 'an annuity']
          : ['un retrait anticipé', 'an early withdrawal'];
        throw new Refus(
          412,
          `Vous avez déjà demandé ${francais} pour ce contrat.`,
          `You have already asked for ${anglais} from this contract.`,
        );
      }
      openDemande(
        saver,
        { codeSousMotif: getSousType(body) },
        {
          type: 'GED_PER_RENTE',
          affichageBordereau: false,
          idContrat: request.params.id,
          rente: { periodicite: body.periodicite, isReversible: body.flagReversion },
          idLotUpload: body.idLotUpload,
        },
      );
      return {};
    }),
  );

  /** A request like any other, whose type says why. */
  const openTransfert = (saver: Saver, type: string, idLotUpload?: string | null, versContrat?: string) => {
    openDemande(
      saver,
      { codeSousMotif: type },
      { type, affichageBordereau: false, dateCreation: minuit(jour()), idLotUpload, versContrat },
    );
    return {};
  };
  app.get('/api/individu/transfert/demandes', (request) => {
    const saver = saverOf(request);
    const demandesServices = demandesOf(saver).flatMap(({ id, type = '', statut, dateCreation = '' }) =>
      TRANSFERT.test(type)
        ? [{ idDs: id, idIndividu: saver.individu.id, nature: type, statut, dateCreation } satisfies TransfertEntrant]
        : [],
    );
    return { demandesServices };
  });
  app.post<{ Params: { id: string }; Querystring: { idLotUpload?: string } }>(
    '/api/individu/transfert/:id',
    (request) =>
      uneFois(demo, request, (saver) => {
        const base = trouve(
          REFERENTIELS.find(({ idSousMotif }) => idSousMotif === request.params.id),
          'Motif inconnu',
        );
        if (base.codeSousMotif === ICI && demandesOf(saver).some(({ type }) => type === ICI))
          throw new Refus(412, 'Vous avez déjà demandé ce transfert.', 'You have already asked for this transfer.');
        return openTransfert(saver, base.codeSousMotif, request.query.idLotUpload);
      }),
  );
  app.post<{ Params: Contrat; Body: { canal: string; idLotUpload?: string | null } }>(
    '/api/individu/per/:id/:affilie/transfert',
    (request) =>
      uneFois(demo, request, (saver) => {
        contratOuvert(saver, request.params.id, request.params.affilie);
        refuserSiRente(saver, request.params.id);
        return openTransfert(saver, 'GED_TRANSFERT_ART83', request.body.idLotUpload, request.params.id);
      }),
  );
}
