import { booleanAttribute, Component, computed, inject, input } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { type Plan } from '@app/core/dispositifs';
import { map } from 'rxjs';
import { InconnusComponent } from '../messages/inconnus.component';
import { TradComponent } from '../texte';
import { EffetProgrammesService } from './effet-programmes.service';

/**
 * A request empties these plans: what goes with them, and what becomes of regular withdrawals. With `isEnvoye` it has been
 * sent.
 */
@Component({
  selector: 'app-effet-sortie',
  imports: [InconnusComponent, TradComponent],
  template: `
    <app-inconnus [textes]="inconnus()" (reessayer)="charge.reload()" />
    @for (suite of suites(); track $index) {
      <p class="message message--attention"><trad [key]="suite.key" [interpolation]="suite.interpolation" /></p>
    }
  `,
  host: { style: 'display: contents' },
})
export class EffetSortieComponent {
  private readonly effets = inject(EffetProgrammesService);
  readonly plans = input.required<readonly Plan[]>();
  readonly isEnvoye = input(false, { transform: booleanAttribute });

  protected readonly charge = rxResource({ stream: () => this.effets.load().pipe(map(() => ({}))) });
  protected readonly inconnus = computed(() => {
    if (!this.charge.value() || !this.plans().length) return [];
    // No order under way is about a contract.
    const isOrdresInconnus = this.effets.isOrdresInconnus() && this.plans().some(({ isContrat }) => !isContrat);
    return [
      ...(this.effets.isInconnu()
        ? [`ui.component.${this.isEnvoye() ? 'confirmation' : 'envoi'}.inconnus.reguliers`]
        : []),
      ...(isOrdresInconnus ? ['ui.component.envoi.inconnus.ordres'] : []),
    ];
  });
  protected readonly suites = computed(() => (this.charge.value() ? this.effets.getEffetSortie(this.plans()) : []));
}
