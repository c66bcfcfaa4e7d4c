/*
 * Checks that the questions are asked for only once the panel is opened, and that a panel already
 * open loads the new topic when its input changes.
 */
import { TestBed } from '@angular/core/testing';
import { EgainService } from '@app/core/aide/egain.service';
import { TagService } from '@app/core/atinternet';
import { Store } from '@ngxs/store';
import { of } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { textesParCle } from '../../texte/lexivo.testing';
import { QuestionsFrequentesComponent } from './questions-frequentes.component';

test('an open panel follows its topic', async () => {
  // The question is named after the topic asked for, so the text of the page tells which topic was
  // loaded.
  const getArticlesPopulaires = vi.fn((type: string) => of([{ id: type, name: `Question ${type}` }]));
  const click = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      textesParCle,
      { provide: TagService, useValue: { click } },
      { provide: EgainService, useValue: { getPortail: () => 'vek', getArticlesPopulaires } },
      { provide: Store, useValue: { selectSignal: () => () => 'fr-FR' } },
    ],
  });
  const fixture = TestBed.createComponent(QuestionsFrequentesComponent);
  const page: HTMLElement = fixture.nativeElement;
  fixture.componentRef.setInput('type', 'A,C');
  await fixture.whenStable();
  expect(getArticlesPopulaires).not.toHaveBeenCalled();
  const panel = page.querySelector('details')!;
  // The handler reads `open` from the target of the event, so it has to be set before the toggle
  // is sent.
  panel.open = true;
  panel.dispatchEvent(new Event('toggle'));
  await fixture.whenStable();
  expect(page.textContent).toContain('Question A,C');
  // The tag takes the first code only, "A" out of "A,C", while the list gets both.
  expect(click).toHaveBeenCalledWith(expect.objectContaining({ name: 'questions_frequentes', chapter1: 'A' }));
  fixture.componentRef.setInput('type', 'B');
  await fixture.whenStable();
  expect(page.textContent).toContain('Question B');
});
