import { Directive, inject } from '@angular/core';
import { DocumentsService } from '@app/core/documents/documents.service';
import { AppProvider } from '@app/core/app/app.provider';

const PIECE = 'message-content-';
/** The start of the link's id, before the document's name. */
const PREFIXE = 'FS_SEIBEL:';

/** On an element that shows a news item: its attachments open as documents, its other links as they are. */
@Directive({ selector: '[appNewsDocument]', host: { '(click)': 'open($event)' } })
export class NewsDocumentDirective {
  private readonly documents = inject(DocumentsService);
  private readonly app = inject(AppProvider);

  protected open(event: Event) {
    const link = (event.target as Element).closest('a');
    if (!link?.id.startsWith(PIECE)) return;
    event.preventDefault();
    const nom = link.id.slice(link.id.indexOf(PREFIXE) < 0 ? 0 : link.id.indexOf(PREFIXE) + PREFIXE.length);
    this.documents
      .openDocumentAttache(nom, link.textContent.trim() || nom, 'news')
      .subscribe({ error: () => this.app.showSnackBar({}) });
  }
}
