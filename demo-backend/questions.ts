import { bilingue } from './langue.ts';

/** An article of the knowledge base, with the topics that ask for it. */
interface Article {
  id: string;
  topics: RegExp;
  name: string;
  content: string;
  /** Other articles, by id. */
  voirAussi?: string[];
  /** The theme under which the article stands. */
  theme: string;
}

/** The knowledge base: what savers ask. */
export const QUESTIONS: Article[] = [
  {
    id: '1',
    theme: 'disponible',
    topics: /WEB|PLAN|_D_|_REMB_|_AMED_/,
    name: bilingue('Quand puis-je retirer mon argent ?', 'When can I withdraw my money?'),
    content: bilingue(
      '<p>L\'argent du PEE est disponible après 5 ans, celui de la retraite quand vous y partez. </p><p><button type="button" class="bouton bouton--lien" data-toggle="collapse" data-target="#plus-tot" aria-expanded="false">Et avant ?</button></p><p id="plus-tot" class="collapse">Un mariage, un achat de logement ou un départ de l\'entreprise permettent de retirer plus tôt.</p><p><a href="/#/dashboard/echeances">Voir mes dates</a></p>',
      '<p>Money in your PEE is available after 5 years, retirement money when you retire.</p><p><button type="button" class="bouton bouton--lien" data-toggle="collapse" data-target="#plus-tot" aria-expanded="false">And before that?</button></p><p id="plus-tot" class="collapse">If you marry, buy a home or leave your employer, you can withdraw it earlier.</p><p><a href="/#/dashboard/echeances">See my dates</a></p>',
    ),
    voirAussi: ['5', '4'],
  },
  {
    id: '2',
    theme: 'fonds',
    topics: /WEB|PLAN|_VEK$|_REPART$|_ARB(_|$)/,
    name: bilingue('Que change un autre fonds ?', 'What does another fund change?'),
    content: bilingue(
      "<p>Votre argent reste dans le même plan, avec les mêmes dates. Seuls le risque et le gain possible changent. Chaque fonds a ses propres frais, déjà déduits du prix d'une part.</p>",
      '<p>Your money stays in the same plan, with the same dates. Only the risk and the possible gain change. Each fund has fees of its own, already taken out of the price of a unit.</p>',
    ),
  },
  {
    id: '3',
    theme: 'impots',
    topics: /WEB|_VV$|^bri$/,
    name: bilingue('Mes versements baissent-ils mes impôts ?', 'Do my payments lower my taxes?'),
    content: bilingue(
      "<p>Oui, ceux que vous faites dans un plan de retraite, dans la limite de votre plafond. L'argent est alors imposé à la sortie.</p>",
      '<p>Yes, those that you make into a retirement plan, up to your allowance. The money is then taxed when you take it out.</p>',
    ),
  },
  {
    id: '4',
    theme: 'depart',
    topics: /WEB|PLAN|_COTIZ$|^bri$/,
    name: bilingue(
      "Que devient mon épargne si je quitte l'entreprise ?",
      'What happens to my savings if I leave my employer?',
    ),
    content: bilingue(
      '<p>Elle reste à vous. Vous pouvez la laisser ici, la retirer du PEE ou la transférer dans le plan de votre nouvelle entreprise.</p>',
      '<p>They stay yours. You can leave them here, withdraw them from your PEE or transfer them to the plan of your new employer.</p>',
    ),
  },
  {
    id: '5',
    theme: 'deblocage',
    topics: /WEB|_REMB_/,
    name: bilingue(
      "Quels justificatifs faut-il pour retirer l'argent plus tôt ?",
      'Which documents do I need to withdraw money early?',
    ),
    content: bilingue(
      '<p>Ils dépendent de la raison : un acte de mariage, un compromis de vente. La vidéo montre où les envoyer.</p><video data-video-id="deblocage"></video>',
      '<p>It depends on the reason: a marriage certificate, a preliminary sale agreement. The video shows where to send them.</p><video data-video-id="deblocage"></video>',
    ),
    voirAussi: ['1'],
  },
  {
    id: '6',
    theme: 'prime',
    topics: /_(INT|RSP)$/,
    name: bilingue('Que se passe-t-il si je ne réponds pas ?', "What happens if I don't answer?"),
    content: bilingue(
      "<p>Votre prime est placée comme le dit votre lettre. Vous pouvez choisir autrement jusqu'à la date limite.</p>",
      '<p>Your bonus is invested as your letter says. You can choose otherwise until the deadline.</p>',
    ),
  },
  {
    id: '7',
    theme: 'abondement',
    topics: /_ABO$/,
    name: bilingue("Combien l'entreprise ajoute-t-elle ?", 'How much does my employer add?'),
    content: bilingue(
      "<p>Une part de ce que vous placez, jusqu'à un montant qu'elle fixe. Cet argent est bloqué comme le vôtre.</p>",
      '<p>A share of what you invest, up to an amount that your employer sets. This money is locked like yours.</p>',
    ),
  },
];

export interface Theme {
  topic: { id: string; name: string };
  topicTree: Theme[];
}

const theme = (id: string, name: string, topicTree: Theme[] = []): Theme => ({ topic: { id, name }, topicTree });

export const THEMES: Theme[] = [
  theme('retirer', bilingue('Retirer mon argent', 'Withdrawing my money'), [
    theme('disponible', bilingue("L'argent disponible", 'Available money')),
    theme('deblocage', bilingue('Retirer plus tôt', 'Withdrawing early')),
  ]),
  theme('fonds', bilingue('Choisir mes fonds', 'Choosing my funds')),
  theme('impots', bilingue('Les impôts', 'Taxes')),
  theme('depart', bilingue("Quitter l'entreprise", 'Leaving my employer')),
  theme('verser', bilingue('Verser', 'Paying in')),
  theme('prime', bilingue('Participation et intéressement', 'Profit-sharing and incentive bonuses')),
  theme('abondement', bilingue("Ce que l'entreprise ajoute", 'What my employer adds')),
  theme('retraite', bilingue('Préparer ma retraite', 'Preparing for retirement')),
  theme('releves', bilingue('Mes relevés', 'My statements')),
  theme('profil', bilingue('Mes coordonnées', 'My contact details')),
  theme('acces', bilingue('Me connecter', 'Logging in')),
  theme('frais', bilingue('Les frais', 'Fees')),
];
