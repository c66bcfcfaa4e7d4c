import { DestroyRef, Directive, ElementRef, inject, output } from '@angular/core';

/** Tells when its element comes on the screen. */
@Directive({ selector: '[appVisible]' })
export class VisibleDirective {
  readonly appVisible = output();

  constructor() {
    // On a busy device several changes come at once: a first "not yet" hides no later "now".
    const observer = new IntersectionObserver((entries) => {
      if (entries.some(({ isIntersecting }) => isIntersecting)) this.appVisible.emit();
    });
    observer.observe(inject<ElementRef<Element>>(ElementRef).nativeElement);
    inject(DestroyRef).onDestroy(() => observer.disconnect());
  }
}
