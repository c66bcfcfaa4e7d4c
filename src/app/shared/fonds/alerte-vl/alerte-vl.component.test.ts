import { TestBed } from '@angular/core/testing';
import { AlerteService } from '@app/core/alerte';
import { Store } from '@ngxs/store';
import { of } from 'rxjs';
import { expect, test } from 'vitest';
import { textesParCle } from '../../texte/lexivo.testing';
import { AlerteVlComponent } from './alerte-vl.component';
import { AppProvider } from '@app/core/app/app.provider';
import { EDITIONS } from '@app/core/config';
import { ConfigProvider } from '@app/core/config/config.provider';

test('a threshold being typed stays when the plans are loaded again, not when the fund changes', async () => {
  TestBed.configureTestingModule({
    providers: [
      textesParCle,
      { provide: AppProvider, useValue: {} },
      { provide: ConfigProvider, useValue: { edition: EDITIONS.kor } },
      { provide: AlerteService, useValue: { getAlertesFonds: () => of([]) } },
      { provide: Store, useValue: { selectSnapshot: () => [], selectSignal: () => () => 'fr-FR' } },
    ],
  });
  const fixture = TestBed.createComponent(AlerteVlComponent);
  const show = async (idFonds: string) => {
    fixture.componentRef.setInput('fond', { idFonds, vl: 10 });
    await fixture.whenStable();
  };
  await show('A');
  const field: HTMLInputElement = fixture.nativeElement.querySelector('#vlDepasse');
  field.value = '12';
  field.dispatchEvent(new Event('input'));
  field.dispatchEvent(new Event('blur'));
  await show('A');
  expect(field.value).toBe('12,00');
  await show('B');
  expect(field.value).toBe('');
});
