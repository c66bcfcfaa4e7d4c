import { type Plan } from '../dispositifs/dispositifs.model';
import { CENTS_PERDUS } from '../operation/parts-demandees';
import { type Operation } from '../operation/operation.model';
import { type InstructionRachat, type RachatProgramme } from './rachat.model';
import { getDisponibleTire, getTires } from './reste-programme';
import { getReste, getSomme } from '../utils/money';

/** A withdrawal may leave nothing to regular ones, which end then: all of them, or some, as a text's key. */
export function getArret(
  lignes: readonly Pick<InstructionRachat, 'idDispositif' | 'avoirs' | 'montant'>[],
  programmes: readonly RachatProgramme[],
  plans: readonly Plan[],
  operations: readonly Operation[],
): string | undefined {
  const arretes = programmes.filter((programme) => {
    const tires = getTires(programme, plans);
    const prises = lignes.filter(
      ({ avoirs, idDispositif }) => avoirs === 'DISPO' && tires.some((plan) => plan.idDispositif === idDispositif),
    );
    const pris = getSomme(prises.map(({ montant }) => montant));
    return pris > 0 && getReste(getDisponibleTire(programme, plans, operations), [pris]) <= CENTS_PERDUS;
  });
  if (!arretes.length) return undefined;
  return `ui.component.effet.arret${arretes.length < programmes.length ? '_partie' : ''}`;
}
