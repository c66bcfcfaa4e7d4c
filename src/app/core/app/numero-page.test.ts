import { BrowserPlatformLocation, PlatformLocation } from '@angular/common';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router, withRouterConfig } from '@angular/router';
import { expect, test } from 'vitest';
import { getNumeroPage } from './numero-page';

test('the router still numbers the pages that it opens', async () => {
  TestBed.configureTestingModule({
    providers: [
      provideRouter(
        [{ path: '**', children: [] }],
        withRouterConfig({ onSameUrlNavigation: 'reload', canceledNavigationResolution: 'computed' }),
      ),
      { provide: PlatformLocation, useClass: BrowserPlatformLocation },
    ],
  });
  const numeros: number[] = [];
  for (const page of ['/versement', '/rachat', '/arbitrage']) {
    await TestBed.inject(Router).navigateByUrl(page);
    numeros.push(getNumeroPage());
  }
  expect(numeros).toEqual([1, 2, 3]);
});
