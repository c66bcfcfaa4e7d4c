import type { FastifyInstance } from 'fastify';
import type {
  Compartiment,
  GestionFinanciere,
  GrilleCompartiment,
  OrdreArbitragePer,
} from '../../src/app/core/arbitrage-per/arbitrage-per.model.ts';
import type { ContratPer } from '../../src/app/core/individu/individu.model.ts';
import { soumettre } from '../acces/securisation.ts';
import { gestionOf, PROFILS } from '../argent/portefeuille.ts';
import type { Demo } from '../commun/demo.ts';
import { minuit } from '../commun/jours.ts';
import { saverOf } from '../commun/saver.ts';
import {
  ARBITRAGES,
  arbitrerPer,
  compartimentOf,
  compartimentsOf,
  GESTIONS,
  getArbitrageEnCours,
  getGrille,
  getStocks,
  getSupportsEligibles,
} from '../ordres/arbitrages-per.ts';

interface Contrat {
  id: string;
  affilie: string;
}

type Cle = Contrat & { compartiment: string; investissement: string; profil: string };

const codes = <T extends object>(labels: T) => Object.entries(labels) as [keyof T & string, string][];

const libelles = (investissement: string, profil: string): Omit<GrilleCompartiment, 'libelleCompartiment'> => ({
  libelleInvestisssement: GESTIONS[investissement as keyof typeof GESTIONS],
  libelleProfilInvestissement: PROFILS[profil],
  arbitrageHorizon: getGrille(investissement, profil),
});

/** The saver's retirement contracts: their compartments, how each is managed, and switches inside them. */
export function contratsCalls(app: FastifyInstance, demo: Demo) {
  app.get('/api/individu/per/contrats', (request) => {
    const plans = saverOf(request).plans.filter(({ idContratPER }) => idContratPER);
    const contrats = [...new Map(plans.map((plan) => [plan.idContratPER, plan])).values()];
    return {
      contrats: contrats.map((plan): ContratPer => ({
        idContrat: plan.idContratPER!,
        numeroContrat: plan.numeroContratPER!,
        numeroAffilieRetraite: plan.numeroAffilieRetraite!,
        libelleContrat: plan.libelleDispositifMetier ?? plan.libelleDispositif,
        idEntreprise: plan.idEntreprise,
        nomEntreprise: plan.nomEntreprise,
        art82: plan.typeDispositif === 'ART 82',
        enRente: !!plan.dateRente,
        dateRente: plan.dateRente && minuit(plan.dateRente),
        flagDeployePacte: !!plan.flagDeployePacte,
      })),
    };
  });

  app.get<{ Params: Contrat }>('/api/individu/per/:id/:affilie/compartiments', (request) => {
    const { id, affilie } = request.params;
    const saver = saverOf(request);
    return {
      compartiments: compartimentsOf(saver, id, affilie).flatMap((plan): Compartiment[] => {
        const { codeInvestissement, codeProfilInvestissement } = gestionOf(plan);
        const { codePocheEpargneRetraite: codeCompartiment, libelleDispositif: libelleCompartiment } = plan;
        if (!codeCompartiment) return [];
        return [
          {
            codeCompartiment,
            libelleCompartiment,
            codeInvestissement,
            codeProfilInvestissement,
            ...libelles(codeInvestissement, codeProfilInvestissement),
            arbitrageEnCours: getArbitrageEnCours(saver, plan) ?? '',
            flagChgModeGestion: 'O',
          },
        ];
      }),
    };
  });

  const K = '/compartiment/:compartiment/:investissement/:profil';

  app.get<{ Params: Cle }>(`/api/individu/per/:id/:affilie${K}/gestionsFinancieres`, (request) => {
    compartimentOf(saverOf(request), request.params, request.params.compartiment);
    return codes(GESTIONS).map(([codeInvestissement, libelleInvestissement]): GestionFinanciere => ({
      codeInvestissement,
      libelleInvestissement,
      ...(codeInvestissement === 'LS' && {
        listeTypeArbitragePossible: {
          typeArbitragePossibles: codes(ARBITRAGES).map(([codeTypeArbitrage, libelleTypeArbitrage]) => ({
            codeTypeArbitrage,
            libelleTypeArbitrage,
          })),
        },
      }),
      ...(codeInvestissement === 'DR' && {
        listeProfilInvestissement: {
          profilInvestissements: codes(PROFILS).map(([codeProfilInvestissement, libelleProfilInvestissement]) => ({
            codeProfilInvestissement,
            libelleProfilInvestissement,
          })),
        },
      }),
      ...(codeInvestissement === 'GE' && { codeProfilInvestissement: 'E' }),
    }));
  });

  app.get<{ Params: Cle }>(`/api/individu/per/:id/:affilie${K}/grillePilotee`, (request): GrilleCompartiment => {
    const { compartiment, investissement, profil } = request.params;
    const { libelleDispositif } = compartimentOf(saverOf(request), request.params, compartiment);
    return { libelleCompartiment: libelleDispositif, ...libelles(investissement, profil) };
  });

  const ARBITRAGE = '/api/individu/per/arbitrage/:id/:affilie';

  app.get<{ Params: Cle }>(`${ARBITRAGE}${K}/stocks`, (request) => ({
    arbitrageLibre: {
      supports: getStocks(compartimentOf(saverOf(request), request.params, request.params.compartiment)),
    },
  }));

  app.post<{ Params: Cle; Body: { supports: { codeIsin: string; checked: boolean }[] } }>(
    `${ARBITRAGE}${K}/supportsEligibles`,
    (request) => {
      const plan = compartimentOf(saverOf(request), request.params, request.params.compartiment);
      const sources = request.body.supports.filter(({ checked }) => checked).map(({ codeIsin }) => codeIsin);
      return { libelleCompartiment: plan.libelleDispositif, supports: getSupportsEligibles(plan, sources) };
    },
  );

  app.post<{ Params: Contrat; Body: OrdreArbitragePer }>(ARBITRAGE, (request) =>
    soumettre(demo, request, 'ARBITRAGE', (saver) => arbitrerPer(saver, request.params, request.body)),
  );
}
