import { expect, test } from 'vitest';
import { splitAlerteBody } from './texte-alerte';

test('an alert keeps its title apart and its documents at the back end', () => {
  const html = `<div><h2 class="c-card--title">Titre &amp; co</h2><div>Texte</div>
    <a class="pdf" href="/public/doc/1">Lire</a><img src="/public/resource/a.png?idTc=3"><img></div>`;
  const site = { url: 'https://exemple.fr', idTc: '3' };
  const { title, body } = splitAlerteBody(html, { title: 'Autre' }, site);
  expect(title).toBe('Titre & co');
  expect(body.match(/Texte/g)).toHaveLength(1);
  expect(body).toContain('href="https://exemple.fr/public/doc/1?idTc=3&amp;categorie=ALERTES"');
  expect(body).toContain('src="/public/resource/a.png?idTc=3"');
  expect(splitAlerteBody('Texte seul', { title: 'Autre' }, site)).toEqual({ title: 'Autre', body: 'Texte seul' });
});
