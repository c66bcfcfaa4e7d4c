import { DestroyRef, Directive, ElementRef, inject, output } from '@angular/core';

/** Tells when its element comes on the screen, and when it leaves it. */
@Directive({ selector: '[appVisible]' })
export class VisibleDirective {
  readonly appVisible = output<boolean>();

  constructor() {
    // On a busy device several changes come at once: the last one counts.
    const observer = new IntersectionObserver((entries) => this.appVisible.emit(entries.at(-1)!.isIntersecting));
    observer.observe(inject<ElementRef<Element>>(ElementRef).nativeElement);
    inject(DestroyRef).onDestroy(() => observer.disconnect());
  }
}
