import { type ClickTag } from './tag.model';
import { type Individu } from '../individu/individu.model';

/** The employer, as far as measuring reads it. */
export interface EntrepriseTag {
  parametreAbondement?: { modeAbondement?: string };
  habilitationEntreprise?: { flagCommunicationAbd?: boolean };
}

const RICHNESS = [2_000, 10_000, 30_000, 80_000, 150_000];

/** The class of a sum of savings, from 1 (nothing) to 7. */
export function getIndividuCategory(total: number): number {
  if (!total) return 1;
  const category = RICHNESS.findIndex((limit) => total <= limit);
  return category === -1 ? 7 : category + 2;
}

const RISK_CLASSES = [
  'DIVEP-PRUDENT-1',
  'DIVEP-PRUDENT-2',
  'DIVEP-EQUILIBRE',
  'DIVEP-DYNAMIQUE-1',
  'DIVEP-DYNAMIQUE-2',
];

export const getCategorieProfilRisque = (codeQuestionnaire = '') =>
  RISK_CLASSES.indexOf(codeQuestionnaire) + 1 || '[0]';

export function getTypeAbondement({ parametreAbondement, habilitationEntreprise }: EntrepriseTag) {
  const mode = parametreAbondement?.modeAbondement;
  if (mode === 'SANS_ABD') return 'Non_disponible';
  return habilitationEntreprise?.flagCommunicationAbd && mode !== 'ENT_CALC' ? 'Disponible' : 'Non_communique';
}

/** Whether the saver has robo-advice, could have it, or neither. */
export function getRoboAdvisor({ idEntDivEp, idEntDivEpAcces }: Individu) {
  if (idEntDivEp) return 'Souscrit';
  return idEntDivEpAcces ? 'Disponible' : 'Non_disponible';
}

const UNITS = ['B', 'kB', 'MB', 'GB'];

export function formatBytes(bytes: number): string {
  const power = bytes < 1 ? 0 : Math.min(Math.floor(Math.log10(bytes) / 3), UNITS.length - 1);
  return `${Number((bytes / 1000 ** power).toFixed(1))} ${UNITS[power]}`;
}

const SSO_CLICKS: Record<string, Pick<ClickTag, 'name' | 'level2' | 'chapter1'>> = {
  'profil-epargnant': { name: 'fiche_detaillee', level2: '1' },
  'reponses-tobrin': { name: 'plus_de_questions', level2: '4' },
  messagerie: { name: 'aide', level2: '4' },
  'guide-tarifaire': { name: 'guide_tarifaire', level2: '5', chapter1: 'informations_utiles' },
};

/** The tag of a click on a link to a partner or a sister site. */
export const getSsoClickTagInfo = (code: string): ClickTag => ({
  type: 'exit',
  ...(SSO_CLICKS[code] ?? SSO_CLICKS['profil-epargnant']),
});
