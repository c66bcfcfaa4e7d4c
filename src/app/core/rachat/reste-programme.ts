import { type Plan } from '../dispositifs/dispositifs.model';
import { getDisponibilites } from '../dispositifs/echeances';
import { isDeduite } from '../dispositifs/poches';
import { getGenre } from '../operation/genres';
import { type Instruction, type Operation } from '../operation/operation.model';
import { getDisponibleDemande, getEnRoute, getVersPlans } from '../operation/parts-demandees';
import { getAujourdhui, getJour } from '../utils/dates';
import { getReste, getSomme } from '../utils/money';
import { type RachatProgramme } from './rachat.model';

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

/**
 * The money that the next regular withdrawal finds: what is available by then, and no other order takes. What only changes
 * funds comes back.
 */
export function getDisponibleTire(
  programme: RachatProgramme,
  plans: readonly Plan[],
  operations: readonly Operation[],
): number {
  const tires = getTires(programme, plans);
  const aujourdhui = getAujourdhui();
  const prochaine = getJour(programme.dateProchaineExecution);
  const disponibles = getDisponibilites([{ listeDispositifsDto: tires }]).filter(
    ({ quand, jour }) => quand === 'maintenant' || (jour && jour <= prochaine),
  );
  const enRoute = getVersPlans(getEnRoute(operations, plans, aujourdhui), tires);
  const isTire = ({ idDispositif }: Instruction) => tires.some((plan) => plan.idDispositif === idDispositif);
  const parties = operations.filter(
    (operation) =>
      getGenre(operation).ordre !== 'arbitrage' ||
      !operation.instructions?.some((ligne) => ligne.indicateurArbitrage === 'Cible' && isTire(ligne)),
  );
  return getReste(getSomme([...disponibles.map(({ total }) => total), ...enRoute.map((un) => un.disponible)]), [
    getDisponibleDemande(parties, tires, aujourdhui),
  ]);
}

/** Other orders may take some of what a regular withdrawal was to draw on: that goes on until nothing is left. */
export function limiterProgramme(
  programme: RachatProgramme,
  plans: readonly Plan[],
  operations: readonly Operation[],
): RachatProgramme {
  const disponible = getDisponibleTire(programme, plans, operations);
  return getTires(programme, plans).length && disponible < programme.montantRestant
    ? { ...programme, montantRestant: Math.max(0, disponible), nombreOccurrencesDemande: undefined }
    : programme;
}
