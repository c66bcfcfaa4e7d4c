import { InjectionToken } from '@angular/core';

/** Where the questionnaire is taken: on its own, or on the way to an advice. Addresses of pages. */
export interface Montage {
  /** The address above the steps. */
  racine: string;
  /** Where it begins, and where giving up leads. */
  depart: string;
  /** Where the saver reads the result. */
  fin: string;
}

export const MONTAGE = new InjectionToken<Montage>('MONTAGE');
