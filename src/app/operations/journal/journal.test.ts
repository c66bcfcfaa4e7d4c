import { type Evenement, getDocument, getDonnees } from '@app/core/operation';
import { type Observable, of, Subject, throwError } from 'rxjs';
import { expect, test } from 'vitest';
import { getAvancement, getIdOperation, getIdSuivi, getProgrammation } from './evenements';
import { joindre } from '../jours';
import { ListePaginee } from './liste-paginee';

type Ligne = [id: string, date: string];

const dateOf = ([, date]: Ligne) => date;
const pages = (...answers: Observable<Ligne[]>[]) => {
  const asked: number[] = [];
  const load = (page: number) => {
    asked.push(page);
    return answers.shift()!;
  };
  return { asked, source: { load, dateOf, idOf: ([id]: Ligne) => id } };
};
const shown = (liste: ListePaginee<Ligne>) =>
  liste.jours().map(({ jour, elements }) => `${jour.slice(-2)}: ${elements.map(([id]) => id).join()}`);

test('a day over two pages keeps one heading, a complete one stays as it is, and nothing without a day is lost', () => {
  const premiere = joindre<Ligne>(
    [],
    [
      ['a', '2026-05-04T23:50:00Z'],
      ['b', '2026-05-03T00:10:00Z'],
    ],
    dateOf,
  );
  const suite = joindre(
    premiere,
    [
      ['c', '2026-05-03T00:05:00Z'],
      ['d', 'bientôt'],
    ],
    dateOf,
  );
  expect(suite.map(({ jour, elements }) => [jour, elements.length])).toEqual([
    ['2026-05-04', 1],
    ['2026-05-03', 2],
    ['', 1],
  ]);
  expect(suite[0]).toBe(premiere[0]);
});

test('a page that failed is asked again, one that comes twice shows once, one without news is the last', () => {
  const { asked, source } = pages(
    of([['a', '2026-05-04']]),
    throwError(() => new Error()),
    of([
      ['a', '2026-05-04'],
      ['b', '2026-05-03'],
    ]),
    of([]),
  );
  const liste = new ListePaginee<Ligne>();
  liste.ouvrir(source);
  liste.load();
  expect(liste.etat()).toBe('echec');
  liste.load();
  liste.load();
  expect(asked).toEqual([0, 1, 1, 2]);
  expect(shown(liste)).toEqual(['04: a', '03: b']);
  expect(liste.etat()).toBe('fin');
});

test('a back end that answers the same page for ever is not asked for ever', () => {
  const page: Ligne[] = [['a', '2026-05-04']];
  const liste = new ListePaginee<Ligne>();
  liste.ouvrir(pages(of(page), of(page)).source);
  expect(liste.etat()).toBe('suite');
  liste.load();
  expect(liste.etat()).toBe('fin');
});

test('the answer to an earlier choice is not shown under the later one', () => {
  const lente = new Subject<Ligne[]>();
  const liste = new ListePaginee<Ligne>();
  liste.ouvrir(pages(lente).source);
  liste.ouvrir(pages(of([['b', '2026-05-03']])).source);
  lente.next([['a', '2026-05-04']]);
  expect(shown(liste)).toEqual(['03: b']);
});

const evenement = (changes: Partial<Evenement>): Evenement => ({
  id: '1',
  categoriePortail: 'OPERATION',
  creDate: '2026-05-04',
  codeProduit: 'EVT',
  ...changes,
});

test("a contract's order is followed under its line, and not its documents", () => {
  const ordre = { entiteDeclenchement: 'OPERATION_PER', idEntiteDeclenchement: '7001/9' };
  expect(getIdSuivi(evenement(ordre))).toBe('7001/9');
  expect(getIdSuivi(evenement({ ...ordre, categoriePortail: 'DOC_AVO' }))).toBeUndefined();
});

test('an event leads to its operation, whichever side names it', () => {
  const rattache = { entiteRattachement: 'OPERATION_IND', idEntiteRattachement: '7' };
  expect(getIdOperation(evenement({ entiteDeclenchement: 'OPERATION_PROG', ...rattache }))).toBe('7');
  expect(getIdOperation(evenement({ categoriePortail: 'NOTIFICATION', ...rattache }))).toBeUndefined();
  const programmee = { entiteDeclenchement: 'OPERATION_PROG', idEntiteRattachement: '8' };
  expect(getProgrammation(evenement({ ...programmee, natureEntite: 'VVP' }))).toEqual({ id: '8', type: 'versement' });
  expect(getProgrammation(evenement(programmee))).toBeUndefined();
  const sienne = {
    entiteDeclenchement: 'OPERATION_IND',
    entiteRattachement: 'OPERATION_PROG',
    idEntiteRattachement: '8',
  };
  expect(getProgrammation(evenement({ ...sienne, idEntiteDeclenchement: '7', natureEntite: 'VVP' }))).toBeUndefined();
});

test.each([
  [
    { categoriePortail: 'DOC_FISC', idRU: '9', urlRU: 'ifu.pdf' },
    { id: '9', nom: 'ifu.pdf', cle: 'EVT' },
  ],
  [
    {
      categoriePortail: 'DOC_RDC',
      entiteDeclenchement: 'RELEVE_UNITAIRE',
      idEntiteDeclenchement: '3',
      data: '{"EDI_TYPE_RELEVE":"ANNUEL"}',
    },
    { id: '3', nom: 'ANNUEL', cle: 'ANNUEL' },
  ],
  [{ categoriePortail: 'MISE_A_JOUR_DOC', idRU: '9' }, undefined],
])('the document of %j', (changes, expected) => expect(getDocument(evenement(changes))).toEqual(expected));

test('a text that is no object names nothing', () => {
  expect(['{', 'null', '', undefined, '{"A":1}'].map((data) => getDonnees(evenement({ data })))).toEqual([
    {},
    {},
    {},
    {},
    { A: 1 },
  ]);
});

test.each([
  ['2026-05-10', 40],
  ['2026-04-01', 0],
  ['2026-06-30', 100],
])('a form is on its way on %s by %s percent', (jour, avance) => {
  expect(getAvancement('2026-05-06', '2026-05-16', Date.parse(jour))).toBe(avance);
  expect(getAvancement('2026-05-06', '2026-05-06', Date.parse(jour))).toBe(100);
});
