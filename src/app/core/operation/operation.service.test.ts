import { readFileSync } from 'node:fs';
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { API_CONFIG } from '@vek/calls';
import { expect, test, vi } from 'vitest';
import { type Operation, OperationService, STATUTS_EN_COURS } from './';
import { isLimitePassee } from './lettres';

const creer = () => {
  const api = { provide: API_CONFIG, useValue: { url: '' } };
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting(), api] });
  return TestBed.inject(OperationService);
};

test('the orders of the home are asked for early at the addresses at which it asks', () => {
  const operations = creer();
  operations.getToutesOperations({ statut: STATUTS_EN_COURS, limit: 100 }).subscribe();
  operations.getDerniersPaiements().subscribe();
  const asked = TestBed.inject(HttpTestingController).match(() => true);
  const adresses = asked.map(({ request }) => request.urlWithParams.replace('/api/', ''));
  const early = readFileSync('src/shell/start.js', 'utf8').replaceAll('%2C', ',');
  expect(adresses).toHaveLength(2);
  expect(
    adresses.filter((adresse) => !early.includes(`get('${adresse}')`)),
    'missing in start.js',
  ).toEqual([]);
});

test('withdrawals under way are two calls, however many were ever made', () => {
  let trouvees: string[] = [];
  creer()
    .getOperationsEnCours('retrait')
    .subscribe(({ operations }) => (trouvees = operations.map(({ idOpeInd }) => idOpeInd)));
  const demandes = TestBed.inject(HttpTestingController).match(() => true);
  const passees = Array.from({ length: 49 }, (_, i) => ({ idOpeInd: `R${i}`, type: 'RACH_AE', statut: 'CPTA' }));
  const payee = { idOpeInd: 'S', type: 'SOUS', statut: 'CPTA', reglements: [{ type: 'VIROUT' }] };
  for (const demande of demandes) {
    const isPaye = demande.request.params.get('statut') === 'CPTA,ANNULE';
    const operationsIndividuelles = isPaye
      ? [...passees, payee]
      : [{ idOpeInd: 'V', type: 'RACH_AE', statut: 'VALIDE' }];
    demande.flush({ operationsIndividuelles });
  }
  expect([demandes.length, trouvees]).toEqual([2, ['V', ...passees.map(({ idOpeInd }) => idOpeInd)]]);
  TestBed.inject(HttpTestingController).verify();
});

test.each([
  ['is open, says the back end', '2026-03-19', ['L'], false],
  ['is closed there too', '2026-03-19', [], true],
  ['closed long ago', '2026-03-01', undefined, true],
])('a letter that has closed by the clock of this device %s', (_, dateLimiteRetourBO, ouvertes, isPassee) => {
  vi.useFakeTimers({ now: new Date('2026-03-20T10:00:00Z') });
  const lettre = { idOpeInd: 'L', type: 'SOUS', casDeGestion: 'INT', operationCollective: { dateLimiteRetourBO } };
  let lue: Operation | undefined;
  creer()
    .getOperation('L')
    .subscribe((operation) => (lue = operation));
  const http = TestBed.inject(HttpTestingController);
  http.expectOne('/api/operation/L').flush(lettre);
  if (ouvertes)
    http
      .expectOne('/api/individu/bulletinsOptions')
      .flush({ operationsIndividuelles: ouvertes.map((idOpeInd) => ({ ...lettre, idOpeInd })) });
  http.verify();
  expect(isLimitePassee(lue!)).toBe(isPassee);
  vi.useRealTimers();
});
