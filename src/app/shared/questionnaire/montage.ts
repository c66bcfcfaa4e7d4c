import { InjectionToken } from '@angular/core';

/** Where the questionnaire is taken: on its own, or on the way to an advice. Addresses of pages. */
export interface Montage {
  /** What the steps stand under. */
  racine: string;
  /** Where it begins, and where giving up leads. */
  depart: string;
  /** Where the saver reads the result. */
  fin: string;
  /** How much is done of all that the saver sees, in percent, with so much of the questionnaire behind. */
  getProgression(questionnaire: number): number;
}

export const MONTAGE = new InjectionToken<Montage>('MONTAGE');
