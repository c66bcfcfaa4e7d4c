import { type PageTag } from '@app/core/atinternet';

/** Why the saver takes money out may tell of an illness or a debt: no page says it to an outside service. */
export const tagRachat = (name: string): PageTag => ({ name, chapter1: 'retrait', level2: 2 });
