/**
 * Numbered variables, sent with every page: 1 family of the plan, 2 advice, 3 top-up, 4 risk, 6 edition, 7 language,
 * 8 employer, 9 an advisor acts.
 */
export type SiteVariables = Record<string, string | number | boolean | undefined>;

/** A page that the saver sees. */
export interface PageTag {
  name: string;
  chapter1?: string;
  chapter2?: string;
  /** Part of the site: 1 savings, 2 orders, 3 login and profile, 4 contact, 5 information and offers, 6 help on a page. */
  level2: number;
  /** Variables of this page alone. */
  customVars?: { site: SiteVariables };
}

/** Something that the saver clicks. */
export interface ClickTag {
  elem?: Element;
  name: string;
  type: 'action' | 'navigation' | 'exit' | 'download';
  /** As that of a page, but written. */
  level2: string;
  chapter1?: string;
  chapter2?: string;
}

export interface PublisherEvent {
  campaignId: string;
  creation: string;
  variant: string;
  format: string;
  generalPlacement?: string;
  detailedPlacement?: string;
  advertiserId?: string;
}
