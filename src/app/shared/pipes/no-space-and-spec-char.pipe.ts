import { Injectable, Pipe, type PipeTransform } from '@angular/core';

/** Makes a label fit to end a text's key: "Prudent & Équilibré" gives "PrudentEquilibre". */
@Injectable({ providedIn: 'root' })
@Pipe({ name: 'noSpaceAndSpecChar' })
export class NoSpaceAndSpecCharPipe implements PipeTransform {
  transform(text: string | null | undefined): string | undefined {
    return text ? text.normalize('NFD').replace(/[\u0300-\u036f\s&]/g, '') : undefined;
  }
}
