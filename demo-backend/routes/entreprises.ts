import type { FastifyInstance } from 'fastify';
import type { PositionFonds } from '../../src/app/core/dispositifs/dispositifs.model.ts';
import type { DispositifsEntreprise } from '../../src/app/core/entreprise/entreprise.model.ts';
import { marquer } from '../argent/abondement.ts';
import { defautOf, fondsOuverts, isPilote, prendPrime, toPosition } from '../argent/portefeuille.ts';
import { type Plan, type Saver, saverOf } from '../commun/saver.ts';
import { employeursOf } from '../reglages/employeurs.ts';
import { readLogo } from './contenu.ts';

interface Demande {
  statut?: string;
  typeBO?: string;
}

/** Whether a plan takes a payment, a bonus or days; without a type all plans count. */
export function prend(plan: Plan, { statut, typeBO }: Demande): boolean {
  const prises: Record<string, boolean | undefined> = {
    VV: plan.flagDispositifVVautoriseC,
    INT: plan.flagDispositifINT && prendPrime(plan),
    RSP: plan.flagDispositifRSP && prendPrime(plan),
    CET: plan.codeRegroupement === 'ER' && prendPrime(plan),
    VVENT: plan.codeRegroupement === 'ER' && prendPrime(plan),
  };
  return (statut !== 'Actif' || !!plan.flagDispositifActif) && (!typeBO || !!prises[typeBO]);
}

/** Something is held there, or was. */
const aTenu = ({ plans, operations = [] }: Saver, id: string) =>
  plans.some(({ idEntreprise, avoirs }) => idEntreprise === id && avoirs.length) ||
  operations.some(({ idEnt, dateComptabilisation }) => idEnt === id && dateComptabilisation);

/** Marks the fund that takes a bonus for which the saver chooses nothing. */
function defautsOf({ plans }: Saver, { idEntreprise, idDispositif }: Plan, idFonds: string): Partial<PositionFonds> {
  const isDefaut = (prime: 'INT' | 'RSP') => {
    const defaut = defautOf(plans, idEntreprise, prime);
    return defaut?.idDispositif === idDispositif && defaut.idFonds === idFonds;
  };
  return {
    pourcentageDefautINT: isDefaut('INT') ? 100 : undefined,
    pourcentageDefautRSP: isDefaut('RSP') ? 100 : undefined,
  };
}

export function entreprisesCalls(app: FastifyInstance) {
  app.get('/api/individu/entreprises', (request) => {
    const saver = saverOf(request);
    return { entreprises: employeursOf(saver).filter(({ idEntreprise }) => aTenu(saver, idEntreprise)) };
  });
  app.get('/api/salaries', (request) => ({ salarieDto: saverOf(request).emplois }));

  app.get<{ Params: { id: string } }>('/api/entreprise/:id', (request, reply) => {
    const found = employeursOf(saverOf(request)).find(({ idEntreprise }) => idEntreprise === request.params.id);
    return found ?? reply.code(404).send({ message: 'Entreprise inconnue.' });
  });

  app.get<{ Params: { id: string }; Querystring: Demande }>(
    '/api/entreprise/:id/dispositifs',
    (request): DispositifsEntreprise => ({
      dispositifs: saverOf(request)
        .plans.filter((plan) => plan.idEntreprise === request.params.id && prend(plan, request.query))
        .map((plan) => ({
          idDispositif: plan.idDispositif,
          codeDispositifMetier: plan.codeDispositifMetier ?? plan.codeDispositif,
          libelleDispositifMetier: plan.libelleDispositifMetier ?? plan.libelleDispositif,
          titreDuDispositif: plan.libelleDispositif,
          typeDeDispositif: plan.typeDispositif,
          modeDeGestion: isPilote(plan) ? 'Piloté' : 'Libre',
          ...plan.profilePilotageDto,
          flagDeployePacte: plan.flagDeployePacte,
          dureeBlocage: plan.dureeBlocage,
          fondsAutorises: marquer(
            plan,
            fondsOuverts(plan).map((id) => ({ ...toPosition(id, [], 0), ...defautsOf(saverOf(request), plan, id) })),
          ),
        })),
    }),
  );

  app.get('/api/entreprise/:id/logo', () => readLogo('signe'));
}
