import { inject, Pipe, type PipeTransform } from '@angular/core';
import { ThemeDispositifPipe } from './theme-dispositif.pipe';

/** The colour role that the widget set has for a plan type, or for its colour. */
@Pipe({ name: 'themeMaterial' })
export class ThemeMaterialPipe implements PipeTransform {
  private readonly theme = inject(ThemeDispositifPipe);

  transform(value: string | undefined, kind?: 'color'): 'primary' | 'accent' | 'warn' {
    const color = kind === 'color' ? value : this.theme.transform(value, 'color');
    if (color === 'blue') return 'primary';
    return color === 'pink' ? 'accent' : 'warn';
  }
}
