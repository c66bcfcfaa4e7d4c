import { Directive, ElementRef, inject, input } from '@angular/core';
import { type ClickTag, TagService } from '@app/core/atinternet';

/** Counts the clicks on its element, if the saver agrees to it. */
@Directive({ selector: '[appAtTag]', host: { '(click)': 'send()' } })
export class TagDirective {
  private readonly tag = inject(TagService);
  private readonly elem = inject<ElementRef<Element>>(ElementRef).nativeElement;

  readonly appAtTag = input.required<ClickTag>();

  protected send() {
    this.tag.click({ ...this.appAtTag(), elem: this.elem });
  }
}
