import { type Individu } from '@app/core/individu/individu.model';

export interface ReponseQuestionnaire {
  codeQuestion: string;
  /** The chosen codes; where one answer is made of several choices, one for each. */
  codeReponse: string[];
  poids: number;
  /** The birth date, or what the choices are worth together. */
  valeur: number | string;
}

export interface QuestionPrincipale {
  codeQuestion: string;
  poids: number;
  questions: { reponses: ({ codeReponse: string[]; valeur: number } | null)[] }[];
}

/** The questionnaire as the back end serves it. It goes back whole, with what nobody here knows of. */
export interface Survey {
  blocs: {
    sousBlocs: { questionPrincipale: QuestionPrincipale[]; reponses?: ReponseQuestionnaire[] | null }[];
  }[];
}

/** The result that the back end works out of the answers. */
export interface Score {
  resultat: { noteGlobale: number; niveauRisque: { code: string } };
}

/** The profile as the saver's record keeps it. */
export interface ResultatQuestionnaire {
  noteQuestionnaire: number;
  codeQuestionnaire: string;
  versionQuestionnaire: string;
}

/** From the safest. */
export const PROFILS = [
  'DIVEP-PRUDENT-1',
  'DIVEP-PRUDENT-2',
  'DIVEP-EQUILIBRE',
  'DIVEP-DYNAMIQUE-1',
  'DIVEP-DYNAMIQUE-2',
];
/** Questionnaires that one day takes. */
const MAX_PAR_JOUR = 5;

/** Only what the back end has taken in is the saver's profile. */
export function getProfilEnregistre(individu?: Individu): { code: string; date?: string } | undefined {
  const { codeQuestionnaire: code, dateQuestionnaire: date } = individu?.individuProfilDto ?? {};
  return individu?.statutPcoMif === 'INTEG' && code ? { code, date } : undefined;
}

/** A record that does not count them has none of today. */
export const peutRemplirQuestionnaire = (individu?: Individu) =>
  !!individu && (individu.nbPcoMifDateDuJour ?? 0) < MAX_PAR_JOUR;
