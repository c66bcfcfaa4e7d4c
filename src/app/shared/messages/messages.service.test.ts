import { TestBed } from '@angular/core/testing';
import { type Alerte, AlerteService, AlerteUtilService, Categorie } from '@app/core/alerte';
import { UploadService } from '@app/core/documents/upload.service';
import { provideStore, Store } from '@ngxs/store';
import { BehaviorSubject, of } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { Dialogs } from '../dialog/dialogs';
import { MessagesService } from './messages.service';

function setup(agentCloneur = false, isOuvert = true) {
  const alerte = (id: string, categorie: Categorie) => ({ id, categorie }) as Alerte;
  const toutes = [alerte('1', Categorie.DASHBOARD_POPIN), alerte('2', Categorie.Main)];
  const alertes = { getAlertes: vi.fn(() => of(toutes)), eteindreAlerte: vi.fn(() => of({})) };
  const enCours$ = new BehaviorSubject(0);
  const charger = async () => undefined;
  TestBed.configureTestingModule({
    providers: [
      provideStore([]),
      { provide: AlerteService, useValue: alertes },
      { provide: AlerteUtilService, useValue: { transformAlertes: async (some: Alerte[]) => some } },
      { provide: UploadService, useValue: { enCours$ } },
      {
        provide: Dialogs,
        useValue: { charger, montrer: async (popin: Promise<unknown>) => !!(await popin) && isOuvert },
      },
    ],
  });
  const store = TestBed.inject(Store);
  vi.spyOn(store, 'selectSnapshot').mockReturnValue(agentCloneur);
  return { alertes, enCours$, messages: TestBed.inject(MessagesService) };
}

const PLACES = { popin: Categorie.DASHBOARD_POPIN, bandeau: Categorie.Main };

test('alerts are asked for once no papers are on their way, and stand in their places', async () => {
  const { alertes, enCours$, messages } = setup();
  enCours$.next(2);
  const loading = messages.load(PLACES);
  enCours$.next(1);
  expect(alertes.getAlertes).not.toHaveBeenCalled();
  enCours$.next(0);
  expect(alertes.getAlertes).toHaveBeenCalledExactlyOnceWith(Categorie.DASHBOARD_POPIN, Categorie.Main);
  expect(await loading).toMatchObject({ popin: [{ id: '1' }], bandeau: [{ id: '2' }] });
});

test.each([
  ['a saver has seen on the home screen', Categorie.DASHBOARD_POPIN, false, true, 1],
  ['a saver has seen in a flow', Categorie.RACHAT_ACCUEIL_POPIN, false, true, 1],
  ['an advisor has seen', Categorie.DASHBOARD_POPIN, true, true, 0],
  ['did not open before the saver went on, or closed with its page', Categorie.DASHBOARD_POPIN, false, false, 0],
])('what %s', async (_, categorie, agentCloneur, isOuvert, times) => {
  const { alertes, messages } = setup(agentCloneur, isOuvert);
  await messages.showPopin({ id: '1', categorie } as Alerte);
  expect(alertes.eteindreAlerte).toHaveBeenCalledTimes(times);
  expect((await messages.load(PLACES)).popin).toHaveLength(isOuvert ? 0 : 1);
});
