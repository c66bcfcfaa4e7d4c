import { InjectionToken } from '@angular/core';
import { type Chemin } from '@app/core/flux';

/** Where the questionnaire is taken: on its own, or on the way to an advice. Addresses of pages. */
export interface Montage {
  /** The address above the steps. */
  racine: string;
  /** Where it begins, and where giving up leads. */
  depart: string;
  /** Where the saver reads the result. */
  fin: string;
  /** Of the flow in which its questions stand. */
  chemin?: Chemin;
}

export const MONTAGE = new InjectionToken<Montage>('MONTAGE');
