import { expect, test } from 'vitest';
import { getDroits } from './droits';

const COMPLET = { civilite: 'Madame', nom: 'Martin', prenom: 'Camille', idAdressePrincipale: '1' };
const SANS_CIVILITE = { ...COMPLET, civilite: '' };

test.each([
  [COMPLET, undefined, 'SORTI', ['naissance']],
  [SANS_CIVILITE, undefined, 'SORTI', ['aCompleter']],
  [SANS_CIVILITE, undefined, 'PRESENT', ['naissance']],
  [SANS_CIVILITE, 'Y', 'PRESENT', ['parEmployeur', 'naissance']],
  [SANS_CIVILITE, 'Y', 'SORTI', ['aCompleter', 'etatCivil']],
  [SANS_CIVILITE, 'Y', 'RETRAITE', ['etatCivil', 'naissance']],
  [SANS_CIVILITE, 'N', 'PRESENT', ['aCompleter', 'etatCivil']],
  [COMPLET, 'N', 'PRESENT', ['etatCivil', 'naissance']],
  [{ ...COMPLET, idAdressePrincipale: undefined }, 'N', undefined, ['sansAdresse', 'etatCivil']],
])('%j with the word %s, %s at the employer: %j', (identite, deuxPapiers, statut, attendus) => {
  const droits = Object.entries(getDroits(identite, deuxPapiers, statut)).flatMap(([nom, vrai]) => (vrai ? nom : []));
  expect(droits).toEqual(attendus);
});
