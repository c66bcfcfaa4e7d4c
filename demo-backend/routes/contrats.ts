import type { FastifyInstance } from 'fastify';
import type { ContratPer } from '../../src/app/core/individu/individu.model.ts';
import { grille, toHorizon } from '../pilotage.ts';
import type { Plan } from '../portefeuille.ts';
import { Refus, trouve } from '../refus.ts';
import type { Saver } from '../savers/index.ts';
import { saverOf } from '../session.ts';

interface Compartiment {
  id: string;
  affilie: string;
  compartiment: string;
  investissement: string;
  profil: string;
}

/** How a compartment can be managed: freely, by a horizon, or by a fixed split. */
const GESTIONS: Record<string, string> = { LS: 'Gestion libre', DR: 'Gestion à horizon', GE: 'Gestion équilibrée' };
const PROFILS: Record<string, string> = { P: 'Prudent', E: 'Équilibré', D: 'Dynamique' };
const ARBITRAGES = { ARB: 'Une partie', GES: 'Tout, et mes versements à venir', PAR: 'Mes versements à venir' };

/** The management that a compartment has unless its plan says another. */
const GESTION = { codeInvestissement: 'DR', codeProfilInvestissement: 'E' };

const horizon = () => toHorizon(`01/09/${new Date().getUTCFullYear() + 3}`);

/** A fixed split stays as it is today; free management has no grid. */
function getGrille(investissement: string, profil: string) {
  const found = investissement === 'LS' ? null : grille(PROFILS[profil], horizon());
  if (!found || investissement === 'DR') return found ?? undefined;
  return { ...found, dates: [], series: found.series.map((serie) => ({ ...serie, taux: [serie.taux[0]] })) };
}

const libelles = (investissement: string, profil: string) => ({
  libelleInvestisssement: GESTIONS[investissement],
  libelleProfilInvestissement: PROFILS[profil],
  arbitrageHorizon: getGrille(investissement, profil),
});

export const compartimentsOf = ({ plans }: Saver, id: string, affilie: string): Plan[] => {
  const held = plans.filter((plan) => plan.idContratPER === id && plan.numeroAffilieRetraite === affilie);
  if (!held.length) throw new Refus(404, 'Contrat inconnu');
  return held;
};

/** The saver's retirement contracts, their compartments, and how each is managed. */
export function contratsRoutes(app: FastifyInstance) {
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
        flagDeployePacte: !!plan.flagDeployePacte,
      })),
    };
  });

  app.get<{ Params: Pick<Compartiment, 'id' | 'affilie'> }>(
    '/api/individu/per/:id/:affilie/compartiments',
    (request) => {
      const { id, affilie } = request.params;
      return {
        compartiments: compartimentsOf(saverOf(request), id, affilie).map((plan) => ({
          codeCompartiment: plan.codePocheEpargneRetraite,
          libelleCompartiment: plan.libelleDispositif,
          ...GESTION,
          ...libelles(GESTION.codeInvestissement, GESTION.codeProfilInvestissement),
          flagChgModeGestion: 'O',
        })),
      };
    },
  );

  const K = '/api/individu/per/:id/:affilie/compartiment/:compartiment/:investissement/:profil';
  const planOf = (saver: Saver, { id, affilie, compartiment }: Compartiment) =>
    trouve(
      compartimentsOf(saver, id, affilie).find((plan) => plan.codePocheEpargneRetraite === compartiment),
      'Compartiment inconnu',
    );

  app.get<{ Params: Compartiment }>(`${K}/gestionsFinancieres`, (request) => {
    planOf(saverOf(request), request.params);
    const profils = Object.entries(PROFILS).map(([codeProfilInvestissement, libelleProfilInvestissement]) => ({
      codeProfilInvestissement,
      libelleProfilInvestissement,
    }));
    const types = Object.entries(ARBITRAGES).map(([codeTypeArbitrage, libelleTypeArbitrage]) => ({
      codeTypeArbitrage,
      libelleTypeArbitrage,
    }));
    return Object.entries(GESTIONS).map(([codeInvestissement, libelleInvestissement]) => ({
      codeInvestissement,
      libelleInvestissement,
      ...(codeInvestissement === 'LS' && { listeTypeArbitragePossible: { typeArbitragePossibles: types } }),
      ...(codeInvestissement === 'DR' && { listeProfilInvestissement: { profilInvestissements: profils } }),
      ...(codeInvestissement === 'GE' && { codeProfilInvestissement: 'E' }),
    }));
  });

  app.get<{ Params: Compartiment }>(`${K}/grillePilotee`, (request) => {
    const { investissement, profil } = request.params;
    const { libelleDispositif } = planOf(saverOf(request), request.params);
    return { libelleCompartiment: libelleDispositif, ...libelles(investissement, profil) };
  });
}
