import { Injectable, Pipe, type PipeTransform } from '@angular/core';
import { isEpargneRetraite, isHorsEpargneSalariale } from '@app/core/dispositifs/familles';

const THEMES = {
  retraite: { color: 'pink', gen: 'per', classe: 'c-per', famille: 'er' },
  hors: { color: 'gold', gen: 'hes', classe: 'c-hes', famille: 'hes' },
  salariale: { color: 'blue', gen: 'peg', classe: 'c-peg', famille: 'es' },
};

/** The colour, the short name or the style class of the family that a plan type belongs to. */
@Injectable({ providedIn: 'root' })
@Pipe({ name: 'themeDispositif' })
export class ThemeDispositifPipe implements PipeTransform {
  transform(typeDispositif: string | undefined, part: keyof (typeof THEMES)['salariale'] = 'classe'): string {
    if (isEpargneRetraite(typeDispositif)) return THEMES.retraite[part];
    return (isHorsEpargneSalariale(typeDispositif) ? THEMES.hors : THEMES.salariale)[part];
  }
}
