import type { FastifyInstance } from 'fastify';
import type { HistoriquePositions } from '../../src/app/core/dispositifs/dispositifs.model.ts';
import type { OptionsPilotage } from '../../src/app/core/fonds/graphe-pilote.model.ts';
import { marquer } from '../argent/abondement.ts';
import { grille, grilleFixe, toHorizon } from '../argent/pilotage.ts';
import { coterAu, monthsSince, planAu, pochesAOuvrir, somme, toDispositif, valeurOf } from '../argent/portefeuille.ts';
import { jour, minuit } from '../commun/jours.ts';
import { saverOf } from '../commun/saver.ts';
import { marquerConseil } from '../ordres/divep.ts';
import { avecVendu } from '../ordres/ordres.ts';
import { piloter } from '../ordres/reequilibrer.ts';

interface Demande {
  idEnt?: string;
  date?: string;
}

/** The saver's plans, now and earlier, and how the piloted ones are run. */
export function dispositifsCalls(app: FastifyInstance) {
  app.get<{ Querystring: Demande }>('/api/individu/dispositifs', (request) => {
    const { idEnt, date } = request.query;
    const plans = saverOf(request).plans.filter(({ idEntreprise }) => !idEnt || idEntreprise === idEnt);
    const { alertesFonds = [] } = saverOf(request);
    const isSuivi = (id: string, type: string) =>
      alertesFonds.some((alerte) => alerte.idFonds === id && alerte.type === type);
    const dispositifs = plans.map((plan) => {
      const tenu =
        date && date < jour()
          ? coterAu(toDispositif(planAu(avecVendu(saverOf(request), plan), date)), date)
          : toDispositif(plan);
      const dispositif = marquerConseil(saverOf(request), plan, tenu);
      return { ...dispositif, positionsSalarieFondsDto: marquer(plan, dispositif.positionsSalarieFondsDto) };
    });
    for (const position of dispositifs.flatMap((dispositif) => dispositif.positionsSalarieFondsDto)) {
      position.flagAlerteFondsVLActive = isSuivi(position.idFonds, 'VL');
      position.flagAlerteFondsReportActive = isSuivi(position.idFonds, 'REPORT');
    }
    return { listPositionsSalarieDispositifsDto: dispositifs };
  });

  app.get<{ Querystring: { ids: string; duree: string } }>(
    '/api/individu/dispositifs/historique',
    (request): HistoriquePositions => {
      const ids = request.query.ids.split(',');
      const plans = saverOf(request).plans.filter(({ idDispositif }) => ids.includes(idDispositif));
      const duree = Number(request.query.duree);
      const anciens = plans.map((plan) => avecVendu(saverOf(request), plan));
      const now = new Date(jour());
      const debuts = Array.from({ length: duree + 1 }, (_, i) => duree - i)
        .filter((mois) => plans.some((plan) => mois < monthsSince(plan.ouvertLe)))
        .map((mois) => new Date(Date.UTC(now.getUTCFullYear(), now.getUTCMonth() - mois)).toISOString().slice(0, 10));
      // The first of each month, and today.
      const points = [...new Set(debuts.length ? [...debuts, jour()] : [])].map((date) => {
        const tenus = date < jour() ? anciens.map((plan) => planAu(plan, date)) : plans;
        return { date: minuit(date), montant: somme(tenus.map(({ avoirs }) => valeurOf(avoirs))) };
      });
      return { duree, listegrapheHistoriqueMvDetailDto: points };
    },
  );

  app.get<{ Params: { id: string }; Querystring: { profil?: string; dateHorizon?: string } }>(
    '/api/individu/graphPilote/:id',
    (request, reply) => {
      const { plans } = saverOf(request);
      const plan = [...plans, ...pochesAOuvrir(plans)].find(({ idDispositif }) => idDispositif === request.params.id);
      const held = plan?.profilePilotageDto;
      if (!held) return reply.code(404).send({ message: "Ce plan n'est pas piloté." });
      const { profil = held.profilDeRisque ?? '', dateHorizon } = request.query;
      if (plan.typePilotage === 'Gestion profilée') return grilleFixe(profil);
      return grille(profil, dateHorizon ? toHorizon(dateHorizon) : (held.dateHorizonPlacement ?? ''));
    },
  );

  app.put<{ Params: { id: string }; Body: OptionsPilotage }>(
    '/api/individu/optionsPilotage/dispositif/:id',
    (request, reply) => {
      const plan = saverOf(request).plans.find(({ idDispositif }) => idDispositif === request.params.id);
      const { profil, horizon } = request.body;
      const chosen = plan?.grillesPilotageDto?.find(({ profilDeRisque }) => profilDeRisque === profil);
      const isHorizon = horizon
        ? /^\d{2}\/\d{4}$/.test(horizon) && toHorizon(horizon) >= minuit(jour())
        : plan?.typePilotage === 'Gestion profilée';
      if (!plan?.profilePilotageDto || !chosen || !isHorizon) {
        return reply.code(422).send({ message: 'Ce risque ou cette date ne sont pas possibles.' });
      }
      piloter(saverOf(request), plan, {
        ...plan.profilePilotageDto,
        ...chosen,
        ...(horizon && { dateHorizonPlacement: toHorizon(horizon) }),
      });
      return {};
    },
  );
}
