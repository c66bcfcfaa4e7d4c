import { type Plan } from '../dispositifs/dispositifs.model';
import { getDisponibilites } from '../dispositifs/echeances';
import { isQuotidien } from '../fonds/fonds.model';
import { addDaysToDate, addWorkingDaysToDate, getJour, getLatest, getPrixAttendu } from '../utils/dates';
import { getRepartition, getReste, getSomme, valoriser } from '../utils/money';
import { isComptabilisee } from './chronologie';
import { getGenre } from './genres';
import { getLimite } from './lettres';
import { type EcheanceLegale, type Instruction, type Operation } from './operation.model';

type PlanTenu = Pick<Plan, 'idDispositif' | 'positionsSalarieFondsDto'>;
/** What rounding leaves of several amounts is nothing. */
export const CENTS_PERDUS = 0.05;

type Ordres = readonly Pick<Operation, 'instructions' | 'typeAvoirs'>[];

/** What will leave the plans. Money that moves between funds is counted once, and no more once it is sold. */
export const getInstructionsSortantes = (operations: Ordres): Instruction[] =>
  operations
    .flatMap(({ instructions = [] }) => instructions)
    .filter(
      ({ indicateurArbitrage, statut, dateVlReel }) =>
        indicateurArbitrage !== 'Cible' && statut !== 'ANNULE' && !dateVlReel,
    );

/** Of these, what takes money that is available on a day: it may fall due on that very day. */
export const getInstructionsDisponibles = (operations: Ordres, aujourdhui: Date): Instruction[] =>
  operations.flatMap((operation) =>
    getInstructionsSortantes([operation]).filter(({ dateEcheance }) =>
      dateEcheance ? getJour(dateEcheance) <= getJour(aujourdhui) : operation.typeAvoirs === 'DISPO',
    ),
  );

/** The amount that pending operations hold, at the price of the holdings. */
export function getMontantEnCours(operations: Ordres, plans: readonly PlanTenu[]): number {
  return valoriser(
    getInstructionsSortantes(operations).map(({ idDispositif, idFonds, nombreDeParts, derniereVl }) => {
      const plan = plans.find((autre) => autre.idDispositif === idDispositif);
      const position = plan?.positionsSalarieFondsDto.find((fonds) => fonds.idFonds === idFonds);
      return { nombreDeParts, derniereVl: position?.nbParts ? position.mtBrut / position.nbParts : derniereVl };
    }),
  );
}

/** What of the money of these plans that is available today such orders will take. Until they are carried out, it is still there. */
export function getDisponibleDemande(
  operations: readonly Operation[],
  plans: readonly PlanTenu[],
  today: Date,
): number {
  const isDemande = (id?: string) => plans.some(({ idDispositif }) => idDispositif === id);
  const attendues = operations.filter(({ statut }) => statut !== 'CPTA');
  const ordres = attendues.filter((operation) => ['retrait', 'arbitrage'].includes(getGenre(operation).ordre ?? ''));
  const instructions = getInstructionsDisponibles(ordres, today).filter(({ idDispositif }) => isDemande(idDispositif));
  const echues = attendues.filter((operation) => getGenre(operation).lettre === 'echeance');
  return getSomme([
    getMontantEnCours([{ instructions }], plans),
    ...echues.map((echue) => getEchuDemande(echue, plans, today)),
  ]);
}

/** What the answer to its letter takes of money that has fallen due, at today's price: some of the parts that it is about. */
function getEchuDemande(operation: Operation, plans: readonly PlanTenu[], today: Date): number {
  const { operationCollective: collective, montantBrutReinvesti, montantBrutArbitre, montantBrutRegle } = operation;
  const { nbPartsSource = 0, montantSource = 0 } = operation.specifiqueEcheanceLegale ?? ({} as EcheanceLegale);
  const siens = plans.filter(({ idDispositif }) => idDispositif === collective?.idDispositif1);
  const tenu = getDisponibilites([{ listeDispositifsDto: siens }])
    .find(({ quand }) => quand === 'maintenant')
    ?.fonds.find(({ libelleFonds }) => libelleFonds === collective?.libelleFonds1);
  if (!montantSource || !tenu) return 0;
  const prix = tenu.mtBrut / tenu.nbParts;
  // No record tells their sale. It follows the deadline, and from then on the plan may hold less than all of them.
  const limite = getLimite(operation);
  const isVendu =
    !!limite &&
    isQuotidien(getPeriodicite(siens, tenu.idFonds)) &&
    getJour(addWorkingDaysToDate(addDaysToDate(limite, 1), 2)) <= getJour(today);
  if (isVendu || (nbPartsSource - tenu.nbParts) * prix > CENTS_PERDUS) return 0;
  const demande = getSomme([montantBrutReinvesti, montantBrutArbitre, montantBrutRegle]);
  return (demande / montantSource) * nbPartsSource * prix;
}

const getPeriodicite = (plans: readonly PlanTenu[], id: string) =>
  plans.flatMap(({ positionsSalarieFondsDto }) => positionsSalarieFondsDto).find(({ idFonds }) => idFonds === id)
    ?.periodiciteVlFonds;

/** Money that no plan holds, and the last day whose price counts where it goes. */
export interface Vendu {
  montant: number;
  jour?: string;
  /** Some of it is placed before. */
  isEnPlusieurs?: boolean;
}

/** What switches have sold, and not bought with yet; of some plans, what these will get of it. */
export function getVendu(
  operations: readonly Operation[],
  plans?: readonly Pick<Plan, 'idDispositif'>[],
): Vendu | undefined {
  const achats = operations
    .filter((operation) => getGenre(operation).ordre === 'arbitrage' && !isComptabilisee(operation))
    .flatMap(({ instructions = [] }) => {
      const faites = instructions.filter(({ statut, dateVlReel }) => statut !== 'ANNULE' && dateVlReel);
      const sommeOf = (sens: Instruction['indicateurArbitrage']) =>
        getSomme(faites.filter((une) => une.indicateurArbitrage === sens).map(({ montantNet }) => Number(montantNet)));
      const attendues = instructions.filter(
        (une) => une.indicateurArbitrage === 'Cible' && une.statut !== 'ANNULE' && !une.dateVlReel,
      );
      const montants = getRepartition(
        getReste(sommeOf('Source'), [sommeOf('Cible')]),
        attendues.map(({ montantNet }) => Number(montantNet)),
      );
      return attendues.map((achat, i) => ({ ...achat, montant: montants[i] }));
    })
    .filter(({ montant }) => montant > 0)
    .filter(({ idDispositif: id }) => !plans || plans.some(({ idDispositif }) => idDispositif === id));
  const jours = achats.map(({ dateVlExecution }) => getPrixAttendu(dateVlExecution));
  if (!achats.length) return undefined;
  return {
    montant: getSomme(achats.map(({ montant }) => montant)),
    jour: jours.every(Boolean) ? getLatest(jours) : undefined,
    isEnPlusieurs: new Set(jours).size > 1,
  };
}
