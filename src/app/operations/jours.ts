import { getJour } from '@app/core/utils/dates';

/** The events of one day; the day is empty where nobody can tell it. */
export interface Jour<T> {
  jour: string;
  elements: T[];
}

/** Adds what a page brings. A day that goes on keeps its one heading; the other days stay the same objects. */
export function joindre<T>(jours: Jour<T>[], suite: T[], dateOf: (element: T) => string | undefined): Jour<T>[] {
  const joints = new Map(jours.map((jour) => [jour.jour, jour]));
  for (const element of suite) {
    const date = dateOf(element);
    const jour = date && !isNaN(Date.parse(date)) ? getJour(date) : '';
    joints.set(jour, { jour, elements: [...(joints.get(jour)?.elements ?? []), element] });
  }
  return [...joints.values()];
}
