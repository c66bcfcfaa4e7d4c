import type { FastifyInstance, FastifyRequest } from 'fastify';
import type { Actualite, DetailActualite } from '../../src/app/core/aide/actualites.service.ts';
import type {
  Boite,
  CategorieMessage,
  NouveauMessage,
  QuestionEnquete,
} from '../../src/app/aide/messagerie/messagerie.model.ts';
import { uneFois } from '../acces/securisation.ts';
import type { Demo } from '../commun/demo.ts';
import { jour } from '../commun/jours.ts';
import { bilingue, traduire } from '../commun/langue.ts';
import { Refus, trouve } from '../commun/refus.ts';
import { type MessageTenu, saverOf } from '../commun/saver.ts';
import { courrierOf, ecrire } from '../courrier/messagerie.ts';
import { toPdf } from './demandes.ts';

const PAR_PAGE = 10;

const CATEGORIES: CategorieMessage[] = [
  { categoryId: 1, category: 'retrait', subjects: [{ subject: 'delai' }, { subject: 'justificatifs' }] },
  { categoryId: 2, category: 'versement', subjects: [{ subject: 'prelevement' }, { subject: 'abondement' }] },
  { categoryId: 3, category: 'compte', subjects: [{ subject: 'coordonnees' }, { subject: 'autre' }] },
];

const QUESTIONS: QuestionEnquete[] = [
  {
    codeLexivo: 'reponse_claire',
    typeGraphique: 'YES_NO',
    choix: [
      { valeur: 1, codeLexivo: 'oui' },
      { valeur: 0, codeLexivo: 'non' },
    ],
  },
  {
    codeLexivo: 'satisfaction',
    typeGraphique: 'SATISFACTION_SCALE',
    choix: ['1', '2', '3', '4', '5'].map((valeur) => ({ valeur, codeLexivo: `note_${valeur}` })),
  },
];

const ACTUALITES: (Actualite & Omit<DetailActualite, 'messageId'>)[] = [
  {
    id: '801',
    date: `${jour(-3)}T09:30:00.250+0100`,
    titre: bilingue('Votre relevé arrive en ligne', 'Your statement is coming online'),
    type: 'groupe_news',
    content: bilingue(
      '<p>Le relevé de fin d\'année sera dans <a href="#/operations">Mes opérations</a> en janvier.</p><p><a href="FS_SEIBEL:guide-releve">Comment le lire</a></p>',
      '<p>Your end-of-year statement will be in <a href="#/operations">My transactions</a> in January.</p><p><a href="FS_SEIBEL:guide-releve">How to read it</a></p>',
    ),
    attachments: [{ id: '1', name: bilingue('Calendrier des relevés', 'When statements arrive') }],
  },
  {
    id: '800',
    date: `${jour(-40)}T14:00:00.000+0100`,
    titre: bilingue('Attention aux faux conseillers', 'Beware of fake advisers'),
    type: 'groupe_news',
    content: bilingue(
      '<p>Nous ne vous demanderons jamais votre mot de passe, et nous ne vous appellerons jamais pour un code reçu par SMS.</p><p><button type="button" class="bouton bouton--lien" data-toggle="collapse" data-target="#doute" aria-expanded="false">Que faire en cas de doute ?</button></p><p id="doute" class="collapse">Raccrochez, puis <a href="#/contactez-nous">appelez-nous</a>.</p>',
      '<p>We will never ask for your password, and we will never call you to ask for a code sent to you by text message.</p><p><button type="button" class="bouton bouton--lien" data-toggle="collapse" data-target="#doute" aria-expanded="false">What if you are not sure?</button></p><p id="doute" class="collapse">Hang up, then <a href="#/contactez-nous">call us</a>.</p>',
    ),
    attachments: [],
  },
];

/** The mailbox of customer service, its survey, and the news. */
export function messagerieCalls(app: FastifyInstance, demo: Demo) {
  type ParId = FastifyRequest<{ Params: { id: string; piece: string } }>;
  const messageOf = (request: ParId) =>
    trouve(
      courrierOf(request).find(({ activityid }) => activityid === request.params.id),
      'Message inconnu',
    );
  const toRecord = ({ dossier: _dossier, pieces: _pieces, isRepondu: _isRepondu, ...emaildata }: MessageTenu) => ({
    emaildata,
  });

  app.get<{ Querystring: { boite: Boite; page: number } }>('/api/egain/smb/messages', (request) => {
    const { boite, page } = request.query;
    const messages = courrierOf(request).filter(({ dossier }) => dossier === boite);
    const shown = messages.slice((page - 1) * PAR_PAGE, page * PAR_PAGE);
    return {
      list: shown.map((message) => toRecord({ ...message, htmlcontent: undefined, textcontent: undefined })),
      paginationInfo: { pagesize: PAR_PAGE, count: messages.length },
    };
  });
  app.get('/api/egain/smb/message/:id', (request: ParId) => {
    const message = messageOf(request);
    const answer = [toRecord({ ...message })];
    if (!request.session?.cloneur) message.isRead = true;
    return answer;
  });
  app.get('/api/egain/smb/message/:id/attachments', (request: ParId) => messageOf(request).pieces ?? []);
  app.get('/api/egain/smb/message/:id/attachment/:piece', (request: ParId, reply) => {
    const piece = trouve(
      messageOf(request).pieces?.find(({ id }) => id === request.params.piece),
      'Pièce inconnue',
    );
    return reply.type('application/pdf').send(toPdf(traduire(request.headers['accept-language'], piece.fileName)));
  });
  app.delete('/api/egain/smb/message/:id', (request: ParId) => {
    const message = messageOf(request);
    saverOf(request).courrier = courrierOf(request).filter((other) => other !== message);
    return {};
  });
  app.get('/api/egain/smb/categories', () => CATEGORIES);
  app.post<{ Body: NouveauMessage }>('/api/egain/smb/message', (request) => {
    const { subject, content } = request.body;
    if (!subject || !content?.trim()) throw new Refus(422, 'Message vide.');
    return uneFois(demo, request, () => [toRecord(ecrire(request, subject, content))]);
  });
  app.post('/api/individu/evenements/EVT-EGAIN-AR-SMB', () => ({}));
  app.get('/api/egain/smb/unreadCount', (request, reply) => {
    const unread = courrierOf(request).filter(({ dossier, isRead }) => dossier === 'received' && !isRead);
    return reply.type('application/json').send(String(unread.length));
  });

  app.get('/api/enquete/enCours', () => ({ nomEnquete: 'SATISFACTION_SMB' }));
  app.post<{ Body: { activityid: string } }>('/api/enquete/reponse', ({ body }) => ({ id: `R-${body.activityid}` }));
  app.get('/api/enquete', () => ({ questions: QUESTIONS }));
  app.put('/api/enquete/reponse/:id', () => ({}));

  const actualiteOf = ({ params }: ParId) =>
    trouve(
      ACTUALITES.find(({ id }) => id === params.id),
      'Actualité inconnue',
    );
  app.get('/api/messagerie/news', () => ACTUALITES.map(({ id, date, titre, type }) => ({ id, date, titre, type })));
  app.get('/api/messagerie/news/:id', (request: ParId): DetailActualite => {
    const { id: messageId, content, attachments } = actualiteOf(request);
    return { messageId, content, attachments };
  });
  app.get('/api/messagerie/news/:id/attachment/:piece', (request: ParId) => {
    const [{ name }] = actualiteOf(request).attachments;
    const titre = traduire(request.headers['accept-language'], name);
    return { attachment: [{ contentUrl: `/public/aide/content/${titre}.pdf` }] };
  });
  app.put<{ Querystring: { dtDerNewsLue: string } }>('/api/individu/majDateDerNewsLue', (request) => {
    const { individu } = saverOf(request);
    const { dtDerNewsLue } = request.query;
    if (!individu.dtDerNewsLue || dtDerNewsLue > individu.dtDerNewsLue) individu.dtDerNewsLue = dtDerNewsLue;
    return {};
  });
}
