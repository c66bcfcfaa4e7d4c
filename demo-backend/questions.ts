/** The knowledge base: what savers ask, by topic. */
export const QUESTIONS = [
  {
    id: '1',
    topics: /WEB|PLAN|_D_/,
    name: 'Quand puis-je retirer mon argent ?',
    content:
      "<p>L'argent du PEE est disponible après 5 ans, celui de la retraite quand vous y partez. Un mariage, un achat de logement ou un départ de l'entreprise l'ouvrent plus tôt.</p><p><a href=\"/#/dashboard/echeances\">Voir mes dates</a></p>",
  },
  {
    id: '2',
    topics: /WEB|PLAN|_VEK$/,
    name: 'Que change un autre fonds ?',
    content:
      "<p>Votre argent reste dans le même plan, avec les mêmes dates. Seuls le risque et le gain possible changent. C'est sans frais.</p>",
  },
  {
    id: '3',
    topics: /WEB|_VV$/,
    name: 'Mes versements baissent-ils mes impôts ?',
    content:
      "<p>Oui, ceux que vous faites sur un plan de retraite, dans la limite de votre plafond. L'argent est alors imposé à la sortie.</p>",
  },
  {
    id: '4',
    topics: /WEB|PLAN|_COTIZ$/,
    name: "Que devient mon épargne si je quitte l'entreprise ?",
    content:
      "<p>Elle reste à vous. Vous pouvez la laisser ici, la retirer du PEE ou l'emmener chez un autre employeur.</p>",
  },
];
