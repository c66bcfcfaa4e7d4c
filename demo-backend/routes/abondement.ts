import type { FastifyInstance } from 'fastify';
import type { GroupeFonds, ReglesAbondement } from '../../src/app/core/abondement/regles.ts';
import { fondsOf } from '../fonds.ts';
import { saverOf } from '../session.ts';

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
        { codeLibelleTranche: 'TAUX_PREMIER', montantBorneInf: 0, montantBorneSup: 500, tauxBorneTranche: 100 },
        { codeLibelleTranche: 'TAUX', montantBorneInf: 500, montantBorneSup: 1500, tauxBorneTranche: 50 },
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
  app.get<{ Params: { idEnt: string } }>('/api/abondement/regles/:idEnt/:idDispositif/:oav', (request) => {
    saverOf(request);
    return REGLES[request.params.idEnt] ?? { listeAbondementGroupeFondsDto: [] };
  });
  app.get('/api/individu/abondement/:idEnt/details', (request) => {
    const percu = saverOf(request).abondement?.percu;
    return { instructionsAbondement: percu ? [{ montantBrut: percu }] : [] };
  });
  app.post('/api/abondement/optimisationVersement/:idEnt', (request) => {
    const restant = saverOf(request).abondement?.restant;
    return { versement: restant ? [{ mtVersement: restant }] : [] };
  });
}
