import { randomUUID } from 'node:crypto';
import type { Alerte } from '../../src/app/core/alerte/alerte.model.ts';
import { fondsOf, getNomAnglais } from '../argent/fonds.ts';
import { jour, joursOuvresApres } from '../commun/jours.ts';
import { bilingue, enEuros } from '../commun/langue.ts';
import type { Saver } from '../commun/saver.ts';
import { raconter } from './journal.ts';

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

/** A price that passes the limit of an alert is told once, and the alert ends. */
export function prevenir(saver: Saver) {
  saver.alertesFonds = saver.alertesFonds?.filter(({ idFonds, type, sens, valeur }) => {
    const { libelle, vl } = fondsOf(idFonds);
    const [limite, isHaute] = [Number(valeur), sens === 'PLAFOND'];
    if (type !== 'VL' || !(isHaute ? vl > limite : vl < limite)) return true;
    annoncer(
      saver,
      joursOuvresApres(jour(), 5),
      bilingue(
        `${libelle}\u00a0: une part vaut ${enEuros(vl, 'fr-FR')}`,
        `${getNomAnglais(idFonds)}: a unit is worth ${enEuros(vl, 'en-GB')}`,
      ),
      bilingue(
        `<p>Vous vouliez le savoir ${isHaute ? 'au-dessus' : 'en dessous'} de ${enEuros(limite, 'fr-FR')}. Cette alerte est terminée.</p>`,
        `<p>You wanted to know when it went ${isHaute ? 'above' : 'below'} ${enEuros(limite, 'en-GB')}. This alert has ended.</p>`,
      ),
    );
    return false;
  });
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
