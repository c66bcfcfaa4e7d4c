import { inject, Injectable, Pipe, type PipeTransform } from '@angular/core';
import { type Interpolation, LexivoProvider } from '@vek/texts';

/** The text of a key for attributes and for code. Whatever shows it is drawn anew in another language. */
@Injectable({ providedIn: 'root' })
@Pipe({ name: 'translate', pure: false })
export class TranslatePipe implements PipeTransform {
  private readonly lexivo = inject(LexivoProvider);

  transform(key: string, interpolation?: Interpolation): string {
    this.lexivo.langue();
    return this.lexivo.translateText(key, interpolation);
  }
}
