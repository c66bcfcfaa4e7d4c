import { type Plan } from '../dispositifs/dispositifs.model';
import { getDisponibilites } from '../dispositifs/echeances';
import { isDeduite } from '../dispositifs/poches';
import { getGenre } from '../operation/genres';
import { type Operation } from '../operation/operation.model';
import { CENTS_PERDUS, getDisponibleDemande, getEnRoute, getVersPlans } from '../operation/parts-demandees';
import { addWorkingDaysToDate, getAujourdhui, getJour } from '../utils/dates';
import { getReste, getSomme } from '../utils/money';
import { getEcheance } from './echeancier';
import { type ProgrammeLimite, type RachatProgramme } from './rachat.model';

/** "RETRAITE_VVDF" says "VVDF"; employee savings have none. */
export function getNatureProgramme(nature = ''): string | undefined {
  if (!nature.includes('RETRAITE')) return undefined;
  return nature.includes('_') ? nature.slice(nature.indexOf('_') + 1) : 'RETRAITE';
}

/** The plans that a regular withdrawal draws on. */
export function getTires(
  { idEnt, natureFiscale, instructionsProgramme }: RachatProgramme,
  plans: readonly Plan[],
): Plan[] {
  const noms = instructionsProgramme?.map(({ libelleDispositifMetier }) => libelleDispositifMetier);
  const nature = getNatureProgramme(natureFiscale) ?? '';
  return plans.filter(
    (plan) =>
      plan.idEntreprise === idEnt &&
      noms?.includes(plan.libelleDispositifMetier) &&
      (!['VVDF', 'HVVDF'].includes(nature) || isDeduite(plan) === (nature === 'VVDF')),
  );
}

/** A switch that brings money to one of these plans. */
const isRetour = (operation: Operation, tires: readonly Plan[]) =>
  getGenre(operation).ordre === 'arbitrage' &&
  !!operation.instructions?.some(
    ({ indicateurArbitrage, idDispositif }) =>
      indicateurArbitrage === 'Cible' && tires.some((plan) => plan.idDispositif === idDispositif),
  );

/**
 * The money that the next regular withdrawal finds: what is available by then, and no other order takes. What only changes
 * funds comes back, but for what these orders still hold on that day.
 */
export function getDisponibleTire(
  programme: RachatProgramme,
  plans: readonly Plan[],
  operations: readonly Operation[],
  tardives: readonly Operation[] = [],
): number {
  const tires = getTires(programme, plans);
  const aujourdhui = getAujourdhui();
  const prochaine = getJour(programme.dateProchaineExecution || aujourdhui);
  const disponibles = getDisponibilites([{ listeDispositifsDto: tires }]).filter(
    ({ quand, jour }) => quand === 'maintenant' || (jour && jour <= prochaine),
  );
  const revenues = operations.filter((operation) => !tardives.includes(operation));
  const enRoute = getVersPlans(getEnRoute(revenues, plans, aujourdhui), tires);
  const parties = operations.filter((operation) => tardives.includes(operation) || !isRetour(operation, tires));
  return getReste(getSomme([...disponibles.map(({ total }) => total), ...enRoute.map((un) => un.disponible)]), [
    getDisponibleDemande(parties, tires, aujourdhui),
  ]);
}

/**
 * A month in which all of its money changes funds is left out: the first day on which there is some again. None while nobody
 * knows when that is.
 */
function getProchaine(
  programme: RachatProgramme,
  plans: readonly Plan[],
  operations: readonly Operation[],
): string | undefined {
  const { dateProchaineExecution: prochaine, frequence } = programme;
  if (!prochaine) return prochaine;
  const tires = getTires(programme, plans);
  // It is asked for before what comes on the same day. What waits for a price has no day.
  const tardives = operations.filter(
    (operation) =>
      (!operation.datePrevComptaFCP || getJour(operation.datePrevComptaFCP) >= getJour(prochaine)) &&
      isRetour(operation, tires),
  );
  if (!tardives.length || getDisponibleTire(programme, plans, operations, tardives) > CENTS_PERDUS) return prochaine;
  const [retour] = tardives.flatMap(({ datePrevComptaFCP: jour }) => (jour ? getJour(jour) : [])).sort();
  if (!retour) return undefined;
  for (let n = 2; ; n++) {
    const jour = getJour(addWorkingDaysToDate(getEcheance(prochaine, frequence, n), 0));
    if (jour > retour) return jour;
  }
}

/**
 * Other orders may take some of what a regular withdrawal was to draw on: that goes on until nothing is left. While these are
 * not known, nobody can tell what is.
 */
export function limiterProgramme(
  programme: RachatProgramme,
  plans: readonly Plan[],
  operations: readonly Operation[] | undefined,
): ProgrammeLimite {
  if (!operations || !getTires(programme, plans).length) return programme;
  const disponible = getDisponibleTire(programme, plans, operations);
  const dateProchaineExecution = getProchaine(programme, plans, operations);
  const isEnAttente = !!programme.dateProchaineExecution && !dateProchaineExecution;
  const suivi = { ...programme, dateProchaineExecution, isEnAttente };
  return disponible < programme.montantRestant
    ? {
        ...suivi,
        montantRestant: disponible > CENTS_PERDUS ? disponible : 0,
        nombreOccurrencesDemande: undefined,
      }
    : suivi;
}
