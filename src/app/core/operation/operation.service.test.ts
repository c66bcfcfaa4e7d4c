import { readFileSync } from 'node:fs';
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { API_CONFIG } from '@vek/calls';
import { expect, test } from 'vitest';
import { OperationService, STATUTS_EN_COURS } from './';

test('the orders of the home are asked for early at the addresses at which it asks', () => {
  const api = { provide: API_CONFIG, useValue: { url: '' } };
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting(), api] });
  const operations = TestBed.inject(OperationService);
  operations.getToutesOperations({ statut: STATUTS_EN_COURS, limit: 100 }).subscribe();
  operations.getPaiementsComptabilises().subscribe();
  const asked = TestBed.inject(HttpTestingController).match(() => true);
  const early = readFileSync('src/shell/start.js', 'utf8').replaceAll('%2C', ',');
  const others = asked.filter(({ request }) => !early.includes(`get('${request.urlWithParams.replace('/api/', '')}')`));
  expect([asked.length, others]).toEqual([2, []]);
});
