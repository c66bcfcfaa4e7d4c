import { TestBed } from '@angular/core/testing';
import { provideStore, Store } from '@ngxs/store';
import { of } from 'rxjs';
import { expect, test } from 'vitest';
import { ClearGraphePilote, GraphePilotePERRequest } from './graphe-pilote.actions';
import { GraphePiloteService } from '@app/core/fonds/graphe-pilote.service';
import { GraphePiloteState } from './graphe-pilote.state';

test('the grids of one retirement contract do not stay for the next', () => {
  TestBed.configureTestingModule({
    providers: [
      provideStore([GraphePiloteState]),
      { provide: GraphePiloteService, useValue: { getGraphPilotePer: () => of({ compartiments: [] }) } },
    ],
  });
  const store = TestBed.inject(Store);
  store.dispatch(new GraphePilotePERRequest({ id: '1', numAffilie: '2' }));
  expect(store.selectSnapshot(GraphePiloteState.graphePilotePER)).toBeDefined();
  store.dispatch(new ClearGraphePilote());
  expect(store.selectSnapshot(GraphePiloteState.graphePilotePER)).toBeUndefined();
});
