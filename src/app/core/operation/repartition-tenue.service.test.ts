import { HttpClient } from '@angular/common/http';
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { API_CONFIG } from '@vek/calls';
import { of, throwError } from 'rxjs';
import { expect, test } from 'vitest';
import { RepartitionTenueService } from './repartition-tenue.service';

const PLANS = [
  { idDispositif: 'P1', codeDispositifMetier: 'PER', positionsSalarieFondsDto: [] },
  { idDispositif: 'P2', codeDispositifMetier: 'PER', positionsSalarieFondsDto: [] },
  { idDispositif: 'E', codeDispositifMetier: 'PEE', positionsSalarieFondsDto: [] },
];
const deplacee = (vers: string, dateVlReel?: string, type = 'ARB') => {
  const vente = { indicateurArbitrage: 'Source', idDispositif: vers, montantNet: 100, dateVlReel };
  const achat = { indicateurArbitrage: 'Cible', idDispositif: vers, montantNet: 100 };
  return of({ operationsIndividuelles: [{ type, statut: 'VALIDE', instructions: [vente, achat] }] });
};

test.each([
  ['while nothing changes funds', of({ operationsIndividuelles: [] }), true],
  ['while another plan gets money', deplacee('E', '2026-12-23'), true],
  ['while the answer to a letter waits for its deadline', deplacee('P1', undefined, 'ECHLEG'), true],
  ['not while money is on its way to it', deplacee('P1', '2026-12-23'), false],
  ['nor to another pocket of it', deplacee('P2', '2026-12-23'), false],
  ['nor once some of it is to be sold', deplacee('P1'), false],
  ['nor where nobody knows', throwError(() => new Error()), false],
])('what a plan holds tells how it is shared out %s', (_, enCours, attendu) => {
  // The plans may come after the orders.
  const plans = signal<typeof PLANS | undefined>(undefined);
  TestBed.configureTestingModule({
    providers: [
      { provide: Store, useValue: { selectSignal: () => plans } },
      { provide: HttpClient, useValue: { get: () => enCours } },
      { provide: API_CONFIG, useValue: { url: '' } },
    ],
  });
  const service = TestBed.inject(RepartitionTenueService);
  service.load();
  plans.set(PLANS);
  expect(service.isConnue([{ idDispositif: 'P1' }])).toBe(attendu);
});
