import { jour, jourOuvre } from './jours.ts';

/** The funds of the demo, with today's value of a part. */
export interface FondsCatalogue {
  id: string;
  libelle: string;
  vl: number;
  /** Decimals of the parts; 0 stands for four. */
  precisionParts: number;
  /** 1 to 7; 0 when it is not told. */
  SRRI: number;
  periodiciteVl: string;
  /** Yearly performance over one and five years, in percent. */
  performances: [number, number];
}

const fonds = (
  id: string,
  libelle: string,
  vl: number,
  precisionParts: number,
  SRRI: number,
  performances: FondsCatalogue['performances'],
  periodiciteVl = 'quotidien',
): FondsCatalogue => ({ id, libelle, vl, precisionParts, SRRI, periodiciteVl, performances });

export const FONDS = new Map(
  [
    fonds('101', 'Monétaire', 24.318, 4, 1, [2.9, 1.1]),
    fonds('102', 'Obligations Europe', 31.47, 4, 2, [3.2, 0.4]),
    fonds('103', 'Solidaire Équilibre', 42.156, 4, 3, [5.6, 3.1]),
    fonds('104', 'Actions Monde', 87.92, 4, 5, [14.2, 10.6]),
    fonds('105', 'Actions Europe Durables', 63.05, 4, 4, [9.4, 6.3]),
    fonds('106', 'Actionnariat du Lac', 9.84, 3, 7, [-4.8, 5.9], 'hebdomadaire'),
    fonds('107', 'Horizon Sérénité', 18.203, 4, 2, [3.0, 1.2]),
    fonds('108', 'Horizon Croissance', 55.611, 4, 5, [12.7, 9.0]),
    fonds('109', 'Fonds en euros', 1, 2, 0, [2.6, 1.9]),
  ].map((fond) => [fond.id, fond]),
);

/** More funds than anyone can read, for measuring. No plan offers them. */
export const FONDS_NOMBREUX = new Map(
  Array.from({ length: 600 }, (_, i) =>
    fonds(`N${i}`, `Fonds n°\u00a0${i + 1}`, 10 + i, 4, 1 + (i % 7), [(i % 19) - 5, (i % 11) - 2]),
  ).map((fond) => [fond.id, fond]),
);

/** Money lent to the employer: held, never on offer. */
export const COMPTES_BLOQUES = new Map([['CCB1', fonds('CCB1', 'Compte bloqué CCB', 1, 2, 0, [2, 2])]]);

export function fondsOf(id: string): FondsCatalogue {
  const fond = FONDS.get(id) ?? COMPTES_BLOQUES.get(id) ?? FONDS_NOMBREUX.get(id);
  if (!fond) throw new Error(`No fund ${id}`);
  return fond;
}

/** The next day on which a fund has a price, and the day on which an order placed then is settled. */
export function prochaineVl(id: string, depuis = jour()) {
  const attente = fondsOf(id).periodiciteVl === 'quotidien' ? 1 : 5;
  return { execution: jourOuvre(depuis, attente), denouement: jourOuvre(depuis, attente + 2) };
}
