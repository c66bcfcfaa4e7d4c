/*
 * Checks small helpers that have nothing in common but this file: versions, savings classes,
 * capitals in forms, alert bodies and the recycling of funds. The clock and the environment are
 * put back after each test, since the last ones change both.
 */
import { FormControl, FormGroup } from '@angular/forms';
import { afterEach, expect, test, vi } from 'vitest';
import { splitAlerteBody } from './alertes';
import { isFondRecyclage } from './dispositifs';
import { transformInputToUpperCase } from './forms';
import { getIndividuCategory } from './tagging';
import { appToUpdate, compareVersion } from './versions';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

// Only parts that both versions have as numbers count: `2.0` equals `2.0.1`, and `1.x.3` is older
// than `1.2.4` because 3 is below 4.
test.each([
  ['1.10.0', '1.9.9', 1],
  ['1.9.9', '1.10.0', -1],
  ['2.0', '2.0.1', 0],
  ['2.0.1', '2.0', 0],
  ['1.x.3', '1.2.4', -1],
])('version %s against %s: %i', (a, b, order) => {
  expect(compareVersion(a, b)).toBe(order);
  expect(appToUpdate(a, b)).toBe(order === -1);
});

// The upper bound belongs to its class: 2000 is still of class 2, a cent more is of class 3.
test.each([
  [0, 1],
  [2000, 2],
  [2000.01, 3],
  [150_000, 6],
  [150_000.01, 7],
  [NaN, 1],
])('savings of %d are of class %i', (total, category) => {
  expect(getIndividuCategory(total)).toBe(category);
});

test('a form turns its texts into capitals, for those who listen too, and leaves files alone', () => {
  const files = [new File([], 'rib.pdf')];
  const form = new FormGroup({ iban: new FormControl(''), files: new FormControl(files) });
  const heard: unknown[] = [];
  form.valueChanges.subscribe((value) => transformInputToUpperCase(value, form));
  // This listener subscribes after the one that changes the form, and must still hear the
  // capitals.
  form.valueChanges.subscribe(({ iban }) => heard.push(iban));
  form.controls.iban.setValue('fr76');
  expect(form.value).toEqual({ iban: 'FR76', files });
  expect(heard).toContain('FR76');
});

test('an alert keeps its title apart and its documents at the back end', () => {
  const html = `<div><h2 class="c-card--title">Titre &amp; co</h2><div>Texte</div>
    <a class="pdf" href="/public/doc/1">Lire</a><img src="/public/resource/a.png?idTc=3"><img></div>`;
  const site = { url: 'https://exemple.fr', idTc: '3' };
  const { title, body } = splitAlerteBody(html, { title: 'Autre' }, site);
  expect(title).toBe('Titre & co');
  expect(body.match(/Texte/g)).toHaveLength(1);
  // The link gets the host, `idTc` and a category, while the image below keeps its address.
  expect(body).toContain('href="https://exemple.fr/public/doc/1?idTc=3&amp;categorie=ALERTES"');
  expect(body).toContain('src="/public/resource/a.png?idTc=3"');
  expect(splitAlerteBody('Texte seul', { title: 'Autre' }, site)).toEqual({ title: 'Autre', body: 'Texte seul' });
});

// Calendar days count, not instants: the window opens at midnight UTC, which is 20:00 on 14 June
// in Martinique, yet 23:30 that evening is still outside. The last day counts to its end.
test.each([
  ['Europe/Paris', '2027-06-30T00:30', true],
  ['Europe/Paris', '2027-06-30T23:30', true],
  ['Europe/Paris', '2027-07-01T00:30', false],
  ['America/Martinique', '2027-06-30T23:30', true],
  ['America/Martinique', '2027-06-14T23:30', false],
])('in %s on %s a fund is being recycled: %s', (zone, now, expected) => {
  // The zone must be set before the date is built, because a time without an offset is read as
  // local.
  vi.stubEnv('TZ', zone);
  vi.useFakeTimers({ now: new Date(now) });
  const window = { dateDebutTrtII: '2027-06-15T00:00:00.000Z', dateFinTrtII: '2027-06-30T00:00:00.000Z' };
  expect(isFondRecyclage({ ...window, modeTraitementII: 'GEL_OST' })).toBe(expected);
  expect(isFondRecyclage({ ...window, modeTraitementII: 'AUTRE' })).toBe(false);
});
