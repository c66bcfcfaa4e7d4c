import { Component, computed, inject, input } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { type Plan } from '@app/core/dispositifs';
import { map } from 'rxjs';
import { InconnusComponent } from '../messages/inconnus.component';
import { TradComponent } from '../texte';
import { EffetProgrammesService } from './effet-programmes.service';

/** A request empties these plans: some regular withdrawals may end with it. */
@Component({
  selector: 'app-effet-sortie',
  imports: [InconnusComponent, TradComponent],
  template: `
    <app-inconnus
      [textes]="isInconnu() ? ['ui.component.envoi.inconnus.reguliers'] : []"
      (reessayer)="connus.reload()"
    />
    @for (suite of suites(); track $index) {
      <p class="message message--attention"><trad [key]="suite.key" [interpolation]="suite.interpolation" /></p>
    }
  `,
  host: { style: 'display: contents' },
})
export class EffetSortieComponent {
  private readonly reguliers = inject(EffetProgrammesService);
  readonly plans = input.required<readonly Plan[]>();

  /** Whether regular withdrawals could be asked for. */
  protected readonly connus = rxResource({
    stream: () => this.reguliers.load().pipe(map(() => !this.reguliers.isInconnu())),
  });
  protected readonly isInconnu = computed(() => this.plans().length > 0 && this.connus.value() === false);
  protected readonly suites = computed(() => (this.connus.value() ? this.reguliers.getEffetSortie(this.plans()) : []));
}
