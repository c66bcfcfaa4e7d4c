import { type PageTag } from '@app/core/atinternet';

/**
 * Why the saver takes money out may tell of an illness or a debt: no page says it to an outside service. The family of the
 * plan is told where amounts are chosen.
 */
export const tagRachat = (name: string, codeRegroupement?: string): PageTag => ({
  name,
  chapter1: 'retrait',
  level2: 2,
  ...(codeRegroupement && { customVars: { site: { 1: `[${codeRegroupement}]` } } }),
});
