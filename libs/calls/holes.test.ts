/*
 * Pins down how answers with gaps are read: nulls are removed in place, missing lists become empty
 * ones, and a number that is not finite throws.
 */
import { of } from 'rxjs';
import { expect, test } from 'vitest';
import { removeNulls, toList, withLists } from './holes';

test('null is what is absent, at every depth', () => {
  const answer = {
    nom: null,
    zero: 0,
    vide: '',
    non: false,
    packs: [null, { pieces: [{ id: '1' }, null], statut: null }],
    taux: [10, null, 20],
  };
  removeNulls(answer);
  expect(answer).toEqual({
    zero: 0,
    vide: '',
    non: false,
    packs: [{ pieces: [{ id: '1' }] }],
    // Each figure belongs to a date, and keeps its place.
    taux: [10, null, 20],
  });
  // `toEqual` takes an undefined member for an absent one; only the keys show that it was deleted.
  expect(Object.keys(answer)).not.toContain('nom');
});

test('an answer with a number that is none has failed', () => {
  // `JSON.parse` reads 1e400 as Infinity without complaint, so the check has to come afterwards.
  expect(() => removeNulls(JSON.parse('{"plans":[{"mtBrut":1e400}]}'))).toThrow('not finite');
});

// Each case reads a list held under a name, then an answer that should itself be the list, hence
// two empty lists.
test.each([[null], [{}], [{ demandes: undefined }]])('an answer %j has no requests', (answer) => {
  const read: unknown[] = [];
  of(answer as { demandes?: string[] } | null)
    .pipe(toList('demandes'))
    .subscribe((list) => read.push(list));
  of(null as string[] | null)
    .pipe(toList())
    .subscribe((list) => read.push(list));
  expect(read).toEqual([[], []]);
});

test('a record keeps the lists that it has', () => {
  const record: { a?: number[]; b?: number[] } = { a: [1] };
  expect(withLists(record, 'a', 'b')).toEqual({ a: [1], b: [] });
  expect(withLists<typeof record, 'a'>(null, 'a')).toEqual({ a: [] });
});
