import { inject, Injectable, Pipe, type PipeTransform } from '@angular/core';
import { type Blocage, type Texte } from '@app/core/flux';
import { isRetraitBloque } from '@app/core/operation/ordres-ouverts';
import { isJour } from '@app/core/utils/dates';
import { Store } from '@ngxs/store';
import { type Interpolation } from '@vek/texts';
import { FormatPipe } from './format.pipe';
import { TranslatePipe } from './translate.pipe';

/** How long money is locked: `{{ arrivee.blocage | blocage }}` */
@Injectable({ providedIn: 'root' })
@Pipe({ name: 'blocage', pure: false })
export class BlocagePipe implements PipeTransform {
  private readonly format = inject(FormatPipe);
  private readonly translate = inject(TranslatePipe);
  private readonly isOppose = inject(Store).selectSignal(isRetraitBloque);

  transform(jusque?: Blocage): string {
    if (!jusque) return '';
    if (jusque === 'disponible' && this.isOppose()) return this.translate.transform('ui.component.liste_avoirs.bloque');
    const { key, interpolation } = this.getTexte('place_bloque', jusque);
    return this.translate.transform(key, interpolation);
  }

  /** A sentence that has a text for each of them. */
  getTexte(nom: string, jusque: Blocage, valeurs?: Interpolation): Texte {
    const cle = `ui.component.effet.${nom}`;
    if (typeof jusque === 'number') return { key: `${cle}_ans`, interpolation: { ...valeurs, count: jusque } };
    if (!isJour(jusque)) return { key: `${cle}_${jusque}`, interpolation: valeurs };
    return { key: cle, interpolation: { ...valeurs, date: this.format.transform(jusque, 'date') } };
  }
}
