import { TestBed } from '@angular/core/testing';
import { FluxState } from '@app/core/flux/flux.state';
import { type Operation } from '@app/core/operation';
import { provideStore, Store } from '@ngxs/store';
import { expect, test } from 'vitest';
import { ChoixEffaces } from './choix-effaces';

test('erased answers are kept by letter, and are no order that was begun', () => {
  TestBed.configureTestingModule({ providers: [provideStore([FluxState])] });
  const effaces = TestBed.inject(ChoixEffaces);
  for (const [idOpeInd, montant] of [
    ['A', 300],
    ['B', 200],
  ] as const)
    effaces.noter({ idOpeInd, reglements: [{ type: 'VIROUT', montant }] } as Operation);
  expect(['A', 'B', 'C'].map((id) => effaces.lire(id).recu)).toEqual([300, 200, 0]);
  const gardes = Object.values(TestBed.inject(Store).selectSnapshot(FluxState.tous));
  expect(gardes.filter((flux) => flux?.id && !flux.isLaisse)).toEqual([]);
});
