import type { Tcc } from './config.model';

/** The differences between editions that are code. Colours, texts and switches come from the back end. */
export interface Edition {
  /** Visitors are taken for savers of retirement plans, not of employee savings. */
  isRetraite: boolean;
  /** The login pages offer a choice of language. */
  hasLangues: boolean;
  /** Anyone may open the pages about contact and security. */
  hasContact: boolean;
  /** The text with the opening hours of customer service, whoever the employer is. */
  horaires?: 'tib' | 'wex' | 'mervel';
  /** The knowledge base has articles. */
  hasArticles: boolean;
  hasCalculettes: boolean;
  /** Fees are explained in a page of their own. */
  hasGuideTarifaire: boolean;
  /** The data that are collected are listed in a page of their own. */
  hasDonneesCollectees: boolean;
  /** An order can wait for the price of a fund; a price alert can go on after it was sent. */
  hasSeuils: boolean;
  formatLogo: 'png' | 'svg';
  /** How often the logo's height goes into its width. */
  formeLogo: number;
  /** On the login pages, in pixels at most. */
  hauteurLogo: number;
  /** An image before the logo, and one after it, by language, for savers who can ask for an annuity. */
  imageGroupe?: string;
  imageRente?: Record<string, string>;
  /** The text that asks whether a payment is deducted from the income. */
  questionDeductible: 'deductible_question' | 'deductible_question_wex';
  /** The text about more days than retirement plans take untaxed: a word on taxes, or a warning. */
  joursImposes: 'informationsimpots' | 'erreur.joursmax';
  /** The text with the address of the insurer. */
  adresseAssureur: 'adressePer' | 'adressePer-mervel';
}

const KOR: Edition = {
  isRetraite: false,
  hasLangues: true,
  hasContact: true,
  hasArticles: true,
  hasCalculettes: true,
  hasGuideTarifaire: true,
  hasDonneesCollectees: true,
  hasSeuils: true,
  formatLogo: 'png',
  formeLogo: 516 / 120,
  hauteurLogo: 55,
  questionDeductible: 'deductible_question',
  joursImposes: 'erreur.joursmax',
  adresseAssureur: 'adressePer',
};

/** Each edition says where it differs from the first one. */
export const EDITIONS: Record<Tcc, Edition> = {
  kor: { ...KOR, imageRente: { 'fr-FR': 'logo_kor_rente.svg', 'en-GB': 'logo_kor_annuity.svg' } },
  pel: { ...KOR, isRetraite: true, formeLogo: 687 / 120, imageGroupe: 'logo_pel_groupe.svg' },
  vam: { ...KOR, formeLogo: 639 / 120, hasCalculettes: false, hasGuideTarifaire: false },
  tib: {
    ...KOR,
    hasLangues: false,
    horaires: 'tib',
    hasDonneesCollectees: false,
    formeLogo: 582 / 120,
    joursImposes: 'informationsimpots',
  },
  wex: {
    ...KOR,
    hasLangues: false,
    hasContact: false,
    horaires: 'wex',
    hasArticles: false,
    hasCalculettes: false,
    hasGuideTarifaire: false,
    hasDonneesCollectees: false,
    hasSeuils: false,
    formeLogo: 594 / 120,
    hauteurLogo: 120,
    questionDeductible: 'deductible_question_wex',
  },
  mervel: {
    ...KOR,
    isRetraite: true,
    hasLangues: false,
    horaires: 'mervel',
    hasGuideTarifaire: false,
    hasDonneesCollectees: false,
    formatLogo: 'svg',
    formeLogo: 187 / 40,
    adresseAssureur: 'adressePer-mervel',
  },
};
