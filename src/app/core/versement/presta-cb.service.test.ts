import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { expect, test } from 'vitest';
import { API_CONFIG } from '@vek/calls';
import { PerServices } from './per.service';
import { PrestaCbService } from './presta-cb.service';

/** The address that a call asks, and how its answer is read. */
function asked(call: () => { subscribe(): unknown }) {
  call().subscribe();
  const [{ request }] = TestBed.inject(HttpTestingController).match(() => true);
  return `${request.urlWithParams} ${request.responseType}`;
}

const setUp = () =>
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: API_CONFIG, useValue: { url: '', web: true } },
    ],
  });

test.each([
  { prestaCB: 'PAYBOX', tessaro: true, expected: '/api/paybox/payment/call/1%2F2/FR?web=true&email=a@b.fr text' },
  { prestaCB: 'ATOS', tessaro: true, expected: '/api/tessaro/payment/call/1%2F2/FR?web=true&email=a@b.fr json' },
  { prestaCB: 'ATOS', tessaro: false, expected: '/api/cb/1%2F2?web=true&email=a@b.fr text' },
])('the card form of $prestaCB, Tessaro $tessaro', ({ prestaCB, tessaro, expected }) => {
  setUp();
  const service = TestBed.inject(PrestaCbService);
  expect(asked(() => service.callPrestaCB('1/2', prestaCB, 'FR', 'a@b.fr', tessaro))).toBe(expected);
});

test('a payment into a retirement contract says only what is known', () => {
  const versement = { montantVersement: 1, codeTypeVersement: 'VVL', typeReglement: 'CHQIN' } as const;
  setUp();
  const per = TestBed.inject(PerServices);
  expect(asked(() => per.getTauxfrais('c', 'a'))).toBe('/api/individu/per/versement/c/a/frais json');
  expect(asked(() => per.postVersementPer(versement, 'c', 'a'))).toBe(
    '/api/individu/per/versement/c/a?deductible=O json',
  );
  expect(asked(() => per.postVersementPer(versement, 'c', 'a', { signe: true }))).toMatch(
    /dateSignature=\d{4}-.*Z json$/,
  );
});
