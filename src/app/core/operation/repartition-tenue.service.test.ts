import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { firstValueFrom, of, throwError } from 'rxjs';
import { expect, test } from 'vitest';
import { type Operation } from './operation.model';
import { OperationService } from './operation.service';
import { RepartitionTenueService } from './repartition-tenue.service';

const PLANS = [
  { idDispositif: 'P1', codeDispositifMetier: 'PER', positionsSalarieFondsDto: [] },
  { idDispositif: 'P2', codeDispositifMetier: 'PER', positionsSalarieFondsDto: [] },
  { idDispositif: 'E', codeDispositifMetier: 'PEE', positionsSalarieFondsDto: [] },
];
const vendue = (vers: string) => {
  const vente = { indicateurArbitrage: 'Source', idDispositif: vers, montantNet: 100, dateVlReel: '2026-12-23' };
  const achat = { indicateurArbitrage: 'Cible', idDispositif: vers, montantNet: 100 };
  return of([{ type: 'ARB', statut: 'VALIDE', instructions: [vente, achat] } as Operation]);
};

test.each([
  ['while nothing changes funds', of([]), true],
  ['while another plan gets money', vendue('E'), true],
  ['not while money is on its way to it', vendue('P1'), false],
  ['nor to another pocket of it', vendue('P2'), false],
  ['nor where nobody knows', throwError(() => new Error()), false],
])('what a plan holds tells how it is shared out %s', async (_, enCours, attendu) => {
  TestBed.configureTestingModule({
    providers: [
      { provide: Store, useValue: { selectSignal: () => signal(PLANS) } },
      { provide: OperationService, useValue: { getEnCours: () => enCours } },
    ],
  });
  const service = TestBed.inject(RepartitionTenueService);
  await firstValueFrom(service.load());
  expect(service.isConnue([{ idDispositif: 'P1' }])).toBe(attendu);
});
