import { Component, computed, input } from '@angular/core';
import { environment } from '@env';

/** A sign of `assets/icons` beside a text, in that text's colour. */
@Component({
  selector: 'app-icone',
  template: '',
  host: { 'aria-hidden': 'true', '[style.-webkit-mask-image]': 'image()' },
  styles: `
    :host {
      display: inline-block;
      flex: none;
      width: 1.5em;
      height: 1.5em;
      background: currentColor;
      mask: center / contain no-repeat;
      /* A mask lifts it above the link of its row. */
      pointer-events: none;
      forced-color-adjust: none;
    }
    @media (forced-colors: active) {
      :host {
        background: CanvasText;
      }
    }
  `,
})
export class IconeComponent {
  /** The file's name, such as `arrow_simple_next.svg`. */
  readonly nom = input.required<string>();
  protected readonly image = computed(() => `url(${environment.path.icon}${this.nom()})`);
}
