import { randomUUID } from 'node:crypto';
import { jour } from '../commun/jours.ts';
import type { Saver } from '../commun/saver.ts';

const OUVERT = { sousStatut: 'LIEN_ENVOYE', priorite: 'RACHAT' };

/** The calls that a saver may book, or has booked: one from the beginning. */
export const rendezVousOf = (saver: Saver) => (saver.rendezVous ??= { '123': { ...OUVERT } });

/** Answers the id that a link names. */
export function ouvrirRendezVous(saver: Saver): string {
  const id = randomUUID();
  rendezVousOf(saver)[id] = { ...OUVERT };
  return id;
}

/** The day after it a call is over. */
export function finirRendezVous({ rendezVous = {} }: Saver) {
  for (const un of Object.values(rendezVous)) {
    if (un.sousStatut === 'EN_ATTENTE' && un.jourRdv && un.jourRdv.slice(0, 10) < jour()) un.sousStatut = 'TERMINE';
  }
}
