import type { FastifyInstance } from 'fastify';
import type { HistoriquePositions } from '../../src/app/core/dispositifs/dispositifs.model.ts';
import type { GrillePilotage, OptionsPilotage } from '../../src/app/core/fonds/graphe-pilote/graphe-pilote.model.ts';
import { monthsSince, partIlYA, type Plan, somme, toDispositif } from '../portefeuille.ts';
import { saverOf } from '../session.ts';

/** Shares of the safest to the riskiest funds, far from the horizon and at it, in percent. */
const PROFILS: Record<string, { loin: number[]; horizon: number[] }> = {
  PRUDENT: { loin: [20, 50, 30], horizon: [90, 10, 0] },
  EQUILIBRE: { loin: [5, 35, 60], horizon: [80, 20, 0] },
  DYNAMIQUE: { loin: [0, 15, 85], horizon: [70, 30, 0] },
};
const SERIES = [
  { name: 'Monétaire', ssri: 1 },
  { name: 'Obligations', ssri: 2 },
  { name: 'Actions', ssri: 5 },
];
const ETAPES = [20, 15, 10, 8, 6, 4, 2, 0];

function grille(profil: string, dateHorizon: string): GrillePilotage | null {
  const code = profil
    .toUpperCase()
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '');
  const parts = PROFILS[code];
  if (!parts) return null;
  const annees = Math.max(0, -monthsSince(dateHorizon.slice(0, 10)) / 12);
  return {
    profilRisque: code,
    dateHorizon,
    dates: ETAPES.map((unite) => ({ unite })),
    flag: ETAPES.find((etape) => etape <= annees) ?? 0,
    series: SERIES.map((serie, i) => ({
      ...serie,
      taux: ETAPES.map((etape) => Math.round(parts.horizon[i] + ((parts.loin[i] - parts.horizon[i]) * etape) / 20)),
    })),
  };
}

/** From "01/10/2031" or "10/2031" to a date-time. */
function toHorizon(text: string) {
  const [year, month] = text.split('/').reverse();
  return `${year}-${month}-01T00:00:00.000+0100`;
}

/** The saver's plans, now and earlier, and how the piloted ones are run. */
export function dispositifsRoutes(app: FastifyInstance) {
  app.get<{ Querystring: { idEnt?: string; date?: string } }>('/api/individu/dispositifs', (request) => {
    const { idEnt, date } = request.query;
    const plans = saverOf(request).plans.filter(({ idEntreprise }) => !idEnt || idEntreprise === idEnt);
    const part = (plan: Plan) => (date ? partIlYA(plan, Math.max(0, monthsSince(date))) : 1);
    return { listPositionsSalarieDispositifsDto: plans.map((plan) => toDispositif(plan, part(plan))) };
  });

  app.get<{ Querystring: { ids: string; duree: string } }>(
    '/api/individu/dispositifs/historique',
    (request): HistoriquePositions => {
      const ids = request.query.ids.split(',');
      const plans = saverOf(request).plans.filter(({ idDispositif }) => ids.includes(idDispositif));
      const duree = Number(request.query.duree);
      const now = new Date();
      const points = Array.from({ length: duree + 1 }, (_, i) => duree - i)
        .filter((mois) => plans.some((plan) => mois < monthsSince(plan.ouvertLe)))
        .map((mois) => {
          const day = new Date(Date.UTC(now.getUTCFullYear(), now.getUTCMonth() - mois, mois ? 1 : now.getUTCDate()));
          return {
            date: `${day.toISOString().slice(0, 10)}T00:00:00.000+0100`,
            montant: somme(plans.map((plan) => toDispositif(plan, mois ? partIlYA(plan, mois) : 1).mtBrut)),
          };
        });
      return { duree, listegrapheHistoriqueMvDetailDto: points };
    },
  );

  app.get('/api/individu/projetsDivep', (request) => saverOf(request).projetsDivep ?? []);

  app.get<{ Params: { id: string }; Querystring: { profil?: string; dateHorizon?: string } }>(
    '/api/individu/graphPilote/:id',
    (request, reply) => {
      const plan = saverOf(request).plans.find(({ idDispositif }) => idDispositif === request.params.id);
      const held = plan?.profilePilotageDto;
      if (!held) return reply.code(404).send({ message: 'Ce plan n’est pas piloté' });
      const { profil = held.codeProfilDeRisque ?? held.profilDeRisque, dateHorizon } = request.query;
      return grille(profil, dateHorizon ? toHorizon(dateHorizon) : (held.dateHorizonPlacement ?? ''));
    },
  );

  app.get<{ Params: { id: string } }>('/api/individu/per/:id/:affilie/compartiments', (request) => ({
    compartiments: saverOf(request)
      .plans.filter(({ idContratPER }) => idContratPER === request.params.id)
      .map((plan) => ({
        codeCompartiment: plan.codePocheEpargneRetraite,
        libelleInvestisssement: 'Gestion à horizon',
        libelleProfilInvestissement: 'Équilibré',
        arbitrageHorizon: grille('EQUILIBRE', toHorizon(`01/09/${new Date().getUTCFullYear() + 3}`)),
      })),
  }));

  app.put<{ Params: { id: string }; Body: OptionsPilotage }>(
    '/api/individu/optionsPilotage/dispositif/:id',
    (request, reply) => {
      const plan = saverOf(request).plans.find(({ idDispositif }) => idDispositif === request.params.id);
      const { profil, horizon } = request.body;
      const chosen = plan?.grillesPilotageDto?.find(({ codeProfilDeRisque }) => codeProfilDeRisque === profil);
      const past = horizon && monthsSince(toHorizon(horizon)) >= 0;
      if (!plan?.profilePilotageDto || !chosen || past || (horizon && !/^\d{2}\/\d{4}$/.test(horizon))) {
        return reply.code(422).send({ message: 'Profil ou horizon refusé' });
      }
      plan.profilePilotageDto = {
        ...plan.profilePilotageDto,
        ...chosen,
        ...(horizon && { dateHorizonPlacement: toHorizon(horizon) }),
      };
      return {};
    },
  );
}
