/*
 * Messages by which the application tells the NGXS store what measuring should know or send. The
 * classes pair one payload with a static type, which NGXS uses to find the handler in TagState. A
 * caller only dispatches: whether the payload is stored at once, waits for consent or goes
 * straight to the service is decided by that handler.
 */
import { type Individu } from '../individu/individu.model';
import { type EntrepriseTag } from './tagging';
import { type PageTag, type TcVars, type UploadTag } from './tag.model';

/**
 * NGXS finds handlers by these strings, so they must differ: two actions with the same text would
 * run each other's handlers.
 */
export enum TagType {
  SET_TAG = '[TAG] Set Tag',
  SET_RICHNESS_CATEGORY = '[TAG] Set Category',
  SET_INDIVIDU_TAG_INFO = '[TAG] Set Individu tag infos',
  SET_ENTREPRISE_TAG_INFO = '[TAG] Set Entreprise tag infos',
  SET_DISPOSITIF_TAG_INFO = '[TAG] Set Dispositif tag infos',
  SET_LANG_NAME_TAG_ = '[TAG] Set lang and name site tag',
  SET_CLONEUR_INFO = '[TAG] Set cloneur tag info',
  PUBLISH_TAG = '[TAG] Call event publisher',
}

export class SetTag {
  static readonly type = TagType.SET_TAG;
  constructor(readonly payload: PageTag) {}
}

export class SetRichnessCategory {
  static readonly type = TagType.SET_RICHNESS_CATEGORY;
  /** The sum of the saver's savings. */
  constructor(readonly payload: number) {}
}

export class SetTagIndividuInfo {
  static readonly type = TagType.SET_INDIVIDU_TAG_INFO;
  constructor(readonly payload: Individu) {}
}

export class SetTagEntrepriseInfo {
  static readonly type = TagType.SET_ENTREPRISE_TAG_INFO;
  constructor(readonly payload: EntrepriseTag) {}
}

export class SetTagDispositifInfo {
  static readonly type = TagType.SET_DISPOSITIF_TAG_INFO;
  constructor(readonly payload: string) {}
}

/**
 * Merged into the site variables without waiting for consent. A page is held back until '6' and
 * '7' are both filled.
 */
export class SetTagLangNameSite {
  static readonly type = TagType.SET_LANG_NAME_TAG_;
  constructor(readonly payload: TcVars) {}
}

export class SetTagCloneurInfo {
  static readonly type = TagType.SET_CLONEUR_INFO;
  constructor(readonly payload: boolean) {}
}

export class PublishEventTag {
  static readonly type = TagType.PUBLISH_TAG;
  constructor(readonly payload: UploadTag) {}
}
