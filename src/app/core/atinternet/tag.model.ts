/** Numbered variables that describe the saver, sent with every page. */
export type SiteVariables = Record<string, string | number | boolean | undefined>;

/** A page that the saver sees. */
export interface PageTag {
  name: string;
  chapter1?: string;
  chapter2?: string;
  level2: number;
  /** Variables of this page alone. */
  customVars?: { site: SiteVariables };
}

/** Something that the saver clicks. */
export interface ClickTag {
  elem?: Element;
  name: string;
  type: 'action' | 'navigation' | 'exit' | 'download';
  /** A digit. */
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
