import { Component, computed, input } from '@angular/core';
import { getLimite } from '@app/core/operation/lettres';
import { type Operation } from '@app/core/operation';
import { LexivoDirective, TradComponent } from '../texte';
import { FormatPipe } from '../texte/format.pipe';
import { JusquePipe } from '../texte/jusque.pipe';
import { SansChoixComponent } from './sans-choix.component';

/** What an erased answer to a letter leaves: until when there can be another, and what becomes of the money without one. */
@Component({
  selector: 'app-rappel-choix',
  imports: [FormatPipe, JusquePipe, LexivoDirective, SansChoixComponent, TradComponent],
  template: `<ng-container *lexivo="'journal'"
    ><p>
      <trad
        key="journal#ui.page.journal.evmt.rappel"
        [interpolation]="{ jusque: limite() | jusque, dateLimiteRetourBO: limite() | format: 'date' }"
      />
    </p>
    <app-sans-choix [operation]="operation()"
  /></ng-container>`,
  host: { style: 'display: contents' },
})
export class RappelChoixComponent {
  readonly operation = input.required<Operation>();
  protected readonly limite = computed(() => getLimite(this.operation()));
}
