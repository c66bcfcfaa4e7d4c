import { Directive, ElementRef, inject } from '@angular/core';

/**
 * On an element that shows HTML from outside: its panels (`data-toggle="collapse"`, which names the panel's id) open and
 * close, and its links to a place in the same text lead there.
 */
@Directive({ selector: '[appPanneaux]', host: { '(click)': 'open($event)' } })
export class PanneauxDirective {
  private readonly text = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  protected open(event: Event) {
    const control = (event.target as Element).closest('a, [data-toggle="collapse"]');
    const place = control?.getAttribute('data-target') ?? control?.getAttribute('href');
    if (!control || !place || !/^#[^/]/.test(place)) return;
    event.preventDefault();
    const target = this.text.querySelector<HTMLElement>(`[id="${CSS.escape(place.slice(1))}"]`);
    if (!target) return;
    if (control.matches('[data-toggle="collapse"]')) {
      const isOpen = control.getAttribute('aria-expanded') !== 'true';
      control.setAttribute('aria-expanded', String(isOpen));
      target.classList.toggle('show', isOpen);
    } else {
      target.scrollIntoView();
    }
  }
}
