import { expect, test } from 'vitest';
import { getCategories } from './categories';

const document = (idDocument: string, categorie: string, ...contrats: string[]) => ({
  idDocument,
  categorie,
  contrats,
  nomFichier: '',
  titre: '',
});

test.each([
  [
    ['A', '10', '2'],
    ['2', '10', 'A'],
  ],
  [
    ['b', 'A'],
    ['A', 'b'],
  ],
])('the categories %j stand as %j', (codes, ordre) => {
  const documents = codes.map((code, i) => document(String(i), code, '7001'));
  expect(getCategories(documents, '7001').map(({ categorie }) => categorie)).toEqual(ordre);
});

test('a contract shows its own documents, also those that it shares', () => {
  const documents = [document('1', 'A', '7001', '7002'), document('2', 'A', '7002'), document('3', 'A')];
  expect(getCategories(documents, '7001').flatMap((c) => c.documents.map((d) => d.idDocument))).toEqual(['1']);
  expect(getCategories(documents, '7002').flatMap((c) => c.documents.map((d) => d.idDocument))).toEqual(['1', '2']);
});
