/*
 * Lists, shows and cancels a saver's operations, and pages through the events of the journal. Both
 * lists share the same filters, where a missing parameter lets everything through, but they count
 * pages differently. Operations pass through lireBulletin before they are filtered or shown, so
 * the list and the detail agree. Cancelling works on the saver that essayer hands over, and garder
 * follows once that is done.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify';
import type { Operation } from '../../src/app/core/operation/operation.model.ts';
import { saverOf } from '../commun/saver.ts';
import { isBulletin, rouvrir } from '../lettres/bulletins.ts';
import { lireBulletin } from '../lettres/reponses-bulletins.ts';
import { annuler, essayer, operationOf } from '../ordres/ordres.ts';

type ParId = FastifyRequest<{ Params: { id: string } }>;
type Query = Record<string, string | undefined>;

/** Whether a list asks for this value: it names values joined by commas, or nothing for all. */
const veut = (liste: string | undefined, valeur: string) => !liste || liste.split(',').includes(valeur);

/** Whether a date lies in the days of a query, which are written dd/MM/yyyy. */
function estEntre(date: string, { dtDebut, dtFin }: Query): boolean {
  // Both sides become yyyy-MM-dd, so comparing text compares dates: 31/12/2024 turns into
  // 2024-12-31. Both bounds are included. An empty date fails any start bound but passes when
  // there is just an end bound.
  const day = date.slice(0, 10);
  const toDay = (text: string) => text.split('/').reverse().join('-');
  return (!dtDebut || day >= toDay(dtDebut)) && (!dtFin || day <= toDay(dtFin));
}

/** What nobody has asked for has the day on which it was booked. */
const dateOf = ({ dateDeLaDemande, dateComptabilisation }: Operation) => dateDeLaDemande ?? dateComptabilisation ?? '';

/** The saver's operations, and the events of the journal. */
export function operationsCalls(app: FastifyInstance) {
  app.get<{ Querystring: Query }>('/api/individu/operations', (request) => {
    // Here offset counts operations, not pages. Without a limit, Infinity makes the slice run to
    // the end of the list.
    const { typeOI, statut, offset = 0, limit = Infinity } = request.query;
    const saver = saverOf(request);
    // The period is checked against the booking date first, while dateOf sorts by the request date
    // first. An operation asked for on 30 December and booked on 3 January is therefore found in
    // January, but sorted as of 30 December.
    const operations = (saver.operations ?? [])
      .map((operation) => lireBulletin(saver, operation))
      .filter(
        ({ type, statut: etat, dateComptabilisation, dateDeLaDemande }) =>
          veut(typeOI, type) &&
          veut(statut, etat) &&
          estEntre(dateComptabilisation ?? dateDeLaDemande ?? '', request.query),
      )
      .sort((a, b) => dateOf(b).localeCompare(dateOf(a)));
    return { operationsIndividuelles: operations.slice(Number(offset), Number(offset) + Number(limit)) };
  });

  app.get('/api/operation/:id', (request: ParId) => {
    const saver = saverOf(request);
    return lireBulletin(saver, operationOf(saver, request.params.id));
  });

  app.delete('/api/operation/:id', (request: ParId) => {
    // The operation is looked up again on the saver passed to the callback, so that the change
    // lands on that one.
    const { garder } = essayer(saverOf(request), (saver) => {
      const operation = operationOf(saver, request.params.id);
      if (isBulletin(operation)) rouvrir(saver, operation);
      else annuler(saver, operation);
    });
    garder();
    return {};
  });

  const PAR_PAGE = 20;
  app.get<{ Querystring: Query }>('/api/individu/evenements', (request) => {
    const { offset = 0, categoriePortail } = request.query;
    const evenementsDto = (saverOf(request).evenements ?? [])
      .filter((evenement) => veut(categoriePortail, evenement.categoriePortail))
      .filter(({ creDate }) => estEntre(creDate, request.query))
      .sort((a, b) => b.creDate.localeCompare(a.creDate));
    // Offset is a page number here: offset 2 starts at 40 and gives events 41 to 60.
    const debut = Number(offset) * PAR_PAGE;
    return { evenementsDto: evenementsDto.slice(debut, debut + PAR_PAGE) };
  });
}
