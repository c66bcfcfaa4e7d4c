import { type QuestionPrincipale, type ReponseQuestionnaire, type Survey } from './questionnaire.model';
import { type ChoixFaits, type QuestionRisque } from './questions';

interface Place {
  bloc: number;
  sousBloc: number;
  principale: number;
  /** Among the answers of the sub-block: not always the order of its questions. */
  position: number;
  /** Several make one answer. */
  questions: readonly QuestionRisque[];
  /** Each choice is one text, also when it has several codes. */
  enTextes?: boolean;
}

const place = (
  [bloc, sousBloc, principale, position]: [number, number, number, number],
  questions: readonly QuestionRisque[],
  enTextes = false,
): Place => ({ bloc, sousBloc, principale, position, questions, enTextes });

const PLACES: readonly Place[] = [
  place([1, 0, 0, 0], ['connaissance']),
  place([1, 1, 0, 0], ['monetaire', 'obligations', 'actions', 'diversifie'], true),
  place([1, 2, 0, 0], ['risque_diversifie'], true),
  place([1, 2, 1, 1], ['baisse_obligations'], true),
  place([1, 2, 2, 2], ['rendement_risque'], true),
  place([1, 2, 3, 3], ['plusieurs_fonds', 'perte_actions'], true),
  place([2, 0, 0, 0], ['stabilite']),
  place([2, 1, 0, 0], ['baisse']),
  place([2, 1, 1, 1], ['gain']),
  place([2, 2, 1, 0], ['perte']),
  place([2, 2, 0, 1], ['scenario']),
  place([3, 0, 0, 0], ['retraite']),
  place([3, 1, 0, 0], ['capacite']),
];

/** The questionnaire with the saver's answers. Fails when it does not offer what was chosen. */
export function remplir(survey: Survey, naissance: string | undefined, choix: ChoixFaits): Survey {
  const rempli = structuredClone(survey);
  const sousBlocOf = ({ bloc, sousBloc }: Pick<Place, 'bloc' | 'sousBloc'>) => {
    const trouve = rempli.blocs[bloc].sousBlocs[sousBloc];
    trouve.reponses ??= [];
    return { ...trouve, reponses: trouve.reponses };
  };
  if (naissance) {
    const { questionPrincipale, reponses } = sousBlocOf({ bloc: 0, sousBloc: 0 });
    const { codeQuestion, poids } = questionPrincipale[0];
    reponses[0] = { codeQuestion, codeReponse: [], poids, valeur: `${naissance}T00:00:00.000Z` };
  }
  for (const endroit of PLACES) {
    const codes = endroit.questions.flatMap((question) => choix[question] ?? []);
    if (codes.length < endroit.questions.length) continue;
    const { questionPrincipale, reponses } = sousBlocOf(endroit);
    reponses[endroit.position] = repondre(questionPrincipale[endroit.principale], codes, endroit.enTextes);
  }
  return rempli;
}

function repondre(principale: QuestionPrincipale, codes: string[], enTextes = false): ReponseQuestionnaire {
  const choisies = codes.map((code, i) => {
    const trouvee = principale.questions[i].reponses.find((offerte) => offerte?.codeReponse?.[0] === code);
    if (!trouvee) throw new Error(`The questionnaire does not offer ${code}`);
    return trouvee;
  });
  return {
    codeQuestion: principale.codeQuestion,
    codeReponse: choisies.flatMap(({ codeReponse }) => (enTextes ? codeReponse.join(',') : codeReponse)),
    poids: principale.poids,
    valeur: choisies.reduce((total, { valeur }) => total + valeur, 0),
  };
}
