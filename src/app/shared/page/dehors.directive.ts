import { Directive, ElementRef, inject, output } from '@angular/core';

/**
 * The saver has gone on elsewhere on the page: what is open here would cover it. Safari neither gives the focus to what is
 * tapped, nor takes it from where it was.
 */
@Directive({
  selector: '[appDehors]',
  host: { '(focusout)': 'sortir($event.relatedTarget)', '(document:pointerdown)': 'sortir($event.target)' },
})
export class DehorsDirective {
  readonly appDehors = output();
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  protected sortir(vers: EventTarget | null) {
    if (vers instanceof Node && !this.element.contains(vers)) this.appDehors.emit();
  }
}
