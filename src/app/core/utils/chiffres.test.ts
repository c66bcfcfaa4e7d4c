import { expect, test } from 'vitest';
import { isEmail } from '../individu/coordonnee';
import { lireChiffres, lireIdentifiant, lireVisible } from './chiffres';

/** As a phone's contacts hand it out. */
const copie = (texte: string) => `\u202a${texte}\u202c`;

test('what is typed or copied is read as it is seen', () => {
  expect(lireVisible(copie('+33 1 98 76 54 32'))).toBe('+33 1 98 76 54 32');
  expect(lireVisible('٠١٢٣٤٥٦٧٨٩ ۰۱۲۳۴۵۶۷۸۹')).toBe('0123456789 0123456789');
  expect(lireChiffres('٧۵ ٠٠١')).toBe('75001');
  expect(lireIdentifiant(copie('1234 5678'))).toBe('12345678');
  expect(isEmail(copie('sean.o’connor@exemple.fr'))).toBe(true);
});
