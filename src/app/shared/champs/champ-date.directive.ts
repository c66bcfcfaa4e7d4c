import { Directive, effect, ElementRef, inject, model } from '@angular/core';

/**
 * The day in a date field, as "yyyy-MM-dd"; empty on the way, as at 31 June. Nothing is written into the field before it
 * is left: that would take away what is typed so far.
 */
@Directive({
  selector: 'input[appDate]',
  host: { '(input)': 'appDate.set(champ.value)', '(blur)': 'finir()', '(keydown.enter)': 'finir()' },
})
export class ChampDateDirective {
  readonly appDate = model.required<string>();
  protected readonly champ = inject<ElementRef<HTMLInputElement>>(ElementRef).nativeElement;

  constructor() {
    effect(() => {
      this.appDate();
      if (document.activeElement !== this.champ) this.ecrire();
    });
  }

  /**
   * A year of two digits is one of this century, or of the last where `max` forbids that. Browsers read "00" as the year 1:
   * nobody knows which of both was typed.
   */
  protected finir() {
    const [, court] = /^00(?!01)(\d\d-.+)/.exec(this.champ.value) ?? [];
    const { max } = this.champ;
    if (court) this.appDate.set((max && `20${court}` > max ? '19' : '20') + court);
    this.ecrire();
  }

  private ecrire() {
    if (this.champ.value !== this.appDate()) this.champ.value = this.appDate();
  }
}
