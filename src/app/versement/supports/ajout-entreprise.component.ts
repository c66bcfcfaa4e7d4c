import { Component, computed, inject, input } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { type PartSupport } from '@app/core/versement';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { delay, of, switchMap } from 'rxjs';
import { VersementProvider } from '../versement.provider';

/** Time that a saver has to go on typing before the employer's part is asked for. */
const PAUSE = 300;

/** The employer's top-up of a payment, as it is shared out. */
@Component({
  selector: 'app-ajout-entreprise',
  imports: [FormatPipe, TradComponent],
  template: `@if (parts().length) {
    <p role="status">
      @if (ajout.error()) {
        <trad key="versement#ui.page.versement.abondement.inconnu" />
      } @else if (montant()) {
        <trad
          key="versement#ui.page.versement.abondement.ajout"
          [interpolation]="{ montant: montant() | format: 'amount' }"
        />
      } @else if (ajout.isLoading()) {
        <trad key="versement#ui.page.versement.abondement.attente" />
      } @else {
        <trad key="versement#ui.page.versement.abondement.aucun" />
      }
    </p>
  }`,
})
export class AjoutEntrepriseComponent {
  private readonly provider = inject(VersementProvider);
  readonly parts = input.required<readonly PartSupport[]>();

  protected readonly ajout = rxResource({
    params: () => (this.parts().length ? this.parts() : undefined),
    stream: ({ params }) =>
      of(params).pipe(
        delay(PAUSE),
        switchMap((parts) => this.provider.simuler(parts)),
      ),
  });
  protected readonly montant = computed(() => (this.ajout.hasValue() ? this.ajout.value()?.mtAbondementNet : 0));
}
