import { Component, computed, input } from '@angular/core';
import { type Dispositif } from '@app/core/dispositifs';
import { type Operation } from '@app/core/operation';
import { getPrimeParDefaut } from '@app/core/operation/prime-par-defaut';
import { LexivoComponent, TradComponent } from '../texte';
import { FormatPipe } from '../texte/format.pipe';

/** Where a bonus goes when the saver lets the deadline pass. Says nothing until that is known. */
@Component({
  selector: 'app-message-saisie-prime',
  imports: [LexivoComponent, FormatPipe, TradComponent],
  template: `<lexivo ns="prime"
    ><ng-template>
      @if (phrases().length) {
        <div [class.carte]="showTitle()">
          @if (showTitle()) {
            <h3>
              <trad
                key="prime#prime.details.date_choice"
                [interpolation]="{
                  dateLimiteRetourBO: operation().operationCollective?.dateLimiteRetourBO | format: 'date' : 'longDate',
                }"
              />
            </h3>
          }
          @for (phrase of phrases(); track $index) {
            <p><trad [key]="phrase.key" [interpolation]="phrase.interpolation" /></p>
          }
        </div>
      }</ng-template
  ></lexivo>`,
})
export class MessageSaisiePrimeComponent {
  readonly operation = input.required<Operation>();
  /** The plans of the operation's employer. */
  readonly dispositifs = input<Dispositif[]>([]);
  readonly showTitle = input(false);

  protected readonly phrases = computed(() => getPrimeParDefaut(this.operation().casDeGestion, this.dispositifs()));
}
