import { type PageTag } from '@app/core/atinternet';

const PROJETS: Record<string, string> = {
  MAR_PAC: 'mariage_pacs',
  RES_PRC: 'residence_principale',
  RET: 'retraite',
  RES_ARG: 'reserve_d_argent',
};

/** A project's code without that of its family. */
export const getNomProjet = (code = '') => code.slice(code.indexOf('_') + 1);

/** A page of the advice, with the project and the family of the plan once they are chosen. */
export const getTag = (name: string, codeRegroupement?: string, projet?: string): PageTag => ({
  name,
  chapter1: 'robo-advisor',
  chapter2: PROJETS[getNomProjet(projet)],
  level2: 2,
  ...(codeRegroupement && { customVars: { site: { '1': `[${codeRegroupement}]` } } }),
});
