import { randomUUID } from 'node:crypto';
import type { FastifyRequest } from 'fastify';
import { dernierOuvre, jour, joursOuvresApres, maintenant, veille } from '../commun/jours.ts';
import { bilingue } from '../commun/langue.ts';
import { type MessageTenu, type Saver, saverOf } from '../commun/saver.ts';
import { editionOf, type SiteEdition } from '../reglages/editions.ts';
import { employeursOf } from '../reglages/employeurs.ts';
import { ouvrirRendezVous } from './rendez-vous.ts';

/** Open days until customer service answers. */
const DELAI = 2;

/** The date and time in Paris. */
const heureDeParis = () => new Date(maintenant()).toLocaleString('sv-SE', { timeZone: 'Europe/Paris' });

/** So many open days before today. */
const ouvresAvant = (nombre: number): string => (nombre ? dernierOuvre(veille(ouvresAvant(nombre - 1))) : jour());

/** Who writes to savers, and reads them. */
const serviceOf = ({ labelTc, tcc }: SiteEdition) => `${labelTc} <service@${tcc}.example>`;

function recu(
  activityid: string,
  createdate: string,
  subject: string | undefined,
  htmlcontent: string,
  details: Pick<Partial<MessageTenu>, 'isRead' | 'pieces'> = {},
) {
  return (email: string, service: string): MessageTenu => ({
    activityid,
    boite: 'SMB_VEK',
    dossier: 'received',
    subject,
    htmlcontent,
    createdate,
    isRead: false,
    numattachments: details.pieces?.length ?? 0,
    fromemailaddress: service,
    toemailaddress: email,
    customAttribute: { equipe: 'VEK' },
    ...details,
  });
}

/** What a saver has written. */
function envoye(createdate: string, isRepondu: boolean, subject: string, textcontent: string) {
  return (email: string, service: string): MessageTenu => ({
    activityid: randomUUID(),
    boite: 'SMB_VEK',
    dossier: 'sent',
    subject,
    textcontent,
    createdate,
    isRead: true,
    isRepondu,
    fromemailaddress: email,
    toemailaddress: service,
  });
}

const ANTICIPE = {
  objet: ['Retrait anticipé', 'Early withdrawal'],
  titre: bilingue('Votre question sur le retrait anticipé', 'Your question about early withdrawal'),
} as const;
/** What savers have asked about taking money out, in French and in English: a contract is not released for a home. */
const QUESTIONS = {
  epargne: {
    ...ANTICIPE,
    question: ['Puis-je retirer mon argent pour acheter un logement\u00a0?', 'Can I withdraw my money to buy a home?'],
    reponse: [
      'Vous pouvez retirer cet argent pour un achat de logement. Les justificatifs à envoyer sont dans le document joint.',
      'Yes, you can withdraw this money to buy a home. The attached file says which documents to send.',
    ],
    fichier: bilingue('justificatifs-achat.pdf', 'home-purchase-documents.pdf'),
  },
  contrat: {
    ...ANTICIPE,
    question: [
      "Puis-je retirer l'argent de mon contrat si je suis en invalidité\u00a0?",
      'Can I withdraw the money of my contract if I have a disability?',
    ],
    reponse: [
      "Vous pouvez retirer cet argent en cas d'invalidité. Les justificatifs à envoyer sont dans le document joint.",
      'Yes, you can withdraw this money in case of disability. The attached file says which documents to send.',
    ],
    fichier: bilingue('justificatifs-invalidite.pdf', 'disability-documents.pdf'),
  },
  retraite: {
    objet: ['Retraits réguliers', 'Regular withdrawals'],
    titre: bilingue('Votre question sur les retraits réguliers', 'Your question about regular withdrawals'),
    question: ['Puis-je recevoir une somme chaque mois\u00a0?', 'Can I receive an amount every month?'],
    reponse: [
      'Vous pouvez recevoir une somme chaque mois. Le document joint dit comment faire.',
      'Yes, you can receive an amount every month. The attached file says how to do it.',
    ],
    fichier: bilingue('retraits-reguliers.pdf', 'regular-withdrawals.pdf'),
  },
} as const;

const usuels = (
  edition: SiteEdition,
  releveLe: string | undefined,
  { objet, titre, question, reponse, fichier }: (typeof QUESTIONS)[keyof typeof QUESTIONS],
) => [
  recu(
    '7103',
    `${ouvresAvant(1)} 10:12:00`,
    titre,
    bilingue(
      `Bonjour,\n\n${reponse[0]}\n\nBien à vous,\nInès, ${edition.labelTc}\n\n --Original Message-- \nTo: ${serviceOf(edition)}\nSubject: ${objet[0]}\n\n${question[0]}`,
      `Hello,\n\n${reponse[1]}\n\nKind regards,\nInès, ${edition.labelTc}\n\n --Original Message-- \nTo: ${serviceOf(edition)}\nSubject: ${objet[1]}\n\n${question[1]}`,
    ),
    { pieces: [{ id: '1', fileName: fichier }] },
  ),
  envoye(`${ouvresAvant(1 + DELAI)} 18:40:00`, true, bilingue(objet[0], objet[1]), bilingue(question[0], question[1])),
  ...(releveLe
    ? [
        recu(
          '7102',
          `${releveLe} 00:00:00`,
          bilingue('Votre relevé annuel', 'Your annual statement'),
          bilingue(
            'Bonjour,\n\nVotre relevé est dans <b>Mes opérations</b>.',
            'Hello,\n\nYour statement is in <b>My transactions</b>.',
          ),
          { isRead: true },
        ),
      ]
    : []),
];

/** The main employer opens the mailbox. */
const hasMessagerie = (saver: Saver) =>
  !!employeursOf(saver).find(({ idEntreprise }) => idEntreprise === saver.individu.idEntreprise)?.habilitationEntreprise
    .flagOuvertureSecureMailBox;

/** The saver's mailbox: the usual one until told otherwise, and nothing where it can't be opened. */
export function courrierOf(request: FastifyRequest): MessageTenu[] {
  const saver = saverOf(request);
  const { email = '' } = saver.individu.individuProfilDto;
  const releve = saver.evenements?.find(({ codeProduit }) => codeProduit === 'EVT-EDITIQUE-ARCHIVE-RELEVE');
  const { estIndividuVEK, flagRetraiteJustifiee } = saver.individu;
  const sujet = estIndividuVEK === false ? 'contrat' : flagRetraiteJustifiee ? 'retraite' : 'epargne';
  const edition = editionOf(request);
  const service = serviceOf(edition);
  const recus = hasMessagerie(saver) ? usuels(edition, releve?.creDate.slice(0, 10), QUESTIONS[sujet]) : [];
  return (saver.courrier ??= recus
    .map((message) => message(email, service))
    .sort((a, b) => b.createdate.localeCompare(a.createdate)));
}

export function ecrire(request: FastifyRequest, subject: string, textcontent: string): MessageTenu {
  const courrier = courrierOf(request);
  const { email = '' } = saverOf(request).individu.individuProfilDto;
  const message = envoye(heureDeParis(), false, subject, textcontent)(email, serviceOf(editionOf(request)));
  courrier.unshift(message);
  return message;
}

/** Customer service answers what the saver has written. */
export function repondreMessages(saver: Saver) {
  const { courrier = [] } = saver;
  const attendus = courrier.filter(
    ({ dossier, isRepondu, createdate }) =>
      dossier === 'sent' && !isRepondu && joursOuvresApres(createdate, DELAI) <= jour(),
  );
  for (const message of attendus) {
    message.isRepondu = true;
    const lien = `#/rendez-vous/${ouvrirRendezVous(saver)}`;
    const reponse = recu(
      randomUUID(),
      heureDeParis(),
      message.subject,
      bilingue(
        `Bonjour,\n\nMerci pour votre message. Le plus simple est d'en parler ensemble\u00a0: <a href="${lien}">choisissez quand nous vous appelons</a>.\n\nBien à vous,\nInès`,
        `Hello,\n\nThank you for your message. The easiest way is to talk it through: <a href="${lien}">choose when we call you</a>.\n\nKind regards,\nInès`,
      ),
    );
    courrier.unshift(reponse(message.fromemailaddress, message.toemailaddress));
  }
}
