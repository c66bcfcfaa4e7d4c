/*
 * Lets a saver see, move and cancel calls with customer service. The slots are computed afresh
 * from today's date for each request, and a move is checked against that same computation, so the
 * page cannot book a slot outside it. Bookings do not alter the slot counts.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify';
import type { Creneau, DemandeRdv } from '../../src/app/aide/rendez-vous/rendez-vous.service.ts';
import { jour, joursOuvresApres, minuit } from '../commun/jours.ts';
import { modifier } from '../commun/modifier.ts';
import { Refus, trouve } from '../commun/refus.ts';
import { saverOf } from '../commun/saver.ts';
import { rendezVousOf } from '../courrier/rendez-vous.ts';

/** The next five working days; the second has no room in the morning. */
function getCreneaux(): Creneau[] {
  const jours: string[] = [];
  // Each day is the working day after the previous one, starting from today, so today itself is
  // not offered.
  while (jours.length < 5) jours.push(joursOuvresApres(jours.at(-1) ?? jour(), 1));
  // Two slots a day make ten. The second day's slot 0 has 4 of 4 places taken; the others have 1
  // of 4.
  return jours.flatMap((jourRdv, i) =>
    ([0, 1] as const).map((numCreneau) => ({
      dateRdv: minuit(jourRdv),
      numCreneau,
      nbRdvPossible: 4,
      nbRdvPris: i === 1 && numCreneau === 0 ? 4 : 1,
    })),
  );
}

/** Calls that customer service makes when the saver has time. */
export function rendezVousCalls(app: FastifyInstance) {
  type ParId = FastifyRequest<{ Params: { id: string }; Body: DemandeRdv }>;

  app.get<{ Querystring: { id: string } }>('/api/rdv', (request) => {
    const found = rendezVousOf(saverOf(request))[request.query.id];
    return found ? [found] : [];
  });
  app.get('/api/rdv/disponibilites', getCreneaux);
  app.put('/api/modifierRdv/:id', (request: ParId) => {
    const rendezVous = trouve(rendezVousOf(saverOf(request))[request.params.id], 'Rendez-vous inconnu');
    if (rendezVous.sousStatut === 'ANNULE')
      throw new Refus(422, 'Ce rendez-vous est annulé.', 'This appointment has been cancelled.');
    const { date, numCreneau } = request.body;
    // Turns 05/03/2025 into 2025-03-05 and gives it the same form as the slots, since they are
    // compared as text.
    const jourRdv = minuit(date.split('/').reverse().join('-'));
    const creneau = getCreneaux().find((c) => c.dateRdv === jourRdv && c.numCreneau === numCreneau);
    // A slot that is full or no longer offered is a normal answer, not an error.
    if (!creneau || creneau.nbRdvPris >= creneau.nbRdvPossible) return { success: false };
    modifier(rendezVous, { sousStatut: 'EN_ATTENTE', jourRdv, numeroCreneau: numCreneau });
    return { success: true };
  });
  app.delete('/api/deleteRdv/:id', (request: ParId) => {
    // The appointment stays in place with a new status, which is what makes a later move end in
    // the refusal above.
    trouve(rendezVousOf(saverOf(request))[request.params.id], 'Rendez-vous inconnu').sousStatut = 'ANNULE';
    return {};
  });
}
