import { inject, Pipe, type PipeTransform } from '@angular/core';
import { type SafeHtml } from '@angular/platform-browser';
import { TemplateService } from '@app/core/template';

/** HTML from outside, cleaned: `[innerHTML]="html | sanitizeHtml | async"`. */
@Pipe({ name: 'sanitizeHtml' })
export class SanitizeHtmlPipe implements PipeTransform {
  private readonly template = inject(TemplateService);

  transform(html: string | null | undefined): Promise<SafeHtml> | null {
    return html ? this.template.sanitizeHtml(html) : null;
  }
}
