import { type Creneau, type DemiJournee } from './rendez-vous.service';
import { getJour } from '@app/core/utils/dates';

export interface ChoixCreneau {
  /** "yyyy-MM-dd". */
  jour: string;
  numCreneau: DemiJournee;
}

/** A day with the halves that can be had. */
export interface JourLibre {
  jour: string;
  libres: readonly [matin: boolean, apresMidi: boolean];
}

export const isMeme = (a?: ChoixCreneau, b?: ChoixCreneau) => a?.jour === b?.jour && a?.numCreneau === b?.numCreneau;

/** The days in the order of the back end. A half that it does not name is not free, nor is the one already booked. */
export function getCalendrier(creneaux: readonly Creneau[], reserve?: ChoixCreneau): JourLibre[] {
  const isLibre = (jour: string, numCreneau: DemiJournee) =>
    !isMeme({ jour, numCreneau }, reserve) &&
    creneaux.some(
      (creneau) =>
        getJour(creneau.dateRdv) === jour &&
        creneau.numCreneau === numCreneau &&
        creneau.nbRdvPossible > creneau.nbRdvPris,
    );
  const jours = new Set(creneaux.map(({ dateRdv }) => getJour(dateRdv)));
  return [...jours].map((jour) => ({ jour, libres: [isLibre(jour, 0), isLibre(jour, 1)] }));
}
