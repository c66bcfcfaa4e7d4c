import { CHOIX, type QuestionRisque } from './questions';
import { type Choix } from '../champs/cartes-choix.component';

interface TextesQuestion {
  /** Ends of the keys of its texts. */
  titre: string;
  aide?: string;
  /** In the order of the codes; a second one says more. */
  choix: readonly (string | readonly [string, string])[];
  images?: readonly string[];
}

const FREQUENCES = ['jamais', 'parfois', 'regul'];
const ACCORDS = ['pas_daccord', 'moyennement_daccord', 'daccord'];
const VRAI_FAUX = ['vrai', 'faux', 'unknown'];

const TEXTES: Record<QuestionRisque, TextesQuestion> = {
  connaissance: {
    titre: 'actuel',
    choix: [
      ['limite', 'ignore'],
      ['generique', 'differentes'],
      ['plubonnes', 'instruments'],
      ['bonnes', 'bonnec'],
    ],
  },
  monetaire: { titre: 'fond_mon', aide: 'fond_mon_explication', choix: FREQUENCES },
  obligations: { titre: 'fond_obliga', aide: 'fond_obliga_explication', choix: FREQUENCES },
  actions: { titre: 'fond_act', aide: 'fond_act_explication', choix: FREQUENCES },
  diversifie: { titre: 'fond_dive', aide: 'fond_dive_explication', choix: FREQUENCES },
  risque_diversifie: { titre: 'diversifie', choix: ['superieur', 'inferieur', 'indicateur', 'unknown'] },
  baisse_obligations: { titre: 'obligatoire', choix: ['pas_baisser', 'peut_baisser', 'baisser_1', 'unknown'] },
  rendement_risque: { titre: 'rendement_risque', aide: 'vrai_ou_faux', choix: VRAI_FAUX },
  plusieurs_fonds: { titre: 'plusieurs_fonds', aide: 'vrai_ou_faux', choix: VRAI_FAUX },
  perte_actions: { titre: 'perte_actions', aide: 'vrai_ou_faux', choix: VRAI_FAUX },
  stabilite: { titre: 'stabilite', aide: 'avis_affirmations', choix: ACCORDS },
  baisse: { titre: 'accepter_baisse', aide: 'avis_affirmations', choix: ACCORDS },
  perte: { titre: 'marches', choix: ['pour_5', 'pour_10', 'pour_15'] },
  gain: { titre: 'horizon', choix: ['pour_5', 'pour_10', 'pour_20'] },
  scenario: {
    titre: 'verser1',
    aide: 'rendement',
    choix: [
      ['verser2', 'verser2_detail'],
      ['verser4', 'verser4_detail'],
      ['verser5', 'verser5_detail'],
    ],
    images: ['scenario1.svg', 'scenario2.svg', 'scenario3.svg'],
  },
  retraite: {
    titre: 'pourcentage',
    aide: 'pourcentage_explication',
    choix: ['minoritaire', 'importante', 'essentielle'],
  },
  capacite: { titre: 'estime', aide: 'estime_explication', choix: ['faible', 'moyennes', 'elevee'] },
};

const cle = (fin: string) => `profil-epargnant#ui.page.profil-epargnant.${fin}`;

/** A question as the screen asks it. */
export function getQuestion(question: QuestionRisque) {
  const { titre, aide, choix, images } = TEXTES[question];
  return {
    titre: cle(titre),
    aide: aide && cle(aide),
    choix: CHOIX[question].map((valeur, i): Choix => {
      const [text, detail] = [choix[i]].flat();
      return { valeur, text: cle(text), detail: detail && cle(detail), imageLink: images?.[i] };
    }),
  };
}
