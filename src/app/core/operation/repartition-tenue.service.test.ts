import { HttpClient } from '@angular/common/http';
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { API_CONFIG } from '@vek/calls';
import { type Observable, of, throwError } from 'rxjs';
import { expect, test } from 'vitest';
import { type Plan } from '../dispositifs/dispositifs.model';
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

function lancer(enCours: Observable<unknown>) {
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
  return service;
}

test.each([
  ['while nothing changes funds', of({ operationsIndividuelles: [] }), true],
  ['while another plan gets money', deplacee('E', '2026-12-23'), true],
  ['while the answer to a letter waits for its deadline', deplacee('P1', undefined, 'ECHLEG'), true],
  ['not while money is on its way to it', deplacee('P1', '2026-12-23'), false],
  ['nor to another pocket of it', deplacee('P2', '2026-12-23'), false],
  ['nor once some of it is to be sold', deplacee('P1'), false],
  ['nor where nobody knows', throwError(() => new Error()), false],
])('what a plan holds tells how it is shared out %s', (_, enCours, attendu) => {
  const service = lancer(enCours);
  expect(service.isConnue([{ idDispositif: 'P1' }])).toBe(attendu);
});

test.each([
  ['a withdrawal', 'RACH_AE', undefined, [{ isRetrait: true, montant: 100 }]],
  ['a switch to another plan', 'ARB', 'E', [{ isRetrait: false, montant: 100 }]],
  ['no switch that keeps it there', 'ARB', 'P1', []],
])('money leaves a plan by %s', (_, type, vers, attendus) => {
  const vente = { idDispositif: 'P1', idFonds: 'A', nombreDeParts: 10, derniereVl: 10 };
  const instructions = vers
    ? [
        { ...vente, indicateurArbitrage: 'Source' },
        { idInstruction: '2', idDispositif: vers, indicateurArbitrage: 'Cible', montantNet: 100 },
      ]
    : [vente];
  const service = lancer(of({ operationsIndividuelles: [{ type, statut: 'FIN_SAISIE', instructions }] }));
  expect(service.getPartants(PLANS.slice(0, 1) as unknown as Plan[])).toEqual(attendus);
});
