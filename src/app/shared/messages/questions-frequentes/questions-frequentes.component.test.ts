import { TestBed } from '@angular/core/testing';
import { EgainService } from '@app/core/aide/egain.service';
import { Store } from '@ngxs/store';
import { of } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { textesParCle } from '../../texte/lexivo.testing';
import { QuestionsFrequentesComponent } from './questions-frequentes.component';

test('an open panel follows its topic', async () => {
  const getArticlesPopulaires = vi.fn((type: string) => of([{ id: type, name: `Question ${type}` }]));
  TestBed.configureTestingModule({
    providers: [
      textesParCle,
      { provide: EgainService, useValue: { getPortail: () => 'vek', getArticlesPopulaires } },
      { provide: Store, useValue: { selectSignal: () => () => 'fr-FR' } },
    ],
  });
  const fixture = TestBed.createComponent(QuestionsFrequentesComponent);
  const page: HTMLElement = fixture.nativeElement;
  fixture.componentRef.setInput('type', 'A');
  await fixture.whenStable();
  expect(getArticlesPopulaires).not.toHaveBeenCalled();
  const panel = page.querySelector('details')!;
  panel.open = true;
  panel.dispatchEvent(new Event('toggle'));
  await fixture.whenStable();
  expect(page.textContent).toContain('Question A');
  fixture.componentRef.setInput('type', 'B');
  await fixture.whenStable();
  expect(page.textContent).toContain('Question B');
});
