import { inject, Injectable, Pipe, type PipeTransform } from '@angular/core';
import { FormatPipe } from './format.pipe';
import { TranslatePipe } from './translate.pipe';

/** The end of a sentence about a deadline; nothing where there is none: `[interpolation]="{ jusque: limite | jusque }"` */
@Injectable({ providedIn: 'root' })
@Pipe({ name: 'jusque', pure: false })
export class JusquePipe implements PipeTransform {
  private readonly format = inject(FormatPipe);
  private readonly translate = inject(TranslatePipe);

  transform(limite?: string): string {
    const date = this.format.transform(limite, 'date', 'limite');
    return date ? ` ${this.translate.transform('ui.component.jusque', { date })}` : '';
  }
}
