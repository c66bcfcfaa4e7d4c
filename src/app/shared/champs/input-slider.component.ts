import { Component, input, model } from '@angular/core';

/** A number picked on a scale. */
@Component({
  selector: 'app-input-slider',
  template: `<label class="champ">
    {{ text() }}
    <input
      type="range"
      [name]="name()"
      [min]="min()"
      [max]="max()"
      [value]="value()"
      (input)="value.set($any($event.target).valueAsNumber)"
    />
  </label>`,
  styles: `
    input {
      width: 100%;
      min-height: 44px;
      margin: 0;
      accent-color: var(--marque);
    }
  `,
})
export class InputSliderComponent {
  readonly text = input('');
  readonly name = input('');
  readonly min = input(0);
  readonly max = input(100);
  readonly value = model(0);
}
