import { randomUUID } from 'node:crypto';
import type { FastifyRequest } from 'fastify';
import type { FichierMessage } from '../src/app/aide/messagerie/messagerie.model.ts';
import { editionOf } from './editions.ts';
import { bilingue } from './langue.ts';
import type { MessageTenu } from './savers/saver.ts';
import { saverOf } from './session.ts';

const HEURE = 3_600_000;

/** The date and time in Paris, some hours from now. */
export const heureDeParis = (dans = 0) =>
  new Date(Date.now() + dans * HEURE).toLocaleString('sv-SE', { timeZone: 'Europe/Paris' });

const SERVICE = 'Service épargnants <service@velmora.example>';

function recu(activityid: string, heures: number, subject: string, htmlcontent: string, pieces?: FichierMessage[]) {
  return (email: string): MessageTenu => ({
    activityid,
    boite: 'SMB_VEK',
    dossier: 'received',
    subject,
    htmlcontent,
    createdate: heureDeParis(-heures),
    isRead: heures > 100,
    numattachments: pieces?.length ?? 0,
    pieces,
    fromemailaddress: SERVICE,
    toemailaddress: email,
    customAttribute: { equipe: 'VEK' },
  });
}

const usuels = (edition: string, hasReleve: boolean) => [
  recu(
    '7103',
    20,
    bilingue('Votre question sur le retrait anticipé', 'Your question about early withdrawal'),
    bilingue(
      `Bonjour,\n\nVous pouvez retirer cet argent pour un achat de logement. Les justificatifs à envoyer sont dans le document joint.\n\nBien à vous,\nInès, ${edition}\n\n --Original Message-- \nTo: ${SERVICE}\nSubject: Retrait anticipé\n\nPuis-je retirer mon argent pour acheter un logement ?`,
      `Hello,\n\nYes, you can withdraw this money to buy a home. The attached file says which documents to send.\n\nKind regards,\nInès, ${edition}\n\n --Original Message-- \nTo: ${SERVICE}\nSubject: Early withdrawal\n\nCan I withdraw my money to buy a home?`,
    ),
    [{ id: '1', fileName: bilingue('justificatifs-achat.pdf', 'home-purchase-documents.pdf') }],
  ),
  ...(hasReleve
    ? [
        recu(
          '7102',
          300,
          bilingue('Votre relevé annuel', 'Your annual statement'),
          bilingue(
            'Bonjour,\n\nVotre relevé est dans <b>Mes opérations</b>.',
            'Hello,\n\nYour statement is in <b>My transactions</b>.',
          ),
        ),
      ]
    : []),
];

/** The saver's mailbox: the usual one until told otherwise. */
export function courrierOf(request: FastifyRequest): MessageTenu[] {
  const saver = saverOf(request);
  const { email = '' } = saver.individu.individuProfilDto;
  const hasReleve = !!saver.evenements?.some(({ codeProduit }) => codeProduit === 'EVT-EDITIQUE-ARCHIVE-RELEVE');
  return (saver.courrier ??= usuels(editionOf(request).labelTc, hasReleve).map((message) => message(email)));
}

export function ecrire(request: FastifyRequest, subject: string, textcontent: string): MessageTenu {
  const courrier = courrierOf(request);
  const message: MessageTenu = {
    activityid: randomUUID(),
    boite: 'SMB_VEK',
    dossier: 'sent',
    subject,
    textcontent,
    createdate: heureDeParis(),
    isRead: true,
    fromemailaddress: saverOf(request).individu.individuProfilDto.email ?? '',
    toemailaddress: SERVICE,
  };
  courrier.unshift(message);
  return message;
}
