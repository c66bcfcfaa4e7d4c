import { type Plan } from '../dispositifs/dispositifs.model';
import { getDisponibilites } from '../dispositifs/echeances';
import { isDeduite } from '../dispositifs/poches';
import { getGenre } from '../operation/genres';
import { type Instruction, type Operation } from '../operation/operation.model';
import { CENTS_PERDUS, getDisponibleDemande, getEnRoute, getVersPlans } from '../operation/parts-demandees';
import { getMontantInstruction } from '../operation/reglements';
import { addWorkingDaysToDate, getAujourdhui, getJour } from '../utils/dates';
import { getReste, getSomme } from '../utils/money';
import { getEcheance } from './echeancier';
import { type ProgrammeLimite, type RachatProgramme } from './rachat.model';

/** "RETRAITE_VVDF" says "VVDF"; employee savings have none. */
export function getNatureProgramme(nature = ''): string | undefined {
  if (!nature.includes('RETRAITE')) return undefined;
  return nature.includes('_') ? nature.slice(nature.indexOf('_') + 1) : 'RETRAITE';
}

type Tirage = Pick<RachatProgramme, 'idEnt' | 'natureFiscale' | 'instructionsProgramme'>;

/** The plans that a regular withdrawal draws on. */
function getTires({ idEnt, natureFiscale, instructionsProgramme }: Tirage, plans: readonly Plan[]): Plan[] {
  const noms = instructionsProgramme?.map(({ libelleDispositifMetier }) => libelleDispositifMetier);
  const nature = getNatureProgramme(natureFiscale) ?? '';
  return plans.filter(
    (plan) =>
      plan.idEntreprise === idEnt &&
      noms?.includes(plan.libelleDispositifMetier) &&
      (!['VVDF', 'HVVDF'].includes(nature) || isDeduite(plan) === (nature === 'VVDF')),
  );
}

/** Of a plan, what can be withdrawn: some parts are closed to it. */
const getRetirable = (plan: Plan): Plan => ({
  ...plan,
  positionsSalarieFondsDto: plan.positionsSalarieFondsDto.map((fonds) => ({
    ...fonds,
    positionSalarieFondsEchDto: fonds.positionSalarieFondsEchDto.map(
      ({ nbPartsBloqueRachat: fermees, mtBrut, nbParts, ...echeance }) => ({
        ...echeance,
        nbParts,
        mtBrut: fermees ? getReste(mtBrut, [(mtBrut * fermees) / nbParts]) : mtBrut,
      }),
    ),
  })),
});

/** An order without what it sells of funds that are closed to withdrawals: nobody counts on these. */
const sansFermes = (operation: Operation, retirables: readonly Plan[]): Operation => ({
  ...operation,
  instructions: operation.instructions?.filter(({ idDispositif, idFonds }) => {
    const plan = retirables.find((un) => un.idDispositif === idDispositif);
    const dates = plan?.positionsSalarieFondsDto.find((un) => un.idFonds === idFonds)?.positionSalarieFondsEchDto;
    return !dates?.length || dates.some(({ mtBrut }) => mtBrut);
  }),
});

/**
 * The part of an order's money that doesn't come back to these plans: a switch may bring some, or all, of it. So may savings
 * that have fallen due, where they are neither paid out nor locked again.
 */
function getPartPartie(operation: Operation, tires: readonly Plan[]): number {
  const { ordre, lettre } = getGenre(operation);
  const lignes = (operation.instructions ?? []).filter(
    ({ indicateurArbitrage: sens, statut }) => sens !== 'Source' && statut !== 'ANNULE',
  );
  if ((ordre !== 'arbitrage' && lettre !== 'echeance') || !lignes.length) return 1;
  const sommeOf = (siennes: readonly Instruction[]) =>
    getSomme(siennes.map((ligne) => getMontantInstruction(ligne, operation)));
  const partis = lignes.filter(
    ({ indicateurArbitrage: sens, type, idDispositif }) =>
      sens !== 'Cible' || type === 'REINV' || !tires.some((plan) => plan.idDispositif === idDispositif),
  );
  return partis.length === lignes.length ? 1 : partis.length ? sommeOf(partis) / sommeOf(lignes) : 0;
}

/**
 * The money that the next regular withdrawal finds: what is available by then, and no other order takes. What only changes
 * funds comes back, but for what these orders still hold on that day.
 */
function getDisponibleTire(
  programme: RachatProgramme,
  plans: readonly Plan[],
  operations: readonly Operation[],
  tardives: readonly Operation[] = [],
): number {
  const tires = getTires(programme, plans).map(getRetirable);
  const aujourdhui = getAujourdhui();
  const prochaine = getJour(programme.dateProchaineExecution || aujourdhui);
  const disponibles = getDisponibilites([{ listeDispositifsDto: tires }]).filter(
    ({ quand, jour }) => quand === 'maintenant' || (jour && jour <= prochaine),
  );
  const revenues = operations.filter((operation) => !tardives.includes(operation));
  const enRoute = getVersPlans(getEnRoute(revenues, plans, aujourdhui), tires);
  return getReste(
    getSomme([...disponibles.map(({ total }) => total), ...enRoute.map((un) => un.disponible)]),
    operations.map((operation) => {
      const part = tardives.includes(operation) ? 1 : getPartPartie(operation, tires);
      return part && part * getDisponibleDemande([sansFermes(operation, tires)], tires, aujourdhui);
    }),
  );
}

/**
 * The next withdrawal, and what there is for it: some of its money may still change funds on that day. A month in which all
 * of it does is left out. No day while nobody knows when that ends.
 */
function getProchain(
  programme: RachatProgramme,
  plans: readonly Plan[],
  operations: readonly Operation[],
): { jour?: string; disponible: number } {
  const { dateProchaineExecution: prochaine, frequence } = programme;
  if (!prochaine) return { disponible: 0 };
  const tires = getTires(programme, plans);
  const retours = operations.filter((operation) => getPartPartie(operation, tires) < 1);
  for (let n = 1; ; n++) {
    const jour = getJour(n === 1 ? prochaine : addWorkingDaysToDate(getEcheance(prochaine, frequence, n), 0));
    // It is asked for before what comes on the same day. What waits for a price has no day.
    const tardives = retours.filter(({ datePrevComptaFCP: fin }) => !fin || getJour(fin) >= jour);
    const disponible = getDisponibleTire({ ...programme, dateProchaineExecution: jour }, plans, operations, tardives);
    if (!tardives.length || disponible > CENTS_PERDUS) return { jour: n === 1 ? prochaine : jour, disponible };
    if (tardives.every(({ datePrevComptaFCP: fin }) => !fin)) return { disponible: 0 };
  }
}

/**
 * Regular withdrawals, as far as they can go on. Those that are asked for on one day come in their order: the last ones find
 * what the others have left.
 */
export const limiterProgrammes = (
  programmes: readonly RachatProgramme[],
  plans: readonly Plan[],
  operations: readonly Operation[] | undefined,
) =>
  programmes.reduce<ProgrammeLimite[]>(
    (premiers, programme) => [...premiers, limiterProgramme(programme, plans, operations, premiers)],
    [],
  );

/**
 * Other orders may take some of what a regular withdrawal was to draw on: that goes on until nothing is left. While these are
 * not known, nobody can tell what is.
 */
function limiterProgramme(
  programme: RachatProgramme,
  plans: readonly Plan[],
  operations: readonly Operation[] | undefined,
  premiers: readonly ProgrammeLimite[],
): ProgrammeLimite {
  const { montant, montantRestant, dateProchaineExecution, nombreOccurrencesDemande } = programme;
  if (!operations || !getTires(programme, plans).length) {
    return { ...programme, prochainMontant: Math.min(montant, montantRestant) };
  }
  const tenu = getDisponibleTire(programme, plans, operations);
  const { jour, disponible } = getProchain(programme, plans, operations);
  const memeJour = premiers.filter(
    ({ dateProchaineExecution: autre }) => jour && autre && getJour(autre) === getJour(jour),
  );
  const laisse = getReste(
    jour ? disponible : tenu,
    memeJour.filter((autre) => isPartage(programme, [autre], plans)).map((autre) => autre.prochainMontant),
  );
  const isAssez = !!nombreOccurrencesDemande && montantRestant <= tenu;
  const restant = laisse > CENTS_PERDUS ? (isAssez ? montantRestant : tenu) : 0;
  return {
    ...programme,
    dateProchaineExecution: jour,
    isEnAttente: !!dateProchaineExecution && !jour,
    montantRestant: restant,
    nombreOccurrencesDemande: isAssez ? nombreOccurrencesDemande : undefined,
    prochainMontant: restant && Math.min(montant, restant, laisse),
  };
}

/** Whether another regular withdrawal draws on the same money: nobody knows then when it will be used up. */
export const isPartage = (programme: Tirage, autres: readonly Tirage[], plans: readonly Plan[]): boolean => {
  const tires = getTires(programme, plans);
  return autres.some((autre) => autre !== programme && getTires(autre, plans).some((plan) => tires.includes(plan)));
};
