import { Component, computed, inject, input, model, signal } from '@angular/core';
import { getArrondisInf } from '@app/core/utils/money';
import { lireNombre } from '@app/core/utils/saisie';
import { Store } from '@ngxs/store';
import { LexivoState } from '@vek/comp';

/** Time that a saver has to go on typing before too large an amount is brought down. */
const PAUSE = 300;

/** A field for an amount. What it gives is never negative nor above `max`, whatever the field still shows. */
@Component({
  selector: 'app-champ-montant',
  template: `<input
    inputmode="decimal"
    autocomplete="off"
    [id]="champ()"
    [attr.aria-label]="label() || null"
    [attr.aria-describedby]="decritPar() || null"
    [disabled]="disabled()"
    [value]="texte()"
    (input)="onInput($any($event.target).value)"
    (blur)="saisie.set(undefined)"
  />`,
  host: { class: 'champ champ--montant' },
})
export class ChampMontantComponent {
  private readonly lng = inject(Store).selectSignal(LexivoState.activeLng);

  /** The id of the input itself, for its label. */
  readonly champ = input.required<string>();
  readonly label = input('');
  readonly decritPar = input('');
  readonly montant = model<number | undefined>();
  readonly max = input<number | undefined>();
  readonly decimals = input(2);
  readonly disabled = input(false);

  /** What is being typed. */
  protected readonly saisie = signal<string | undefined>(undefined);
  protected readonly texte = computed(() => this.saisie() ?? this.ecrire(this.montant()));
  private timer?: ReturnType<typeof setTimeout>;

  protected onInput(texte: string) {
    clearTimeout(this.timer);
    this.saisie.set(texte);
    const montant = lireNombre(texte, this.decimals());
    const max = this.max() && getArrondisInf(this.max()!, this.decimals());
    const isTooMuch = montant !== undefined && max !== undefined && montant > max;
    this.montant.set(isTooMuch ? max : montant);
    if (isTooMuch) {
      this.timer = setTimeout(() => this.saisie.update((saisie) => saisie && this.ecrire(max)), PAUSE);
    }
  }

  private ecrire(montant?: number) {
    if (montant === undefined) return '';
    return new Intl.NumberFormat(this.lng(), {
      minimumFractionDigits: Math.min(2, this.decimals()),
      maximumFractionDigits: this.decimals(),
    }).format(montant);
  }
}
