import { Component, inject, input } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { getSuivi, type Operation, trierSuivis } from '@app/core/operation';
import { ContexteOperationService } from '@app/shared/operation/detail/contexte-operation.service';
import { LigneSuiviComponent } from '@app/shared/operation/ligne-suivi.component';
import { TradComponent } from '@app/shared/texte';
import { map } from 'rxjs';

/** Orders that hold some of the savings already. Takes no room without any. */
@Component({
  selector: 'app-ordres-en-route',
  imports: [LigneSuiviComponent, TradComponent],
  template: `@if (suivis.hasValue() && suivis.value().length) {
    <section class="carte">
      <h2><trad key="suivi#titre" /></h2>
      <ul class="lignes">
        @for (suivi of suivis.value(); track suivi.id) {
          <li><app-ligne-suivi [suivi]="suivi" /></li>
        }
      </ul>
    </section>
  }`,
  styles: `
    .lignes li {
      padding: 0;
    }
  `,
  host: { style: 'display: contents' },
})
export class OrdresEnRouteComponent {
  private readonly contexte = inject(ContexteOperationService);
  readonly operations = input.required<Operation[]>();

  protected readonly suivis = rxResource({
    params: this.operations,
    stream: ({ params: operations }) =>
      this.contexte
        .load(operations)
        .pipe(
          map((contextes) =>
            trierSuivis(
              operations.map((operation) => getSuivi(operation, this.contexte.getContexteRachat(operation, contextes))),
            ),
          ),
        ),
  });
}
