import { Injectable, Pipe, type PipeTransform } from '@angular/core';
import { getFamilleAffichee } from '@app/core/dispositifs/types';

const THEMES = {
  er: { color: 'pink', gen: 'per', classe: 'c-per', famille: 'er' },
  hes: { color: 'gold', gen: 'hes', classe: 'c-hes', famille: 'hes' },
  es: { color: 'blue', gen: 'peg', classe: 'c-peg', famille: 'es' },
};

/** The colour, the short name or the style class of the family that a plan type belongs to. */
@Injectable({ providedIn: 'root' })
@Pipe({ name: 'themeDispositif' })
export class ThemeDispositifPipe implements PipeTransform {
  transform(typeDispositif: string | undefined, part: keyof (typeof THEMES)['es'] = 'classe'): string {
    return THEMES[getFamilleAffichee({ typeDispositif })][part];
  }
}
