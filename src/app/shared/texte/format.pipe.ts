import { inject, Injectable, Pipe, type PipeTransform } from '@angular/core';
import { format, type FormatType } from '@app/core/utils/format';
import { Store } from '@ngxs/store';
import { LexivoState } from '@vek/texts';

/** Figures, dates and telephone numbers in the saver's language; the unit is written by the screen. */
@Injectable({ providedIn: 'root' })
@Pipe({ name: 'format' })
export class FormatPipe implements PipeTransform {
  private readonly store = inject(Store);

  transform(value: unknown, type: FormatType, pattern?: string): string | null {
    return format(value, type, this.store.selectSnapshot(LexivoState.activeLng), pattern);
  }
}
