import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { DocumentsService } from '@app/core/documents/documents.service';
import { of } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { NewsDocumentDirective } from './news-document.directive';
import { AppProvider } from '@app/core/app/app.provider';

@Component({
  imports: [NewsDocumentDirective],
  template: `<div appNewsDocument>
    <a id="message-content-a-FS_SEIBEL:9:1.pdf" href="#piece"><b>Guide.pdf</b></a>
    <a id="autre" href="#page">Une page</a>
  </div>`,
})
class NewsComponent {}

test('attachments open as documents, other links as they are', async () => {
  const openDocumentAttache = vi.fn(() => of(undefined));
  TestBed.configureTestingModule({
    providers: [
      { provide: DocumentsService, useValue: { openDocumentAttache } },
      { provide: AppProvider, useValue: {} },
    ],
  });
  const fixture = TestBed.createComponent(NewsComponent);
  await fixture.whenStable();
  const click = (selector: string) => {
    const event = new MouseEvent('click', { bubbles: true, cancelable: true });
    fixture.nativeElement.querySelector(selector).dispatchEvent(event);
    return event.defaultPrevented;
  };
  expect(click('b')).toBe(true);
  expect(click('#autre')).toBe(false);
  expect(openDocumentAttache.mock.calls).toEqual([['9:1.pdf', 'Guide.pdf', 'news']]);
});
