import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';
import { Store } from '@ngxs/store';
import { EMPTY, NEVER, type Observable, of, throwError } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { textesParCle } from '../../texte/lexivo.testing';
import { SecurisationOperationComponent } from './securisation-operation.component';

test.each<[string, Observable<unknown>, unknown[]]>([
  ['an answer', of('reçu'), [{ etat: 'accepte', reponse: 'reçu' }]],
  ['an end without answer', EMPTY, [{ etat: 'inconnu' }]],
  ['a wrong code', throwError(() => new HttpErrorResponse({ status: 403 })), []],
])('%s ends the wait', async (_case, answer, closed) => {
  const close = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      { provide: MatDialogRef, useValue: { close } },
      {
        provide: MAT_DIALOG_DATA,
        useValue: { confirmation: { numeroOperation: 1 }, submit: () => answer, left$: NEVER },
      },
      { provide: Store, useValue: { selectSnapshot: () => undefined } },
      textesParCle,
    ],
  });
  const fixture = TestBed.createComponent(SecurisationOperationComponent);
  await fixture.whenStable();
  const page: HTMLElement = fixture.nativeElement;
  const code = page.querySelector('input')!;
  code.value = '123456';
  code.dispatchEvent(new Event('input'));
  await fixture.whenStable();
  page.querySelector<HTMLElement>('.bouton--fort')!.click();
  await fixture.whenStable();
  expect(close.mock.calls.flat()).toEqual(closed);
  expect(!!page.querySelector('[role=alert]')).toBe(!closed.length);
});
