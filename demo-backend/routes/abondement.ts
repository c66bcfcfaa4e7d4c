import type { FastifyInstance, FastifyRequest } from 'fastify';
import type {
  DispositifsAbondables,
  LigneAbondement,
  OptimisationQuery,
  SimulationAbondement,
  SimulationQuery,
  VersementPropose,
} from '../../src/app/core/versement/abondement.model.ts';
import type { Operation } from '../../src/app/core/operation/operation.model.ts';
import {
  abonder,
  droitsOf,
  estAbondable,
  estParti,
  getJoursVerses,
  getOriginesVersees,
  net,
  REGLE_PEE,
  REGLES,
  REGLES_EXCEPTIONNELLES,
  versePour,
} from '../argent/abondement.ts';
import { fondsOf } from '../argent/fonds.ts';
import { fondsOuverts, round } from '../argent/portefeuille.ts';
import { type Plan, saverOf } from '../commun/saver.ts';
import { isOuvert, rouvrir } from '../lettres/bulletins.ts';
import { departOf } from '../ordres/jours-ordre.ts';
import { essayer } from '../ordres/ordres.ts';
import { prend } from './entreprises.ts';

/** The employer's top-up of the saver's payments. */
export function abondementCalls(app: FastifyInstance) {
  /** The plans that earn a top-up: those of the rules' type. */
  const abondables = (request: FastifyRequest, idEnt: string) =>
    saverOf(request).plans.filter((plan) => plan.idEntreprise === idEnt && estAbondable(plan));

  app.get<{ Params: { idEnt: string }; Querystring: { cadre?: string } }>(
    '/api/abondement/regles/:idEnt/:idDispositif/:oav',
    (request) => {
      saverOf(request);
      if (request.query.cadre === 'EXC') return REGLES_EXCEPTIONNELLES;
      return REGLES[request.params.idEnt] ?? { listeAbondementGroupeFondsDto: [] };
    },
  );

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
        flagRSP: true,
        flagExceptionnelleINT: true,
      })),
      plafondPEENonActionnariat: REGLE_PEE.plafondRegle,
    }),
  );

  app.get<{ Params: { idEnt: string } }>('/api/individu/abondement/:idEnt/details', (request) => {
    const saver = saverOf(request);
    const { idEnt } = request.params;
    const [premier] = abondables(request, idEnt);
    const verses = premier ? getOriginesVersees(saver, premier.idDispositif) : [];
    return {
      instructionsAbondement: [...verses, ...getJoursVerses(saver, idEnt)].map((ligne): LigneAbondement => {
        const plan = saver.plans.find(({ idDispositif }) => idDispositif === ligne.idDispositif) ?? premier;
        return {
          ...ligne,
          codeDispositifMetier: plan.codeDispositifMetier!,
          typeDispositif: plan.typeDispositif,
          titreDispositif: plan.libelleDispositifMetier!,
        };
      }),
    };
  });

  /** What is placed of a bonus counts from its letter's deadline on. */
  const departPrime = (request: FastifyRequest, isSienne: (operation: Operation) => boolean) => {
    const prime = saverOf(request).operations?.find(isSienne);
    return prime && departOf(prime);
  };

  app.post<{ Params: { idEnt: string }; Querystring: { idOpeInd?: string }; Body: OptimisationQuery }>(
    '/api/abondement/optimisationVersement/:idEnt',
    (request): { versement?: VersementPropose[] } => {
      const { idEnt } = request.params;
      const isSienne = ({ idOpeInd }: Operation) => idOpeInd === request.query.idOpeInd;
      // What a bonus has earned, its next answer can earn again.
      const { reponse: saver } = essayer(saverOf(request), (brouillon) => {
        const placee = brouillon.operations?.find(
          (une) => isSienne(une) && une.statut === 'FIN_SAISIE' && isOuvert(une),
        );
        if (placee) rouvrir(brouillon, placee);
        return brouillon;
      });
      const { abondement, entreprises = {} } = saver;
      const { oav, groupeDispositif, mtVersement = Infinity } = request.body;
      const plans = abondables(request, idEnt);
      const isPreneur = (un: Plan) => prend(un, { statut: 'Actif', typeBO: oav }) && fondsOuverts(un).length;
      const plan = plans.find(isPreneur) ?? plans.at(0);
      const isCalculeAilleurs = entreprises[idEnt]?.parametreAbondement?.modeAbondement === 'ENT_CALC';
      // Without a plan that is topped up, or where the employer works it out, no right is known.
      if (!plan || !abondement || isCalculeAilleurs) return {};
      const { idDispositif } = plan;
      const fonds = fondsOuverts(plan);
      // The one whose price comes first.
      const idFonds = fonds.find((id) => fondsOf(id).periodiciteVl === 'quotidien') ?? fonds[0];
      const depuis = departPrime(request, isSienne);
      const { percu, restant, verse } = droitsOf(saver, [{ idDispositif, idFonds }], depuis);
      const isFini = !restant || (oav === 'VV' && estParti(saver, idEnt));
      if (isFini || groupeDispositif === 'PERCO') return { versement: [] };
      // What earns the rest, after what was paid and by itself. A bonus can't earn more than it is.
      const entier = Math.max(round(versePour(percu + restant) - verse), versePour(restant));
      const valeur = Math.min(entier, mtVersement);
      const ajout = abonder(saver, [{ idDispositif, idFonds, valeur }], depuis);
      const versement: VersementPropose = {
        idDispositif,
        codeDispositifMetier: plan.codeDispositifMetier!,
        libelleDispositifMetier: plan.libelleDispositifMetier!,
        titreDispositif: plan.libelleDispositifMetier!,
        typeDispositif: plan.typeDispositif,
        idRegle: REGLE_PEE.id,
        mtVersement: valeur,
        mtAbondement: ajout.mtAbondementBrut,
        mtAbondementNet: ajout.mtAbondementNet,
      };
      return { versement: [versement] };
    },
  );

  app.post<{ Body: SimulationQuery }>(
    '/api/abondement/simulationAbondement',
    (request): { data: SimulationAbondement } => {
      const { idEnt, casGestion, instructions } = request.body;
      const saver = saverOf(request);
      const isPerdu = casGestion === 'VVIND' && estParti(saver, idEnt);
      // The call does not name the letter.
      const depuis = departPrime(
        request,
        (operation) =>
          operation.idEnt === idEnt &&
          operation.casDeGestion === casGestion &&
          operation.statut === 'EN_COURS' &&
          isOuvert(operation),
      );
      const simulation = abonder(saver, isPerdu ? [] : instructions, depuis);
      const { listeAbondementSimulationDetails: lignes, ...total } = simulation;
      // Each line is rounded by itself: their sum may miss the total by some cents.
      const arrondies = lignes.map((ligne) => ({ ...ligne, mtAbondementNet: net(ligne.mtAbondementBrut) }));
      return { data: { ...total, listeAbondementSimulationDetails: arrondies } };
    },
  );
}
