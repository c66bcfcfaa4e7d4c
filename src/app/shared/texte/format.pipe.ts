import { inject, Injectable, Injector, Pipe, type PipeTransform } from '@angular/core';
import { isLoinDeParis } from '@app/core/utils/dates';
import { format, type FormatType } from '@app/core/utils/format';
import { Store } from '@ngxs/store';
import { LexivoProvider, LexivoState } from '@vek/texts';

/** Figures, dates and telephone numbers in the saver's language; the screen writes the unit, but for percentages (`taux`). */
@Injectable({ providedIn: 'root' })
@Pipe({ name: 'format' })
export class FormatPipe implements PipeTransform {
  private readonly store = inject(Store);
  private readonly injector = inject(Injector);

  transform(value: unknown, type: FormatType, pattern?: string): string | null {
    const texte = format(value, type, this.store.selectSnapshot(LexivoState.activeLng), pattern);
    // A deadline is over at another hour of the saver's day.
    if (pattern !== 'limite' || !texte || !isLoinDeParis()) return texte;
    return this.injector.get(LexivoProvider).translateText('ui.component.limite_paris', { date: texte });
  }
}
