/** An article of the knowledge base, with the topics that ask for it; without any it is found by its words. */
interface Article {
  id: string;
  topics?: RegExp;
  name: string;
  content: string;
  /** What else savers call it, when they search. */
  mots?: string;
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
    name: 'Quand puis-je retirer mon argent ?',
    content:
      '<p>L\'argent du PEE est disponible après 5 ans, celui de la retraite quand vous y partez. </p><p><button type="button" class="bouton bouton--lien" data-toggle="collapse" data-target="#plus-tot" aria-expanded="false">Et avant ?</button></p><p id="plus-tot" class="collapse">Certains événements permettent de retirer plus tôt l\'argent du PEE : mariage ou Pacs, troisième enfant, divorce avec la garde d\'un enfant, achat de logement, invalidité, départ de l\'entreprise… Pour la retraite, les cas sont plus rares.</p><p><a href="/#/dashboard/echeances">Voir mes dates</a></p>',
    mots: 'je suis divorcée divorcer pacse pacser naissance bébé enceinte adoption licenciée licenciement handicap',
    voirAussi: ['5', '4'],
  },
  {
    id: '2',
    theme: 'fonds',
    topics: /WEB|PLAN|_VEK$|_REPART$|_ARB(_|$)/,
    name: 'Que change un autre fonds ?',
    content:
      "<p>Votre argent reste dans le même plan, avec les mêmes dates. Seuls le risque et le gain possible changent. Chaque fonds a ses propres frais, déjà déduits du prix d'une part.</p>",
  },
  {
    id: '3',
    theme: 'impots',
    topics: /WEB|_VV$|^bri$/,
    name: 'Mes versements baissent-ils mes impôts ?',
    content:
      "<p>Oui, si votre plan de retraite le permet : « Verser » vous le dit. C'est dans la limite de votre plafond, et l'argent est alors imposé à la sortie.</p>",
  },
  {
    id: '4',
    theme: 'depart',
    topics: /WEB|PLAN|_COTIZ$|^bri$/,
    name: "Que devient mon épargne si je quitte l'entreprise ?",
    content:
      '<p>Elle reste à vous. Vous pouvez la laisser ici, la retirer du PEE ou la transférer dans le plan de votre nouvelle entreprise.</p>',
    mots: 'je suis licenciée licenciement démission démissionner chômage',
  },
  {
    id: '5',
    theme: 'deblocage',
    topics: /WEB|_REMB_/,
    name: "Quels justificatifs faut-il pour retirer l'argent plus tôt ?",
    content:
      '<p>Ils dépendent de la raison : un acte de mariage, un compromis de vente. La vidéo montre où les envoyer.</p><video data-video-id="deblocage"></video>',
    voirAussi: ['1'],
  },
  {
    id: '6',
    theme: 'prime',
    topics: /_(INT|RSP)$/,
    name: 'Que se passe-t-il si je ne réponds pas ?',
    content:
      "<p>Votre prime est placée comme le dit votre lettre. Vous pouvez choisir autrement jusqu'à la date limite.</p>",
  },
  {
    id: '7',
    theme: 'abondement',
    topics: /_ABO$/,
    name: "Combien l'entreprise ajoute-t-elle ?",
    content:
      "<p>Une part de ce que vous placez, jusqu'à un montant qu'elle fixe. Cet argent est bloqué comme le vôtre.</p>",
  },
  {
    id: '8',
    theme: 'deblocage',
    name: 'Que devient mon épargne si je meurs ?',
    content:
      '<p>À votre décès, elle revient à vos proches, même si elle est bloquée. Ce que gère un assureur, comme un contrat de retraite, va à votre conjoint, sinon à vos enfants. Le reste va à vos héritiers.</p><p><a href="/#/profil/clause-beneficiaire">Qui reçoit votre épargne à votre décès</a></p>',
    mots: 'mort mourir décéder décède héritage succession bénéficiaire mari femme famille',
  },
  {
    id: '9',
    theme: 'profil',
    name: 'Puis-je être rappelé ?',
    content:
      '<p>Oui. Demandez-le dans un message : nous vous envoyons un lien pour choisir le jour. Nous appelons le numéro de mobile de votre profil.</p><p><a href="/#/customerService/mailbox">Écrire un message</a></p>',
    mots: "rappeler rappelée téléphone téléphoner rendez-vous parler à un conseiller quelqu'un",
  },
  {
    id: '10',
    theme: 'profil',
    name: 'Que devient mon épargne si je quitte la France ?',
    content:
      '<p>Elle reste à vous, dans les mêmes plans. Quitter la France ne permet pas de la retirer plus tôt. Donnez-nous votre nouvelle adresse dès que vous la connaissez.</p><p><a href="/#/profil/coordonnees">Changer d\'adresse</a></p>',
    mots: "partir vivre déménager à l'étranger expatriation expatrié pays",
  },
];

export interface Theme {
  topic: { id: string; name: string };
  topicTree: Theme[];
}

const theme = (id: string, name: string, topicTree: Theme[] = []): Theme => ({ topic: { id, name }, topicTree });

export const THEMES: Theme[] = [
  theme('retirer', 'Retirer mon argent', [
    theme('disponible', "L'argent disponible"),
    theme('deblocage', 'Retirer plus tôt'),
  ]),
  theme('fonds', 'Choisir mes fonds'),
  theme('impots', 'Les impôts'),
  theme('depart', "Quitter l'entreprise"),
  theme('verser', 'Verser'),
  theme('prime', 'Participation et intéressement'),
  theme('abondement', "Ce que l'entreprise ajoute"),
  theme('retraite', 'Préparer ma retraite'),
  theme('releves', 'Mes relevés'),
  theme('profil', 'Mes coordonnées'),
  theme('acces', 'Me connecter'),
  theme('frais', 'Les frais'),
];
