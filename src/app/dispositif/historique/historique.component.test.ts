import { TestBed } from '@angular/core/testing';
import { textesParCle } from '@app/shared/texte/lexivo.testing';
import { Store } from '@ngxs/store';
import { Subject } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { HistoriqueComponent } from './historique.component';
import { DispositifsProvider } from '../dispositif.provider';

test('a period chosen before the first answer stays chosen', async () => {
  const answers = new Map<number, Subject<unknown>>();
  const getHistorique = vi.fn((_: unknown, duree: number) => {
    const answer = new Subject();
    answers.set(duree, answer);
    return answer;
  });
  TestBed.configureTestingModule({
    providers: [
      textesParCle,
      { provide: DispositifsProvider, useValue: { getHistorique, famille: () => 'ES' } },
      { provide: Store, useValue: { selectSignal: () => () => 'fr-FR' } },
    ],
  });
  const fixture = TestBed.createComponent(HistoriqueComponent);
  fixture.componentRef.setInput('carte', {});
  await fixture.whenStable();
  const select: HTMLSelectElement = fixture.nativeElement.querySelector('select');
  select.value = '36';
  select.dispatchEvent(new Event('change'));
  answers.get(12)!.next({ duree: 12, listegrapheHistoriqueMvDetailDto: [{ date: '2020-01-01', montant: 1 }] });
  await fixture.whenStable();
  expect(select.value).toBe('36');
  expect(getHistorique.mock.calls.map(([, duree]) => duree)).toEqual([12, 36, 60]);
});
