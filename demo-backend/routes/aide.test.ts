import { expect, test } from 'vitest';
import { QUESTIONS, type Theme, THEMES } from '../reglages/questions.ts';
import { createServer } from '../server.ts';

test.each([
  ['décès', /est décédé/],
  ['si je meurs', /si je meurs/],
  ['être rappelé', /rappelé/],
  ['quitter la France', /France/],
  ['rente', /^Une rente/],
  ['capital', /capital/],
  ['veuve', /^Mon mari/],
  ['participation', /participation/],
  ['retrait mensuel', /tous les mois/],
  ['mettre mon retrait en pause', /tous les mois/],
  ['comment changer mon mot de passe', /mot de passe/],
  ['procuration', /à ma place/],
  ['relevés', /relevés/],
  ['mariage', /événements/],
  ['je me pacse', /événements/],
  ['naissance', /événements/],
  ['invalidité', /événements/],
  ['je divorce', /^Je me sépare/],
  ['Je suis licencié', /chômage/],
  ['licenciement', /chômage/],
  ['je suis à la retraite', /retraite/],
  ['interressement', /intéressement/],
  ['apartement', /logement/],
])('the search for "%s" finds its answer first', async (q, name) => {
  const { app, demo } = await createServer();
  const headers = { 'x-quor-authorization': demo.openSession('12345678').token };
  const search = async (q: string) =>
    (await app.inject({ url: '/api/egain/kb/search', query: { q, portalId: 'vek' }, headers })).json();
  expect((await search(q))[0]).toMatchObject({ name: expect.stringMatching(name) });
  expect(await search('xyz')).toEqual([]);
});

test('each theme has its answers, and each answer that another leads to is there', () => {
  const feuilles = (theme: Theme): string[] =>
    theme.topicTree.length ? theme.topicTree.flatMap(feuilles) : [theme.topic.id];
  expect(THEMES.flatMap(feuilles).sort()).toEqual([...new Set(QUESTIONS.map(({ theme }) => theme))].sort());
  const ids = QUESTIONS.map(({ id }) => id);
  expect(ids).toEqual(expect.arrayContaining(QUESTIONS.flatMap(({ voirAussi = [] }) => voirAussi)));
});
