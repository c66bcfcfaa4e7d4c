import { randomUUID } from 'node:crypto';
import type { Alerte } from '../src/app/core/alerte/alerte.model.ts';
import { jour } from './jours.ts';
import { raconter } from './journal.ts';
import { bilingue } from './langue.ts';
import type { Saver } from './savers/saver.ts';

/** What the saver did not ask for on that day: news on the home, and letters. */

/** The id of news, before its last day. */
const NOUVELLE = 'nouvelle-';

export function oublierNouvelles(saver: Saver) {
  saver.alertes = saver.alertes?.filter(({ id = '' }) => !id.startsWith(NOUVELLE) || id >= NOUVELLE + jour());
}

/** The home tells it, up to a day. */
export function annoncer(saver: Saver, dernierJour: string, title: string, texte: string) {
  const annonce: Alerte = {
    id: `${NOUVELLE}${dernierJour}-${randomUUID()}`,
    code: 'INFO',
    codeMaquetteAlerte: 'LIBRE',
    categorie: 'DASHBOARD_ALERTE',
    type: 'INFO',
    title,
    body: texte,
  };
  saver.alertes = [annonce, ...(saver.alertes ?? [])];
}

/** A letter: a line of the journal with its document, in both languages. */
export function ecrire(saver: Saver, codeProduit: string, francais: string[], anglais: string[], data: object = {}) {
  const idRU = randomUUID();
  saver.documents = { ...saver.documents, [idRU]: bilingue(francais.join('\n'), anglais.join('\n')) };
  raconter(saver, codeProduit, undefined, {
    categoriePortail: 'DOC_AVO',
    data: JSON.stringify(data),
    idRU,
    urlRU: 'courrier.pdf',
  });
}
