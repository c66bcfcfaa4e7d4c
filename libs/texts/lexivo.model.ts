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

export const LEXIVO_INITIAL_STATE: LexivoStateModel = {
  display: false,
  activeLng: 'fr-FR',
  fallbackLng: 'fr-FR',
  available: [
    { id: 'fr-FR', code: 'fr', name: 'Français' },
    { id: 'en-GB', code: 'en', name: 'English' },
  ],
};
