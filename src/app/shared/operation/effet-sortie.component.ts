import { Component, computed, inject, input } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { type Plan } from '@app/core/dispositifs';
import { map } from 'rxjs';
import { TradComponent } from '../texte';
import { EffetProgrammesService } from './effet-programmes.service';

/** A request empties these plans: some regular withdrawals may end with it. */
@Component({
  selector: 'app-effet-sortie',
  imports: [TradComponent],
  template: `@for (suite of suites(); track $index) {
    <p class="message message--attention"><trad [key]="suite.key" [interpolation]="suite.interpolation" /></p>
  }`,
  host: { style: 'display: contents' },
})
export class EffetSortieComponent {
  private readonly reguliers = inject(EffetProgrammesService);
  readonly plans = input.required<readonly Plan[]>();

  private readonly connus = rxResource({ stream: () => this.reguliers.load().pipe(map(() => true)) });
  protected readonly suites = computed(() =>
    this.connus.hasValue() ? this.reguliers.getEffetSortie(this.plans()) : [],
  );
}
