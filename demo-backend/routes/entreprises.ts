import type { FastifyInstance } from 'fastify';
import type { PositionFonds } from '../../src/app/core/dispositifs/dispositifs.model.ts';
import type { DispositifsEntreprise, Entreprise } from '../../src/app/core/entreprise/entreprise.model.ts';
import { marquer } from '../abondement.ts';
import { jour, minuit } from '../jours.ts';
import { defautOf, fondsOuverts, isPilote, type Plan, prendPrime, toPosition } from '../portefeuille.ts';
import { Refus } from '../refus.ts';
import type { Saver } from '../savers/saver.ts';
import { saverOf } from '../session.ts';
import { readLogo } from './contenu.ts';

const ENTREPRISES: Entreprise[] = [
  {
    idEntreprise: '501',
    nomEntreprise: 'Ateliers du Lac',
    habilitationEntreprise: {
      flagOuvertureSecureMailBox: true,
      flagCommunicationAbd: true,
      flagSimulateurAbd: true,
      flagInternetVVCB: true,
      flagInternetVVCHEQUE: true,
      flagInternetRachat: true,
      flagRachatProg: true,
      hasPrestationRP: true,
      flagInternetPval: true,
      flagInternetPilotage: true,
      flagInternetModifAdr: true,
      flagInternetARB: true,
      flagInternetDivep: true,
      flagArbitrageEpargneRetraiteWeb: true,
      flagSimulateurBri: true,
      flagSimulateurRetraite: true,
      flagPropositionPretConso: true,
      flagAdiWeb: true,
    },
    parametreAbondement: {
      modeAbondement: 'REGLES',
      get dateDebutPeriodeAbd() {
        return minuit(`${jour().slice(0, 4)}-01-01`);
      },
      get dateFinPeriodeAbd() {
        return minuit(`${jour().slice(0, 4)}-12-31`);
      },
    },
    flagVVEInternet: 'Y',
    flagVVPInternet: 'Y',
  },
  {
    idEntreprise: '502',
    nomEntreprise: 'Fonderie Morel',
    habilitationEntreprise: {
      flagInternetRachat: true,
      flagInternetARB: true,
      flagArbitrageEpargneRetraiteWeb: true,
      flagInternetPval: true,
      flagBlocageDoddFrank: true,
    },
    parametreAbondement: { modeAbondement: 'SANS_ABD' },
    flagVVEInternet: 'N',
    flagVVPInternet: 'N',
  },
  {
    idEntreprise: '503',
    nomEntreprise: 'Verrerie Blanc',
    telephonePlateform: '0199002030',
    plageHorairePlateforme: 'Orange',
    habilitationEntreprise: {
      flagInternetVVCB: true,
      flagInternetVVCHEQUE: true,
      flagInternetRachat: true,
      flagInternetARB: true,
      flagInternetPval: true,
      flagInternetPilotage: true,
      flagInternetModifAdr: true,
      flagMasquerVideo: true,
      flagMasquerFichePratique: true,
      flagMasquerDossier: true,
    },
    parametreAbondement: { modeAbondement: 'SANS_ABD' },
    flagVVEInternet: 'Y',
    flagVVPInternet: 'N',
  },
];

interface Demande {
  statut?: string;
  typeBO?: string;
}

/** Whether a plan takes a payment, a bonus or days; without a type all plans count. */
function prend(plan: Plan, { statut, typeBO }: Demande): boolean {
  const prises: Record<string, boolean | undefined> = {
    VV: plan.flagDispositifVVautoriseC,
    INT: plan.flagDispositifINT && prendPrime(plan),
    RSP: plan.flagDispositifRSP && prendPrime(plan),
    CET: plan.codeRegroupement === 'ER' && prendPrime(plan),
    VVENT: plan.codeRegroupement === 'ER' && prendPrime(plan),
  };
  return (statut !== 'Actif' || !!plan.flagDispositifActif) && (!typeBO || !!prises[typeBO]);
}

/** A saver sees the employers under which something is held, or was, and the one of a plan that is still empty. */
export function employeursOf({ emplois, individu, plans, entreprises = {} }: Saver): Entreprise[] {
  const ids = [individu, ...emplois, ...plans].map(({ idEntreprise }) => idEntreprise);
  return ENTREPRISES.filter(({ idEntreprise }) => ids.includes(idEntreprise)).map((entreprise) => {
    const { habilitationEntreprise, ...autres } = entreprises[entreprise.idEntreprise] ?? {};
    const droits = { ...entreprise.habilitationEntreprise, ...habilitationEntreprise };
    return { ...entreprise, ...autres, habilitationEntreprise: droits };
  });
}

/** Something is held there, or was. */
const aTenu = ({ plans, operations = [] }: Saver, id: string) =>
  plans.some(({ idEntreprise, avoirs }) => idEntreprise === id && avoirs.length) ||
  operations.some(({ idEnt, dateComptabilisation }) => idEnt === id && dateComptabilisation);

/** Refuses an order that an employer of the saver has closed. */
export function exigerOuvert(saver: Saver, id: string, isOuvert: (employeur: Entreprise) => boolean | undefined) {
  const employeur = employeursOf(saver).find(({ idEntreprise }) => idEntreprise === id);
  if (employeur && !isOuvert(employeur))
    throw new Refus(
      422,
      `${employeur.nomEntreprise} ne permet pas cet ordre.`,
      `${employeur.nomEntreprise} does not allow this request.`,
    );
}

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
