import type { Operation, StatutOperation } from '../src/app/core/operation/operation.model.ts';
import { getAvance, setAvance } from './commun/jours.ts';
import type { Saver } from './commun/saver.ts';
import { deplacer, planOf } from './ordres/ordres.ts';
import { vivre } from './vie.ts';

/** Lets the days pass, one by one, until an operation has a state. */
export function attendre(saver: Saver, { idOpeInd }: Pick<Operation, 'idOpeInd'>, statut: StatutOperation): Operation {
  const operationOf = () => saver.operations!.find((autre) => autre.idOpeInd === idOpeInd)!;
  passerJusqua(saver, () => operationOf().statut === statut);
  return operationOf();
}

export function passerJusqua(saver: Saver, isVrai: () => boolean) {
  for (let jours = 0; !isVrai(); jours++) {
    if (jours > 400) throw new Error(`Not in 400 days: ${isVrai}`);
    passer(saver);
  }
}

export function passer(saver: Saver, jours = 1) {
  for (let i = 0; i < jours; i++) {
    setAvance(getAvance() + 1);
    vivre(saver);
  }
}

/** Carries out at today's prices what orders have still to do. */
export function conclure(saver: Saver) {
  for (const { mouvements, gestion } of Object.values(saver.ordres ?? {})) {
    for (const mouvement of mouvements) {
      const plan = planOf(saver, mouvement.idDispositif);
      deplacer(plan.avoirs, mouvement);
      if (gestion) plan.gestion = gestion;
    }
  }
  saver.ordres = {};
}
