import { InjectionToken } from '@angular/core';
import { type LexivoProviderImpl } from './lexivo.provider';

export interface Langue {
  /** Such as "fr-FR"; also the locale of figures and dates. */
  id: string;
  code: string;
  name: string;
  thousandsSep: string;
  decimalPoint: string;
}

export interface LexivoStateModel {
  /** Debug mode: texts show where they come from. */
  display: boolean;
  activeLng: string;
  fallbackLng: string;
  available: Langue[];
  calendar: Record<string, { months: string[] }>;
}

export interface LexivoConfig {
  /** Base address of the back end; "." is the page's own. */
  readonly backEndApiURI: string;
  readonly production: boolean;
  readonly basicAuth: string | null;
  readonly web: boolean;
}

function months(locale: string) {
  const { format } = new Intl.DateTimeFormat(locale, { month: 'long', timeZone: 'UTC' });
  return Array.from({ length: 12 }, (_, month) => format(Date.UTC(2000, month, 1)));
}

export const LEXIVO_INITIAL_STATE: LexivoStateModel = {
  display: false,
  activeLng: 'fr-FR',
  fallbackLng: 'fr-FR',
  available: [
    { id: 'fr-FR', code: 'fr', name: 'Français', thousandsSep: '\u202f', decimalPoint: ',' },
    { id: 'en-GB', code: 'en', name: 'English', thousandsSep: ',', decimalPoint: '.' },
  ],
  calendar: { 'fr-FR': { months: months('fr-FR') }, 'en-GB': { months: months('en-GB') } },
};

export const LEXIVO_PROVIDER = new InjectionToken<LexivoProviderImpl>('LEXIVO_PROVIDER');
export const API_CONFIG = new InjectionToken<LexivoConfig>('API_CONFIG');
