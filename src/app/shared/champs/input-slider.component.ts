import { Component, input, model, signal } from '@angular/core';

/** A number picked on a scale: its end is all, also where the steps don't reach it. */
@Component({
  selector: 'app-input-slider',
  template: `<label class="champ">
    <span
      >{{ text() }}
      @if (nom()) {
        <span class="sr">&nbsp;: {{ nom() }}</span>
      }
    </span>
    <input
      type="range"
      [name]="name()"
      [min]="min()"
      [max]="max()"
      [step]="step()"
      [value]="value()"
      [attr.aria-valuetext]="valeur()"
      (pointerdown)="isPose.set($event.pointerType !== 'mouse')"
      (pointercancel)="reprendre($any($event.target))"
      (input)="glisser($any($event.target).valueAsNumber)"
      (change)="isPose.set(false); glisser($any($event.target).valueAsNumber)"
    />
  </label>`,
  styles: `
    label input {
      width: 100%;
      height: 44px;
      margin: 0;
      padding: 0;
      border: 0;
      accent-color: var(--marque);
    }
  `,
})
export class InputSliderComponent {
  readonly text = input('');
  /** What it is for, as it is heard, where the page has several. */
  readonly nom = input('');
  readonly name = input('');
  readonly min = input(0);
  readonly max = input(100);
  readonly step = input(1);
  readonly value = model(0);
  /** What the number stands for, as it is heard. */
  readonly valeur = input.required<string | null>();

  /** A finger has come down, and may be about to scroll the page: what it picks counts once it slides or lifts. */
  protected readonly isPose = signal(false);

  protected glisser(value: number) {
    if (this.isPose()) this.isPose.set(false);
    else this.value.set(value + this.step() > this.max() ? this.max() : value);
  }

  protected reprendre(champ: HTMLInputElement) {
    champ.valueAsNumber = this.value();
  }
}
