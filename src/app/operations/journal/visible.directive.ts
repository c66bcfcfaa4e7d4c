import { DestroyRef, Directive, ElementRef, inject, output } from '@angular/core';

/** Tells when its element comes on the screen. */
@Directive({ selector: '[appVisible]' })
export class VisibleDirective {
  readonly appVisible = output();

  constructor() {
    const observer = new IntersectionObserver(([entry]) => entry.isIntersecting && this.appVisible.emit());
    observer.observe(inject<ElementRef<Element>>(ElementRef).nativeElement);
    inject(DestroyRef).onDestroy(() => observer.disconnect());
  }
}
