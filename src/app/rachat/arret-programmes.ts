import { type Plan } from '@app/core/dispositifs/dispositifs.model';
import { CENTS_PERDUS } from '@app/core/operation/parts-demandees';
import { type Operation } from '@app/core/operation/operation.model';
import { type RachatProgramme } from '@app/core/rachat/rachat.model';
import { getDisponibleTire, getTires } from '@app/core/rachat/reste-programme';
import { getReste, getSomme } from '@app/core/utils/money';
import { type LigneRachat } from './ordre';

/** A withdrawal may leave nothing to regular ones, which end then: all of them, or some, as a text's key. */
export function getArret(
  lignes: readonly Pick<LigneRachat, 'idDispositif' | 'avoirs' | 'montant'>[],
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
  return `rachat#ui.page.rachat.recap.arret${arretes.length < programmes.length ? '_partie' : ''}`;
}
