import { HttpErrorResponse } from '@angular/common/http';
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';
import { provideRouter, Router } from '@angular/router';
import { OperationService } from '@app/core/operation';
import { Store } from '@ngxs/store';
import { of, throwError } from 'rxjs';
import { beforeEach, expect, test, vi } from 'vitest';
import { textesParCle } from '../texte/lexivo.testing';
import { BoModifierComponent } from './bo-modifier.component';

@Component({ template: '' })
class PageComponent {}

const putRemiseEnCours = vi.fn();
const getOperationsConcomitantes = vi.fn(() => of([]));

async function open(casDeGestion: string) {
  TestBed.configureTestingModule({
    providers: [
      provideRouter(['prime/:id', 'amed/:id', 'transfert-cet/:id'].map((path) => ({ path, component: PageComponent }))),
      textesParCle,
      { provide: MAT_DIALOG_DATA, useValue: { currentDetail: { idOpeInd: '7', idEnt: '501', casDeGestion } } },
      { provide: MatDialogRef, useValue: { close: vi.fn() } },
      { provide: OperationService, useValue: { putRemiseEnCours, getOperationsConcomitantes } },
      {
        provide: Store,
        useValue: {
          dispatch: () => of(undefined),
          selectSignal: () => () => [],
          selectSnapshot: () => ({ permissions: ['bulletinOptions.modifier'] }),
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
  expect(getOperationsConcomitantes).toHaveBeenCalledTimes(concomitantes);
});

test('a refusal leaves the saver where the choice still stands', async () => {
  putRemiseEnCours.mockReturnValue(throwError(() => new HttpErrorResponse({ status: 500 })));
  const { page, confirm } = await open('INT');
  await confirm();
  expect(page.querySelector('[role=alert]')?.textContent).toContain('erreur.refus');
  expect(TestBed.inject(Router).url).toBe('/');
});

test('nothing is deleted where no other choice can be made', async () => {
  const { confirm } = await open('VVP');
  await confirm();
  expect(putRemiseEnCours).not.toHaveBeenCalled();
});
