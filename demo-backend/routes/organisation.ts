/*
 * Answers two kinds of lookup: settings that depend on the saver, and fixed lists of values that
 * are the same for everyone. The lists are built once, when the module loads, and requests just
 * read them. Their order numbers come from the position in the array, so moving an entry renumbers
 * it.
 */
import type { FastifyInstance } from 'fastify';
import type { Valeur } from '../../src/app/core/parametre/parametre.service.ts';
import { saverOf } from '../commun/saver.ts';
import { parametresOf } from '../reglages/parametres.ts';

/** `low`, `high` and `valeur` mean something else in each list. */
const LISTES: Record<string, Valeur[]> = {
  CRMS16_LIBOP_WEB: ['SOUS', 'RACH_AE', 'RACH_HE', 'ARB', 'OST', 'ECHLEG', 'TRSF'].map((nom) => ({ nom })),
  CRMS19_PERIODICITE_RENTE: ['Mensuelle', 'Trimestrielle', 'Semestrielle', 'Annuelle'].map((valeur, i) => ({
    nom: valeur[0],
    valeur,
    orderBy: i + 1,
  })),
  CRMS15_PROJET_DIVEP: [
    ['ES_RES_PRC', '2', '8'],
    ['ES_RET', '3', '40'],
    ['ES_MAR_PAC', '1', '5'],
    ['ES_RES_ARG', '1', '10'],
    ['ER_RES_PRC', '2', '8'],
    ['ER_RET', '3', '40'],
  ].map(([nom, low, high], i) => ({ nom, valeur: `divep#projet.${nom.toLowerCase()}`, low, high, orderBy: i + 1 })),
  CRMS5_PROFIL_RISQUE: [
    ['DIVEP-PRUDENT-1', 'Très prudent'],
    ['DIVEP-PRUDENT-2', 'Prudent'],
    ['DIVEP-EQUILIBRE', 'Équilibré'],
    ['DIVEP-DYNAMIQUE-1', 'Dynamique'],
    ['DIVEP-DYNAMIQUE-2', 'Très dynamique'],
  ].map(([nom, low], i) => ({ nom, low, high: 'DIVEP', orderBy: i + 1 })),
};

export function organisationCalls(app: FastifyInstance) {
  app.get<{ Querystring: { nom: string } }>('/api/organisation/:idTc/parametres', (request) => {
    const parametres = parametresOf(saverOf(request));
    // Names are separated by commas and answered in the order asked. A name without a setting is
    // left out rather than refused, so the reply can be shorter than the request.
    return {
      parametres: request.query.nom
        .split(',')
        .filter((nom) => nom in parametres)
        .map((nom) => ({ nom, valeur: parametres[nom] })),
    };
  });
  // An unknown type gets an empty object with a normal status, so a caller has to check that data
  // is there.
  app.get<{ Params: { type: string } }>('/api/parametre/listeValeurs/:type', ({ params }) =>
    params.type in LISTES ? { data: { listeValeursDto: LISTES[params.type] } } : {},
  );
}
