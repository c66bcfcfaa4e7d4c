import { Directive, ElementRef, inject, model } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationStart, Router } from '@angular/router';

/**
 * What is open here would cover the page: it closes once the saver goes on elsewhere there, or to another page. Safari neither
 * gives the focus to what is tapped, nor takes it from where it was.
 */
@Directive({
  selector: '[appDehors]',
  host: {
    '(focusout)': 'sortir($event.relatedTarget)',
    '(document:pointerdown)': 'presser($event)',
    '(document:mousedown)': 'presser($event)',
  },
})
export class DehorsDirective {
  readonly isOuvert = model.required<boolean>({ alias: 'appDehors' });
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    const router = inject(Router);
    router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
      if (!(event instanceof NavigationStart) || !this.isOuvert()) return;
      this.isOuvert.set(false);
      // Back only closes it, as it closes a dialog.
      if (event.restoredState) router.currentNavigation()?.abort();
    });
  }

  /** A mouse may have buttons for Back and Forward: they press nothing on the page, and take the focus nowhere. */
  protected presser(event: MouseEvent) {
    if (event.button > 2) event.preventDefault();
    else this.sortir(event.target);
  }

  protected sortir(vers: EventTarget | null) {
    if (vers instanceof Node && !this.element.contains(vers)) this.isOuvert.set(false);
  }
}
