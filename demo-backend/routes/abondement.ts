import type { FastifyInstance } from 'fastify';
import type {
  DispositifsAbondables,
  LigneAbondement,
  OptimisationQuery,
  SimulationAbondement,
  SimulationQuery,
} from '../../src/app/core/abondement/abondement.model.ts';
import type { GroupeFonds, ReglesAbondement } from '../../src/app/core/abondement/regles.ts';
import { fondsOf } from '../fonds.ts';
import { abonder, getNet, optimiser } from '../abondement.ts';
import { estAbondable, isPilote, somme } from '../portefeuille.ts';
import { saverOf } from '../session.ts';

interface ParEntreprise {
  Params: { idEnt: string };
}

const groupe = (idsFonds: string[], rest: Omit<GroupeFonds, 'listeFondsDto'>): GroupeFonds => ({
  listeFondsDto: idsFonds.map((id) => ({ id, libelle: fondsOf(id).libelle })),
  ...rest,
});

const PEE: GroupeFonds[] = [
  groupe(['101', '102', '103', '104', '105'], {
    abondementRegleDto: {
      id: 'R1',
      plafondRegle: 1000,
      listeAbondementRegleTrancheDto: [
        { codeLibelleTranche: 'TAUX_PREMIER', montantBorneInf: 0, montantBorneSup: 1000, tauxBorneTranche: 100 },
      ],
    },
  }),
  groupe(['106'], { flagSansAbondement: 'Y' }),
];

/** The one employer that tops up. */
const REGLES: Record<string, ReglesAbondement> = {
  '501': { typeDispositif: 'PEE', listeAbondementGroupeFondsDto: PEE },
};

/** What an employer adds to the saver's payments. */
export function abondementRoutes(app: FastifyInstance) {
  app.get<ParEntreprise>('/api/abondement/regles/:idEnt/:idDispositif/:oav', (request) => {
    saverOf(request);
    return REGLES[request.params.idEnt] ?? { listeAbondementGroupeFondsDto: [] };
  });
  app.get<ParEntreprise>(
    '/api/individu/abondement/:idEnt/details',
    (request): { instructionsAbondement: LigneAbondement[] } => {
      const { abondement, plans } = saverOf(request);
      const plan = plans.find((autre) => autre.idEntreprise === request.params.idEnt && estAbondable(autre));
      const montantBrut = abondement?.percu;
      if (!plan || !montantBrut) return { instructionsAbondement: [] };
      const { idDispositif, codeDispositifMetier, typeDispositif, libelleDispositif: titreDispositif } = plan;
      return {
        instructionsAbondement: [
          {
            idDispositif,
            codeDispositifMetier: codeDispositifMetier ?? '',
            typeDispositif,
            titreDispositif,
            oav: 'VV',
            cadre: 'NORMAL',
            montantBrut,
            montantNet: getNet(montantBrut),
          },
        ],
      };
    },
  );
  app.post<ParEntreprise & { Body: OptimisationQuery }>('/api/abondement/optimisationVersement/:idEnt', (request) => ({
    versement: optimiser(saverOf(request), request.params.idEnt, request.body.groupeDispositif),
  }));
  app.post<{ Body: SimulationQuery }>(
    '/api/abondement/simulationAbondement',
    (request): { data: SimulationAbondement } => {
      const lignes = abonder(saverOf(request), request.body.instructions);
      return {
        data: {
          mtAbondementBrut: somme(lignes.map(({ brut }) => brut)),
          mtAbondementNet: somme(lignes.map(({ net }) => net)),
          listeAbondementSimulationDetails: lignes.map(({ idDispositif, idFonds, brut, net }) => ({
            idDispositif,
            idDispositifGenerateur: idDispositif,
            idFonds,
            mtAbondementBrut: brut,
            mtAbondementNet: net,
          })),
        },
      };
    },
  );
  app.get<ParEntreprise>('/api/abondement/dispositifsAbondables/:idEnt', (request): DispositifsAbondables => {
    const plans = saverOf(request).plans.filter((plan) => plan.idEntreprise === request.params.idEnt);
    return {
      dispositifsAbondables: plans
        .filter((plan) => estAbondable(plan))
        .map((plan) => ({
          idDispositif: plan.idDispositif,
          codeDispositifMetier: plan.codeDispositifMetier ?? plan.codeDispositif,
          libelleDispositifMetier: plan.libelleDispositifMetier ?? plan.libelleDispositif,
          typeDispositif: plan.typeDispositif,
          modeDeGestion: isPilote(plan) ? 'Piloté' : 'Libre',
          flagVV: true,
          flagINT: true,
        })),
      plafondPEENonActionnariat: 1000,
    };
  });
}
