import { type Operation } from '@app/core/operation/operation.model';
import { expect, test } from 'vitest';
import { getEnjeuJours } from './jours';

const ACCUEIL = 'transfert-cet#ui.page.transfert.accueil.';
const CHOISIS = 'transfert-cet#transfert-cet.choisis';
const AJOUTES = 'transfert-cet#transfert-cet.choix.abondement';

test.each([
  ['EN_COURS', 10, 2, 10, `${ACCUEIL}jours_transferables_rtt`, { [`${ACCUEIL}issus`]: 2 }],
  ['EN_COURS', 0, 2, 2, `${ACCUEIL}issus`, {}],
  ['EN_COURS', undefined, 2, undefined, `${ACCUEIL}jours_transferables_rtt`, { [`${ACCUEIL}issus`]: 2 }],
  ['ANNULE', 10, 2, 10, `${ACCUEIL}jours_transferes_rtt`, { [`${ACCUEIL}issus`]: 2 }],
  ['FIN_SAISIE', 5, 2, 7, CHOISIS, { [`${ACCUEIL}jours_transferes_rtt`]: 5, [AJOUTES]: 2 }],
  ['FIN_SAISIE', 0, 2, 2, CHOISIS, { [AJOUTES]: 2 }],
] as const)(
  'a letter that is %s, with %s days and %s of the employer',
  (statut, siens, abd, jours, libelle, autres) => {
    const operation: Partial<Operation> = {
      statut,
      casDeGestion: 'VVENT',
      operationCollective: {
        cadre: 'RTT',
        dateLimiteRetourBO: statut === 'ANNULE' ? '2020-01-01' : undefined,
      } as Operation['operationCollective'],
      ...(statut === 'FIN_SAISIE'
        ? { cetNbJoursSaisi: siens, cetNbJoursAbdSaisi: abd }
        : { cetNbJoursTransferables: siens, cetNbJoursTransferablesAbd: abd }),
    };
    const enjeu = getEnjeuJours(operation as Operation);
    const lignes = enjeu.lignes.flatMap(({ key, valeur }) => (valeur === undefined ? [] : [[key, valeur]]));
    expect({ ...enjeu, lignes: Object.fromEntries(lignes) }).toEqual({ jours, libelle, lignes: autres });
  },
);
