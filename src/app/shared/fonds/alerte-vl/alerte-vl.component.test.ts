import { TestBed } from '@angular/core/testing';
import { type AlerteFonds, AlerteService } from '@app/core/alerte';
import { Envois, type Issue } from '@app/core/envoi';
import { Store } from '@ngxs/store';
import { NEVER, type Observable, of, throwError } from 'rxjs';
import { expect, test } from 'vitest';
import { textesParCle } from '../../texte/lexivo.testing';
import { AlerteVlComponent } from './alerte-vl.component';
import { AppProvider } from '@app/core/app/app.provider';
import { EDITIONS } from '@app/core/config';
import { ConfigProvider } from '@app/core/config/config.provider';

async function open(getAlertesFonds: () => Observable<AlerteFonds[]> = () => of([]), issue?: Partial<Issue<object>>) {
  TestBed.configureTestingModule({
    providers: [
      textesParCle,
      { provide: AppProvider, useValue: { showSnackBar: () => undefined } },
      { provide: ConfigProvider, useValue: { edition: EDITIONS.kor } },
      { provide: AlerteService, useValue: { getAlertesFonds, saveAlertesFonds: () => NEVER } },
      { provide: Envois, useValue: { envoyer: async () => issue } },
      {
        provide: Store,
        useValue: {
          selectSnapshot: () => ({ permissions: ['individuOperation.valider'] }),
          selectSignal: () => () => 'fr-FR',
        },
      },
    ],
  });
  const fixture = TestBed.createComponent(AlerteVlComponent);
  const page: HTMLElement = fixture.nativeElement;
  const field = () => page.querySelector<HTMLInputElement>('#vlDepasse');
  return {
    field,
    async show(idFonds: string) {
      fixture.componentRef.setInput('fond', { idFonds, vl: 10 });
      await fixture.whenStable();
    },
    async type(value: string) {
      field()!.value = value;
      field()!.dispatchEvent(new Event('input'));
      field()!.dispatchEvent(new Event('blur'));
      await fixture.whenStable();
    },
    async press() {
      page.querySelector('button')!.click();
      await fixture.whenStable();
    },
  };
}

test('a threshold being typed stays when the plans are loaded again, not when the fund changes', async () => {
  const alerte = await open();
  await alerte.show('A');
  await alerte.type('12');
  await alerte.show('A');
  expect(alerte.field()!.value).toBe('12,00');
  await alerte.show('B');
  expect(alerte.field()!.value).toBe('');
});

test.each([
  ['accepte', '11,00'],
  ['refuse', '12,00'],
  ['inconnu', '12,00'],
] as const)('after a threshold was sent and is "%s", the field shows %s', async (etat, montre) => {
  const tenue: AlerteFonds = { idFonds: 'A', type: 'VL', sens: 'PLAFOND', valeur: '11' };
  const lectures = [of([]), throwError(() => new Error('offline')), of([tenue])];
  const alerte = await open(() => lectures.shift()!, { etat });
  await alerte.show('A');
  await alerte.type('12');
  await alerte.press();
  // The alerts can't be read anew at once.
  await expect.poll(alerte.field).toBeNull();
  await alerte.press();
  expect(alerte.field()!.value).toBe(montre);
});
