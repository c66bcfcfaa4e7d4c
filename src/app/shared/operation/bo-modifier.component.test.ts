import { HttpErrorResponse } from '@angular/common/http';
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { MAT_DIALOG_DATA } from '@angular/material/dialog';
import { provideRouter, Router } from '@angular/router';
import { OffreLettreService } from '@app/core/operation/offre-lettre.service';
import { ToastService } from '@app/core/app/toast.service';
import { OperationService } from '@app/core/operation';
import { Store } from '@ngxs/store';
import { of, Subject, throwError } from 'rxjs';
import { beforeEach, expect, test, vi } from 'vitest';
import { Dialogs } from '../dialog/dialogs';
import { textesParCle } from '../texte/lexivo.testing';
import { BoModifierComponent } from './bo-modifier.component';
import { SuitesService } from './suites.service';

@Component({ template: '' })
class PageComponent {}

const putRemiseEnCours = vi.fn();
/** As the back end holds it before the call, and after. */
const getOperation = vi.fn();
const operation = (statut: string) => of({ idOpeInd: '7', statut });
const getOperationsConcomitantes = vi.fn(() => of([]));
const showSnackBar = vi.fn();

const DROITS = ['bulletinOptions.modifier', 'individuOperation.valider'];

async function open(casDeGestion?: string, permissions = DROITS) {
  const data = casDeGestion ? { currentDetail: { idOpeInd: '7', idEnt: '501', casDeGestion } } : { idOp: '7' };
  TestBed.configureTestingModule({
    providers: [
      provideRouter(['prime/:id', 'amed/:id', 'transfert-cet/:id'].map((path) => ({ path, component: PageComponent }))),
      textesParCle,
      { provide: MAT_DIALOG_DATA, useValue: data },
      { provide: Dialogs, useValue: { closeAll: () => Promise.resolve() } },
      { provide: OffreLettreService, useValue: { getOffre: () => of({ dispositifs: [] }) } },
      { provide: ToastService, useValue: { showSnackBar, oublierEchec: () => undefined } },
      { provide: SuitesService, useValue: { load: () => of({}), getSuites: () => [] } },
      { provide: OperationService, useValue: { putRemiseEnCours, getOperation, getOperationsConcomitantes } },
      {
        provide: Store,
        useValue: {
          dispatch: () => of(undefined),
          selectSignal: () => () => [],
          selectSnapshot: () => ({ permissions }),
        },
      },
    ],
  });
  const fixture = TestBed.createComponent(BoModifierComponent);
  await fixture.whenStable();
  const page: HTMLElement = fixture.nativeElement;
  return {
    page,
    async confirm() {
      page.querySelector<HTMLButtonElement>('.bouton--fort')!.click();
      await fixture.whenStable();
    },
  };
}

beforeEach(() => {
  vi.clearAllMocks();
  putRemiseEnCours.mockReturnValue(of({}));
  getOperation.mockReset().mockReturnValue(operation('FIN_SAISIE'));
});

test.each([
  ['INT', '/prime/7', undefined, 1],
  ['ECHLEG', '/amed/7', 'echeanceLegale', 0],
  ['VVENT', '/transfert-cet/7', undefined, 0],
])('a form of kind %s is opened again, then its flow', async (casDeGestion, url, cas, concomitantes) => {
  const { confirm } = await open(casDeGestion);
  await confirm();
  expect(putRemiseEnCours).toHaveBeenCalledWith('7', cas);
  expect(TestBed.inject(Router).url).toBe(url);
  expect(showSnackBar.mock.lastCall?.[0]).toContain('tard.efface');
  expect(getOperationsConcomitantes).toHaveBeenCalledTimes(concomitantes);
});

test.each<[string, number, string, string, string]>([
  ['deleted although its answer was lost', 500, 'EN_COURS', '/prime/7', ''],
  ['perhaps deleted', 500, 'FIN_SAISIE', '/', 'erreur.inconnu'],
  ['still there', 409, 'FIN_SAISIE', '/', 'erreur.refus'],
])('a choice is %s', async (_, status, apres, url, erreur) => {
  getOperation.mockReturnValue(operation(apres));
  putRemiseEnCours.mockReturnValue(throwError(() => new HttpErrorResponse({ status })));
  const { page, confirm } = await open('INT');
  await confirm();
  await vi.waitFor(() => expect(TestBed.inject(Router).url).toBe(url));
  expect(page.querySelector('[role=alert]')?.textContent ?? '').toContain(erreur);
});

test('a choice whose details are on their way is not offered before they say what can be done with it', async () => {
  const detail = new Subject<object>();
  getOperation.mockReturnValueOnce(throwError(() => new Error('down'))).mockReturnValueOnce(detail);
  const { page } = await open();
  expect(page.querySelector('[role=alert]')!.textContent).toContain('erreur.chargement');
  [...page.querySelectorAll('button')].find(({ textContent }) => textContent.includes('reessayer'))!.click();
  await vi.waitFor(() => expect(page.querySelector('[aria-busy]')).toBeTruthy());
  expect(page.querySelector('.bouton--fort')).toBeNull();
  detail.next({ idOpeInd: '7', casDeGestion: 'INT', statut: 'FIN_SAISIE' });
  detail.complete();
  await vi.waitFor(() => expect(page.querySelector('.bouton--fort')!.textContent).toContain('effac'));
});

test('nothing is deleted where no other choice can be made', async () => {
  const { confirm } = await open('VVP');
  await confirm();
  expect(putRemiseEnCours).not.toHaveBeenCalled();
});

test.each(DROITS)('an advisor with no other right than %s deletes no choice', async (droit) => {
  const { page } = await open('INT', [droit]);
  expect(page.querySelector<HTMLButtonElement>('.bouton--fort')!.disabled).toBe(true);
});
