import type { FastifyInstance, FastifyRequest } from 'fastify';
import type {
  DispositifsAbondables,
  LigneAbondement,
  OptimisationQuery,
  SimulationAbondement,
  SimulationQuery,
  VersementPropose,
} from '../../src/app/core/abondement/abondement.model.ts';
import type { GroupeFonds, ReglesAbondement } from '../../src/app/core/abondement/regles.ts';
import { fondsOf } from '../fonds.ts';
import { round, somme } from '../portefeuille.ts';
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

const PRELEVEMENTS_SOCIAUX = 0.097;
const net = (brut: number) => round(brut * (1 - PRELEVEMENTS_SOCIAUX));
const TRANCHES = PEE[0].abondementRegleDto!.listeAbondementRegleTrancheDto;

/** What payments earn from the first euro of the year on, and the other way round. */
const gagne = (verse: number) =>
  somme(
    TRANCHES.map(({ montantBorneInf = 0, montantBorneSup = Infinity, tauxBorneTranche = 0 }) =>
      Math.max(0, ((Math.min(verse, montantBorneSup) - montantBorneInf) * tauxBorneTranche) / 100),
    ),
  );
function versePour(abondement: number): number {
  let [verse, reste] = [0, abondement];
  for (const { montantBorneInf = 0, montantBorneSup = Infinity, tauxBorneTranche = 0 } of TRANCHES) {
    const part = Math.min((reste * 100) / tauxBorneTranche, montantBorneSup - montantBorneInf);
    verse += part;
    reste -= (part * tauxBorneTranche) / 100;
  }
  return round(verse);
}

/** What an employer adds to the saver's payments. */
export function abondementRoutes(app: FastifyInstance) {
  /** The plans that earn a top-up: those of the rules' type. */
  const abondables = (request: FastifyRequest, idEnt: string) =>
    saverOf(request).plans.filter(
      ({ idEntreprise, typeDispositif }) => idEntreprise === idEnt && typeDispositif === REGLES[idEnt]?.typeDispositif,
    );

  app.get<{ Params: { idEnt: string } }>('/api/abondement/regles/:idEnt/:idDispositif/:oav', (request) => {
    saverOf(request);
    return REGLES[request.params.idEnt] ?? { listeAbondementGroupeFondsDto: [] };
  });

  app.get<{ Params: { idEnt: string } }>(
    '/api/abondement/dispositifsAbondables/:idEnt',
    (request): DispositifsAbondables => ({
      dispositifsAbondables: abondables(request, request.params.idEnt).map((plan) => ({
        idDispositif: plan.idDispositif,
        codeDispositifMetier: plan.codeDispositifMetier!,
        libelleDispositifMetier: plan.libelleDispositifMetier!,
        typeDispositif: plan.typeDispositif,
        modeDeGestion: plan.modeGestionDispositif === 'PILOTE' ? 'Piloté' : 'Libre',
        flagVV: true,
        flagINT: true,
      })),
      plafondPEENonActionnariat: PEE[0].abondementRegleDto?.plafondRegle,
    }),
  );

  app.get<{ Params: { idEnt: string } }>('/api/individu/abondement/:idEnt/details', (request) => {
    const percu = saverOf(request).abondement?.percu;
    const [plan] = abondables(request, request.params.idEnt);
    if (!percu || !plan) return { instructionsAbondement: [] };
    const ligne: LigneAbondement = {
      idDispositif: plan.idDispositif,
      codeDispositifMetier: plan.codeDispositifMetier!,
      typeDispositif: plan.typeDispositif,
      titreDispositif: plan.libelleDispositifMetier!,
      oav: 'VV',
      cadre: 'NORMAL',
      montantBrut: percu,
      montantNet: net(percu),
    };
    return { instructionsAbondement: [ligne] };
  });

  app.post<{ Params: { idEnt: string }; Body: OptimisationQuery }>(
    '/api/abondement/optimisationVersement/:idEnt',
    (request): { versement?: VersementPropose[] } => {
      const { percu = 0, restant } = saverOf(request).abondement ?? {};
      const [plan] = abondables(request, request.params.idEnt);
      // Without a plan that is topped up, no right is known.
      if (!plan || restant === undefined) return {};
      const { groupeDispositif } = request.body;
      if (!restant || groupeDispositif === 'PERCO') return { versement: [] };
      const versement: VersementPropose = {
        idDispositif: plan.idDispositif,
        codeDispositifMetier: plan.codeDispositifMetier!,
        libelleDispositifMetier: plan.libelleDispositifMetier!,
        titreDispositif: plan.libelleDispositifMetier!,
        typeDispositif: plan.typeDispositif,
        idRegle: PEE[0].abondementRegleDto!.id,
        mtVersement: round(versePour(percu + restant) - versePour(percu)),
        mtAbondement: restant,
        mtAbondementNet: net(restant),
      };
      return { versement: [versement] };
    },
  );

  app.post<{ Body: SimulationQuery }>(
    '/api/abondement/simulationAbondement',
    (request): { data: SimulationAbondement } => {
      const { idEnt, instructions } = request.body;
      const { percu = 0, restant = 0 } = saverOf(request).abondement ?? {};
      const plans = abondables(request, idEnt).map(({ idDispositif }) => idDispositif);
      const sansAbondement = new Set(
        PEE.filter(({ flagSansAbondement }) => flagSansAbondement === 'Y').flatMap(({ listeFondsDto }) =>
          listeFondsDto.map(({ id }) => id),
        ),
      );
      let verse = versePour(percu);
      let reste = restant;
      const details = instructions.map(({ idDispositif, idFonds, valeur }) => {
        const earns = plans.includes(idDispositif) && !sansAbondement.has(idFonds);
        const brut = earns ? Math.min(round(gagne(verse + valeur) - gagne(verse)), reste) : 0;
        if (earns) verse += valeur;
        reste = round(reste - brut);
        return {
          idDispositif,
          idDispositifGenerateur: idDispositif,
          idFonds,
          mtAbondementBrut: brut,
          mtAbondementNet: net(brut),
        };
      });
      return {
        data: {
          mtAbondementBrut: somme(details.map(({ mtAbondementBrut }) => mtAbondementBrut)),
          mtAbondementNet: somme(details.map(({ mtAbondementNet }) => mtAbondementNet)),
          listeAbondementSimulationDetails: details,
        },
      };
    },
  );
}
