import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { expect, test } from 'vitest';
import { Chemin } from './chemin';

@Component({ template: '' })
class PageComponent {}

const plans = signal(['PEE', 'PER é']);

async function ouvrir(page: string) {
  TestBed.configureTestingModule({ providers: [provideRouter([{ path: '**', component: PageComponent }])] });
  const router = TestBed.inject(Router);
  await router.navigateByUrl(page);
  const chemin = TestBed.runInInjectionContext(
    () =>
      new Chemin(
        () => [
          ['/flux'],
          plans().map((plan) => `/flux/fonds/${plan}`),
          plans().length > 1 ? ['/flux/compte'] : [],
          ['/flux/recap'],
        ],
        () => '/accueil',
      ),
  );
  return { chemin, router };
}

const lire = ({ chemin }: Awaited<ReturnType<typeof ouvrir>>) => [chemin.numero(), chemin.total(), chemin.retour()];

test.each([
  ['/flux', 1, '/accueil', '/flux/fonds/PEE'],
  ['/flux/fonds/PEE?edition=1', 2, '/flux', '/flux/fonds/PER é'],
  ['/flux/fonds/PER é', 2, '/flux/fonds/PEE', '/flux/compte'],
  ['/flux/recap', 4, '/flux/compte', '/flux/recap'],
  ['/flux/passee', 4, '/flux/recap', '/flux/recap'],
])('%s is step %i of 4, between %s and %s', async (page, numero, retour, suivante) => {
  plans.set(['PEE', 'PER é']);
  const flux = await ouvrir(page);
  expect(lire(flux)).toEqual([numero, 4, retour]);
  await flux.chemin.avancer();
  expect(decodeURI(flux.router.url)).toBe(suivante);
});

test.each([
  ['PEE?usage=bloquer', 'PEE?usage=placer'],
  ['PEE', 'PEE?usage=placer'],
])('%s and %s are two pages', async (...pages) => {
  plans.set(pages);
  const flux = await ouvrir('/flux/fonds/PEE?usage=placer');
  expect(lire(flux)).toEqual([2, 4, `/flux/fonds/${pages[0]}`]);
  await flux.chemin.avancer();
  expect(flux.router.url).toBe('/flux/compte');
});

test('an answer that spares pages changes neither the number of steps nor the place', async () => {
  plans.set(['PEE', 'PER é']);
  const flux = await ouvrir('/flux/fonds/PEE');
  plans.set(['PEE']);
  expect(lire(flux)).toEqual([2, 4, '/flux']);
  await flux.chemin.avancer();
  expect(lire(flux)).toEqual([4, 4, '/flux/fonds/PEE']);
});

test('a page that makes its own answer known keeps its place while it is open', async () => {
  plans.set(['PEE', 'PER é']);
  const flux = await ouvrir('/flux/compte');
  expect(lire(flux)).toEqual([3, 4, '/flux/fonds/PER é']);
  plans.set(['PEE']);
  expect(lire(flux)).toEqual([3, 4, '/flux/fonds/PEE']);
  await flux.chemin.avancer();
  expect(flux.router.url).toBe('/flux/recap');
  expect(lire(flux)).toEqual([4, 4, '/flux/fonds/PEE']);
});
