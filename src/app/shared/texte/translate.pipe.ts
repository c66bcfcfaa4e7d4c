import { inject, Injectable, Pipe, type PipeTransform } from '@angular/core';
import { type Interpolation, LEXIVO_PROVIDER } from '@vek/comp';

/** The text of a key for attributes and for code. It does not follow a change of language: `trad` does. */
@Injectable({ providedIn: 'root' })
@Pipe({ name: 'translate' })
export class TranslatePipe implements PipeTransform {
  private readonly lexivo = inject(LEXIVO_PROVIDER);

  transform(key: string, interpolation?: Interpolation): string {
    return this.lexivo.translateText(key, interpolation);
  }
}
