import { BrowserPlatformLocation, PlatformLocation } from '@angular/common';
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router, withHashLocation } from '@angular/router';
import { beforeEach, expect, test } from 'vitest';
import { commeQuittee } from './page-quittee';
import { getPageAvant, retenirPagesAvant } from './pages-avant';

@Component({ template: '' })
class PageComponent {}

let router: Router;
const revenir = () => {
  const avant = getPageAvant();
  return router.navigateByUrl(avant, commeQuittee(avant));
};
/** The pages to which the way back leads, up to the home. */
async function remonter() {
  const pages = [];
  do {
    await revenir();
    pages.push(router.url);
  } while (router.url !== '/dashboard' && pages.length < 9);
  return pages;
}

beforeEach(async () => {
  history.replaceState(null, '');
  const providers = [
    provideRouter([{ path: '**', component: PageComponent }], withHashLocation()),
    { provide: PlatformLocation, useClass: BrowserPlatformLocation },
  ];
  TestBed.configureTestingModule({ providers });
  router = TestBed.inject(Router);
  retenirPagesAvant(router);
});

test.each([
  [
    ['/dashboard', '/plan', '/fonds'],
    ['/plan', '/dashboard'],
  ],
  // A page that was open before drops nothing but its own place.
  [
    ['/dashboard', '/plan', '/fonds', '/plan'],
    ['/fonds', '/dashboard'],
  ],
  [
    ['/dashboard', '/plan', '/fonds', '/plan', '/outil'],
    ['/plan', '/fonds', '/dashboard'],
  ],
  // Who comes by a link of another site, or from a login.
  [['/plan'], ['/dashboard']],
  [['/connexion', '/plan'], ['/dashboard']],
])('from %j the way back leads to %j', async (pages, retours) => {
  for (const page of pages) await router.navigateByUrl(page);
  expect(await remonter()).toEqual(retours);
});
