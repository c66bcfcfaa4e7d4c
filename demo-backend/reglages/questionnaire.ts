import type {
  QuestionPrincipale,
  ReponseQuestionnaire,
  Survey,
} from '../../src/app/shared/questionnaire/questionnaire.model.ts';
import type { Code, QuestionRisque } from '../../src/app/shared/questionnaire/questions.ts';

/** Every code that the saver's screens offer, in the order of its worth: 0, 1, 2 ... */
const VALEURS: { [Q in QuestionRisque]: readonly Code<Q>[] } = {
  connaissance: ['limited', 'generic', 'enough', 'good'],
  monetaire: ['jamais', 'parfois', 'regul'],
  obligations: ['jamais1', 'parfois1', 'regul1'],
  actions: ['jamais2', 'parfois2', 'regul2'],
  diversifie: ['jamais3', 'parfois3', 'regul3'],
  risque_diversifie: ['unknown1', 'superieur', 'subjectif', 'inferieur'],
  baisse_obligations: ['unknown2', 'never', 'little', 'idk'],
  rendement_risque: ['unknown3', 'faux', 'vrai'],
  plusieurs_fonds: ['unknown4', 'faux1', 'vrai1'],
  perte_actions: ['unknown5', 'faux2', 'vrai2'],
  stabilite: ['regul', 'parfois', 'jamais'],
  baisse: ['jamais1', 'parfois1', 'regul1'],
  perte: ['pourcentage', 'pourcentage1', 'pourcentage2'],
  gain: ['poucentage', 'poucentage1', 'poucentage2'],
  scenario: ['low', 'medium', 'high'],
  retraite: ['essentielle', 'importante', 'minoritaire'],
  capacite: ['faible', 'moyennes', 'elevee'],
};

const principale = (codeQuestion: string, questions: QuestionRisque[], poids = 1): QuestionPrincipale => ({
  codeQuestion,
  poids,
  questions: questions.map((question) => ({
    // A choice that was withdrawn leaves its place empty.
    reponses: [null, ...VALEURS[question].map((code, valeur) => ({ codeReponse: [code], valeur }))],
  })),
});
const sousBloc = (...questionPrincipale: QuestionPrincipale[]) => ({ questionPrincipale, reponses: [] });

export const questionnaire = (): Survey & { version: string; fin: null } => ({
  version: 'DIVEP-3',
  fin: null,
  blocs: [
    { sousBlocs: [sousBloc(principale('NAISSANCE', [], 0))] },
    {
      sousBlocs: [
        sousBloc(principale('CONNAISSANCE', ['connaissance'])),
        sousBloc(principale('EXPERIENCE', ['monetaire', 'obligations', 'actions', 'diversifie'])),
        sousBloc(
          principale('COMPLEMENT1', ['risque_diversifie'], 0),
          principale('COMPLEMENT2', ['baisse_obligations'], 0),
          principale('COMPLEMENT3', ['rendement_risque'], 0),
          principale('COMPLEMENT4', ['plusieurs_fonds', 'perte_actions'], 0),
        ),
      ],
    },
    {
      sousBlocs: [
        sousBloc(principale('RISQUE', ['stabilite'])),
        sousBloc(principale('RENDEMENT', ['baisse']), principale('HORIZON', ['gain'])),
        sousBloc(principale('SCENARIO', ['scenario']), principale('PERTE', ['perte'])),
      ],
    },
    { sousBlocs: [sousBloc(principale('RETRAITE', ['retraite'])), sousBloc(principale('CAPACITE', ['capacite']))] },
  ],
});

const reponsesOf = ({ blocs }: Survey): ReponseQuestionnaire[] =>
  blocs.flatMap(({ sousBlocs }) => sousBlocs.flatMap(({ reponses }) => (reponses ?? []).filter(Boolean)));
const reponseA = (survey: Survey, code: string) => reponsesOf(survey).find(({ codeQuestion }) => codeQuestion === code);

/** Savers who have never held a fund are asked a little more. */
export const hasComplements = (survey: Survey) => reponseA(survey, 'EXPERIENCE')?.valeur === 0;

/** The saver agrees with both statements, or with neither. */
export function isIncoherent(survey: Survey): boolean {
  const [risque, rendement] = ['RISQUE', 'RENDEMENT'].map((code) => reponseA(survey, code)?.codeReponse[0]);
  return (risque === 'regul' && rendement === 'regul1') || (risque === 'jamais' && rendement === 'jamais1');
}

const NIVEAUX: [string, number][] = [
  ['PRUDENT-1', 5],
  ['PRUDENT-2', 10],
  ['EQUILIBRE', 15],
  ['DYNAMIQUE-1', 20],
  ['DYNAMIQUE-2', Infinity],
];
/** Without the extra questions. */
const ATTENDUES = [
  'NAISSANCE',
  'CONNAISSANCE',
  'EXPERIENCE',
  'RISQUE',
  'RENDEMENT',
  'HORIZON',
  'SCENARIO',
  'PERTE',
  'RETRAITE',
  'CAPACITE',
];

/** Nothing for a questionnaire that lacks an answer. */
export function noter(survey: Survey) {
  if (ATTENDUES.some((code) => !reponseA(survey, code)?.codeQuestion)) return undefined;
  const noteGlobale = reponsesOf(survey)
    .filter(({ codeQuestion }) => codeQuestion !== 'NAISSANCE')
    .reduce((total, { valeur, poids }) => total + Number(valeur) * poids, 0);
  return { noteGlobale, niveauRisque: { code: NIVEAUX.find(([, max]) => noteGlobale <= max)![0] } };
}
