import { type Plan } from '../dispositifs/dispositifs.model';
import { getJour } from '../utils/dates';
import { valoriser } from '../utils/money';
import { getGenre } from './genres';
import { type Instruction, type Operation } from './operation.model';

type PlanTenu = Pick<Plan, 'idDispositif' | 'positionsSalarieFondsDto'>;
type Ordres = readonly Pick<Operation, 'instructions'>[];

/** What will leave the plans. Money that moves between funds is counted once, and no more once it is sold. */
export const getInstructionsSortantes = (operations: Ordres): Instruction[] =>
  operations
    .flatMap(({ instructions = [] }) => instructions)
    .filter(
      ({ indicateurArbitrage, statut, dateVlReel }) =>
        indicateurArbitrage !== 'Cible' && statut !== 'ANNULE' && !dateVlReel,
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

/** What of the money that is available today such orders will take. Until they are carried out, it is still in the plans. */
export function getDisponibleDemande(
  operations: readonly Operation[],
  plans: readonly PlanTenu[],
  today: Date,
): number {
  const jour = getJour(today);
  const ordres = operations
    .filter(
      (operation) => ['retrait', 'arbitrage'].includes(getGenre(operation).ordre ?? '') && operation.statut !== 'CPTA',
    )
    .map((operation) => ({
      ...operation,
      instructions: operation.instructions?.filter(({ dateEcheance }) =>
        dateEcheance ? getJour(dateEcheance) <= jour : operation.typeAvoirs === 'DISPO',
      ),
    }));
  return getMontantEnCours(ordres, plans);
}
