import { type Plan } from '../dispositifs/dispositifs.model';
import { getDisponibilites } from '../dispositifs/echeances';
import { isDeduite } from '../dispositifs/poches';
import { getGenre } from '../operation/genres';
import { type Instruction, type Operation } from '../operation/operation.model';
import { CENTS_PERDUS, getDisponibleDemande, getEnRoute, getVersPlans } from '../operation/parts-demandees';
import { addWorkingDaysToDate, getAujourdhui, getJour } from '../utils/dates';
import { getReste, getSomme } from '../utils/money';
import { getEcheance } from './echeancier';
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
  const enRoute = getVersPlans(getEnRoute(operations, plans, aujourdhui), tires);
  const isTire = ({ idDispositif }: Instruction) => tires.some((plan) => plan.idDispositif === idDispositif);
  const parties = operations.filter(
    (operation) =>
      getGenre(operation).ordre !== 'arbitrage' ||
      !operation.instructions?.some((ligne) => ligne.indicateurArbitrage === 'Cible' && isTire(ligne)),
  );
  return getReste(getSomme([getTenu(programme, tires), ...enRoute.map((un) => un.disponible)]), [
    getDisponibleDemande(parties, tires, aujourdhui),
  ]);
}

/** What these plans hold and have available on its next day. */
function getTenu({ dateProchaineExecution }: RachatProgramme, tires: Plan[]): number {
  const prochaine = getJour(dateProchaineExecution);
  return getSomme(
    getDisponibilites([{ listeDispositifsDto: tires }])
      .filter(({ quand, jour }) => quand === 'maintenant' || (jour && jour <= prochaine))
      .map(({ total }) => total),
  );
}

/** The day on which the next one is asked for: one that finds all its money changing funds is left out. */
function getExecution(programme: RachatProgramme, tires: Plan[], operations: readonly Operation[]): string {
  const { dateProchaineExecution, frequence } = programme;
  const [achat] = operations
    .flatMap(({ instructions = [] }) => instructions)
    .filter(({ indicateurArbitrage, statut, dateVlReel, idDispositif }) => {
      const isAttendu = indicateurArbitrage === 'Cible' && statut !== 'ANNULE' && !dateVlReel;
      return isAttendu && tires.some((plan) => plan.idDispositif === idDispositif);
    })
    .flatMap(({ dateVlExecution }) => dateVlExecution ?? [])
    .sort();
  const reste = getReste(getTenu(programme, tires), [getDisponibleDemande(operations, tires, getAujourdhui())]);
  if (!achat || reste > CENTS_PERDUS) return dateProchaineExecution;
  // Its price is known a day later.
  const retour = getJour(addWorkingDaysToDate(achat, 1));
  let execution = dateProchaineExecution;
  for (let n = 2; getJour(execution) <= retour; n++) {
    execution = getJour(addWorkingDaysToDate(getEcheance(dateProchaineExecution, frequence, n), 0));
  }
  return execution;
}

/**
 * Other orders may take some of what a regular withdrawal was to draw on, which goes on until nothing is left, or keep all of
 * it on its day.
 */
export function limiterProgramme(
  programme: RachatProgramme,
  plans: readonly Plan[],
  operations: readonly Operation[],
): RachatProgramme {
  const tires = getTires(programme, plans);
  if (!tires.length) return programme;
  const disponible = getDisponibleTire(programme, plans, operations);
  return {
    ...programme,
    dateProchaineExecution: getExecution(programme, tires, operations),
    ...(disponible < programme.montantRestant && {
      montantRestant: Math.max(0, disponible),
      nombreOccurrencesDemande: undefined,
    }),
  };
}
