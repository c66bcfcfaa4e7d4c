import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { ApresChangement } from '@app/core/app/apres-changement';
import { OperationService } from '@app/core/operation';
import { of } from 'rxjs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { SortInconnuComponent } from './sort-inconnu.component';

beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'] }));
afterEach(() => void vi.useRealTimers());

test.each([
  ['2026-07-14T22:30:00Z', 'soon after midnight in Paris'],
  ['2026-07-15T09:00:00Z', 'by day'],
  ['2026-07-16T00:05:00Z', 'after midnight', '2026-07-15T23:58:00Z'],
])('an order that arrived is found at %s, %s', (maintenant, _, partiLe = maintenant) => {
  vi.setSystemTime(maintenant);
  const operation = (idOpeInd: string, dateDeLaDemande: string, statut = 'VALIDE') => ({
    idOpeInd,
    dateDeLaDemande,
    statut,
  });
  const operations = [
    operation('1', '2026-07-15'),
    operation('2', '2026-07-15', 'ANNULE'),
    operation('3', '2026-07-13'),
  ];
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      { provide: OperationService, useValue: { getOperations: () => of(operations) } },
      { provide: ApresChangement, useValue: { recharger: vi.fn() } },
    ],
  }).overrideComponent(SortInconnuComponent, {
    set: { imports: [], template: '{{ etat() }} {{ operations()[0]?.idOpeInd }}' },
  });
  const fixture = TestBed.createComponent(SortInconnuComponent);
  fixture.componentRef.setInput('typeOI', 'SOUS');
  fixture.componentRef.setInput('partiLe', partiLe);
  fixture.detectChanges();
  expect(fixture.nativeElement.textContent).toBe('trouve 1');
});
