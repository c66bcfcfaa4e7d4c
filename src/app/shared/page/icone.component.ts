import { Component, computed, input } from '@angular/core';
import { environment } from '@env';

/** A sign of `assets/icons` beside a text, in that text's colour, also where the browser darkens the page. */
@Component({
  selector: 'app-icone',
  template: `<svg viewBox="0 0 24 24"><use [attr.href]="trait()" /></svg>`,
  host: { 'aria-hidden': 'true' },
  styles: `
    :host {
      display: inline-block;
      flex: none;
      width: 1.5em;
      height: 1.5em;
      /* What is pressed is the button, or the row. */
      pointer-events: none;
    }
    svg {
      display: block;
      fill: none;
      stroke: currentColor;
      stroke-width: 2;
      stroke-linecap: round;
      stroke-linejoin: round;
    }
  `,
})
export class IconeComponent {
  /** The file's name, such as `arrow_simple_next.svg`. */
  readonly nom = input.required<string>();
  protected readonly trait = computed(() => `${environment.path.icon}${this.nom()}#trait`);
}
