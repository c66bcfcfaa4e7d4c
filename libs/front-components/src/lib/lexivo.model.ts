import { InjectionToken } from '@angular/core';

export interface Langue {
  /** Such as "fr-FR"; also the locale of figures and dates. */
  id: string;
  code: string;
  name: string;
}

export interface LexivoStateModel {
  /** Debug mode: texts show where they come from. */
  display: boolean;
  activeLng: string;
  fallbackLng: string;
  available: Langue[];
}

export interface LexivoConfig {
  /** Base address of the back end; "." is the page's own. */
  readonly backEndApiURI: string;
  readonly production: boolean;
  readonly basicAuth: string | null;
  readonly web: boolean;
}

export const LEXIVO_INITIAL_STATE: LexivoStateModel = {
  display: false,
  activeLng: 'fr-FR',
  fallbackLng: 'fr-FR',
  available: [
    { id: 'fr-FR', code: 'fr', name: 'Français' },
    { id: 'en-GB', code: 'en', name: 'English' },
  ],
};

export const API_CONFIG = new InjectionToken<LexivoConfig>('API_CONFIG');
