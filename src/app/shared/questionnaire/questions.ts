/** The answers that each question offers, in the order of the screen, as the codes that the back end knows. */
export const CHOIX = {
  connaissance: ['limited', 'generic', 'enough', 'good'],
  monetaire: ['jamais', 'parfois', 'regul'],
  obligations: ['jamais1', 'parfois1', 'regul1'],
  actions: ['jamais2', 'parfois2', 'regul2'],
  diversifie: ['jamais3', 'parfois3', 'regul3'],
  risque_diversifie: ['superieur', 'inferieur', 'subjectif', 'unknown1'],
  baisse_obligations: ['never', 'idk', 'little', 'unknown2'],
  rendement_risque: ['vrai', 'faux', 'unknown3'],
  plusieurs_fonds: ['vrai1', 'faux1', 'unknown4'],
  perte_actions: ['vrai2', 'faux2', 'unknown5'],
  stabilite: ['jamais', 'parfois', 'regul'],
  baisse: ['jamais1', 'parfois1', 'regul1'],
  perte: ['pourcentage', 'pourcentage1', 'pourcentage2'],
  gain: ['poucentage', 'poucentage1', 'poucentage2'],
  scenario: ['low', 'medium', 'high'],
  retraite: ['minoritaire', 'importante', 'essentielle'],
  capacite: ['faible', 'moyennes', 'elevee'],
} as const;

export type QuestionRisque = keyof typeof CHOIX;
export type Code<Q extends QuestionRisque = QuestionRisque> = (typeof CHOIX)[Q][number];
export type ChoixFaits = { readonly [Q in QuestionRisque]?: Code<Q> };

export interface EtapeQuestionnaire {
  /** Under the questionnaire's root. */
  path: string;
  tag: string;
  questions: readonly QuestionRisque[];
  /** Asked only of those who know little of funds. */
  isComplement?: boolean;
}

const complement = (rang: number, ...questions: QuestionRisque[]): EtapeQuestionnaire => ({
  path: `questions-complementaires/question${rang}`,
  tag: `profil_question${rang}`,
  questions,
  isComplement: true,
});

export const ETAPES: readonly EtapeQuestionnaire[] = [
  { path: 'date-naissance', tag: 'profil_date_naissance', questions: [] },
  { path: 'connaissance', tag: 'profil_connaissance', questions: ['connaissance'] },
  {
    path: 'supports',

    tag: 'profil_supports',
    questions: ['monetaire', 'obligations', 'actions', 'diversifie'],
  },
  complement(1, 'risque_diversifie'),
  complement(2, 'baisse_obligations'),
  complement(3, 'rendement_risque'),
  complement(4, 'plusieurs_fonds', 'perte_actions'),
  { path: 'affirmations', tag: 'profil_affirmation', questions: ['stabilite', 'baisse'] },
  { path: 'gains', tag: 'profil_gains', questions: ['perte', 'gain'] },
  { path: 'scenarios', tag: 'profil_scenarios', questions: ['scenario'] },
  { path: 'coherence', tag: 'profil_coherence', questions: [] },
  { path: 'situation', tag: 'profil_situation', questions: ['retraite', 'capacite'] },
];

/** The step that sends. */
export const DERNIERE = 'situation';

/** The first step without its answers before this one. Extra questions count only where they are asked. */
export function getEtapeManquante(
  avant: string,
  { naissance, choix = {}, avecComplements }: { naissance?: string; choix?: ChoixFaits; avecComplements?: boolean },
): EtapeQuestionnaire | undefined {
  const index = ETAPES.findIndex(({ path }) => path === avant);
  return ETAPES.slice(0, index).find(
    ({ path, questions, isComplement }) =>
      (!isComplement || avecComplements) &&
      (path === 'date-naissance' ? !naissance : questions.some((question) => !choix[question])),
  );
}

/** The pages of a step, one for each of its questions. */
const getPages = (racine: string, { path, questions }: EtapeQuestionnaire): string[] => [
  `${racine}/${path}`,
  ...questions.slice(1).map((_, i) => `${racine}/${path}?question=${i + 2}`),
];

/**
 * The way through the questionnaire, for a `Chemin`: each answer is a step of it. Those that are not asked count, so that
 * nobody has further to go than it seemed.
 */
export const getQuestionsRisque = (racine: string, isPosee: (etape: EtapeQuestionnaire) => boolean): string[][] =>
  ETAPES.flatMap((etape) => getPages(racine, etape).map((page) => (isPosee(etape) ? [page] : [])));
