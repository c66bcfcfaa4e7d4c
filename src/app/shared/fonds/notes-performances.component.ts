import { Component, computed, input } from '@angular/core';
import { type Performance } from '@app/core/dispositifs';
import { TradComponent } from '../texte';
import { FormatPipe } from '../texte/format.pipe';

/** The day on which most of these performances end. It is told once, below them; the others tell their own. */
export function getFinCommune(performances: readonly Performance[]): string | undefined {
  const nombres = new Map<string | undefined, number>();
  for (const { dtFin } of performances) nombres.set(dtFin, (nombres.get(dtFin) ?? 0) + 1);
  return [...nombres].sort(([, a], [, b]) => b - a).at(0)?.[0];
}

/** What holds for the performances above it. */
@Component({
  selector: 'app-notes-performances',
  imports: [FormatPipe, TradComponent],
  template: `@if (fin(); as fin) {
      <p class="doux petit">
        <trad key="ui.component.fiche_fond.perf_au" [interpolation]="{ date: fin | format: 'date' }" />
      </p>
    }
    @if (hasCalculee()) {
      <p class="doux petit"><trad key="ui.component.fiche_fond.perf_calculee" /></p>
    }
    @if (performances().length && !sansAvertissement()) {
      @if (has('PERF365_GLIS_5Y_N')) {
        <p class="doux petit"><trad key="ui.component.fiche_fond.note_annualise" /></p>
      }
      @if (has('PERF_GLIS_5Y_NA_N')) {
        <p class="doux petit"><trad key="ui.component.fiche_fond.note_cumule" /></p>
      }
      <p class="doux petit"><trad key="ui.component.fiche_fond.perf_avertissement" /></p>
    }`,
  host: { style: 'display: block' },
})
export class NotesPerformancesComponent {
  readonly performances = input.required<readonly Performance[]>();
  /** The page says once, for all its funds, that they tell nothing of those to come. */
  readonly sansAvertissement = input(false);
  protected readonly fin = computed(() => getFinCommune(this.performances()));
  /** One of them has an asterisk. */
  protected readonly hasCalculee = computed(() => this.performances().some(({ source }) => source === 'CALCULE'));
  protected readonly has = (code: string) => this.performances().some(({ codeDonnee }) => codeDonnee === code);
}
