import { TestBed } from '@angular/core/testing';
import { provideStore, Store } from '@ngxs/store';
import { of, Subject } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { type Individu } from '../individu/individu.model';
import { IndividuSuccess } from '../individu/individu.actions';
import { IndividuState } from '../individu/individu.state';
import { IndividuService } from '../individu/individu.service';
import { NewDispositifRequest } from './dispositifs.actions';
import { type Plan } from './dispositifs.model';
import { DispositifsService } from './dispositifs.service';
import { DispositifsState } from './dispositifs.state';

const plan = (idDispositif: string) => [{ idDispositif } as Plan];

test.each(['before', 'after'])(
  'plans that left before the saver was known are not shown beside a robo-advice, come they %s it is known',
  (moment) => {
    const answers: Record<string, Subject<Plan[]>> = {};
    const getDispositifs = ({ idEntDivEp = '' }) => (answers[idEntDivEp] = new Subject());
    TestBed.configureTestingModule({
      providers: [
        provideStore([IndividuState, DispositifsState]),
        { provide: IndividuService, useValue: {} },
        { provide: DispositifsService, useValue: { getDispositifs, getProjetsDivep: () => new Subject() } },
      ],
    });
    const store = TestBed.inject(Store);
    const shown = () => store.selectSnapshot(DispositifsState.allDispositifs);

    store.dispatch(new NewDispositifRequest());
    if (moment === 'before') answers[''].next(plan('sans'));
    store.dispatch(new IndividuSuccess({ idEntDivEp: '7' } as Individu));
    store.dispatch(new NewDispositifRequest());
    if (moment === 'after') answers[''].next(plan('sans'));
    expect(shown()).toBeUndefined();
    answers['7'].next(plan('avec'));
    expect(shown()).toEqual(plan('avec'));
  },
);

test('plans that are loaded anew come with what became of their robo-advice', () => {
  const getProjetsDivep = vi.fn(() => of([]));
  TestBed.configureTestingModule({
    providers: [
      provideStore([IndividuState, DispositifsState]),
      { provide: IndividuService, useValue: {} },
      { provide: DispositifsService, useValue: { getDispositifs: () => of([]), getProjetsDivep } },
    ],
  });
  const store = TestBed.inject(Store);
  store.dispatch(new NewDispositifRequest());
  store.dispatch(new NewDispositifRequest());
  expect(getProjetsDivep).toHaveBeenCalledOnce();
  store.dispatch(new NewDispositifRequest(true));
  expect(getProjetsDivep).toHaveBeenCalledTimes(2);
});
