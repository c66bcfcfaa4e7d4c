import { readFileSync } from 'node:fs';
import type { FastifyInstance } from 'fastify';
import type { Aide, Tutoriel } from '../../src/app/core/aide/aide.service.ts';
import { bilingue, traduire } from '../commun/langue.ts';
import { chercher, getPopulaires, getQuestions, getThemes, QUESTIONS } from '../reglages/questions.ts';
import { toPdf } from './demandes.ts';

const SITE_GUIDES = 'https://guides.example/epargne';
const GUIDE = bilingue("Le guide de l'épargne salariale", 'The guide to employee savings');
/** Its name is read where it is offered. */
const FICHE = bilingue('Comprendre-web.pdf', 'Basics-web.pdf');
const COMPRENDRE = bilingue('Comprendre votre épargne', 'Understanding your savings');
/** What each how-to guide is about, by the beginning of its file's name. */
const FICHES: Record<string, string> = {
  Comprendre: COMPRENDRE,
  Basics: COMPRENDRE,
  Verser: bilingue('Verser', 'Paying in'),
  Retirer: bilingue('Retirer', 'Withdrawing money'),
  Fonds: bilingue('Choisir vos fonds', 'Choosing your funds'),
};
const toLien = (texte: string) => `<p><a class="externalLink" href="${SITE_GUIDES}">${texte}</a></p>`;

/** Help, by screen. */
const AIDES = ['vv', 'dashboard', 'rachat', 'prime', 'fiscalite', 'transfert', 'bri', 'divep'];
const aideOf = (resource: string, langue?: string): Partial<Aide> | null =>
  AIDES.includes(resource)
    ? { video: resource, fiches: [traduire(langue, FICHE)], dossiers: toLien(traduire(langue, GUIDE)) }
    : null;

const TUTORIELS: Tutoriel[] = [
  { labelCode: 'verser', video: 'verser', fiches: 'Verser-web.pdf' },
  { labelCode: 'retirer', video: 'retirer', fiches: 'Retirer-web.pdf' },
  { labelCode: 'fonds', fiches: 'Fonds-web.pdf', dossier: SITE_GUIDES },
];

/** The knowledge base, help on each screen, and the video player, which is another company's. */
export function aideCalls(app: FastifyInstance) {
  interface Query {
    Querystring: Record<'topicType' | 'articleId' | 'portalId' | 'q' | 'topicId', string>;
  }
  const toRef = ({ id, name }: (typeof QUESTIONS)[0], kbId: string) => ({ id, kbId, name });

  app.get<Query>('/api/egain/kb/getArticlesPopulaires', ({ query }) =>
    getPopulaires(query.portalId, query.topicType).map((article) => toRef(article, query.portalId)),
  );
  app.get<Query>('/api/egain/kb/getArticle', ({ query }) =>
    QUESTIONS.filter(({ id }) => id === query.articleId).map((article) => ({
      ...toRef(article, query.portalId),
      content: article.content,
      related: {
        article: QUESTIONS.filter(({ id }) => article.voirAussi?.includes(id)).map((other) =>
          toRef(other, query.portalId),
        ),
        externalArticle: article.voirAussi ? [{ url: SITE_GUIDES, name: GUIDE }] : [],
      },
    })),
  );
  app.get<Query>('/api/egain/kb/search', ({ query }) =>
    getQuestions(query.portalId, chercher(query.q)).map((article) => toRef(article, query.portalId)),
  );
  app.get<Query>('/api/egain/kb/getTopics', ({ query }) => getThemes(query.portalId));
  app.get<Query>('/api/egain/kb/getArticles', ({ query }) =>
    getQuestions(query.portalId)
      .filter(({ theme }) => theme === query.topicId)
      .map((article) => toRef(article, query.portalId)),
  );

  app.get<{ Querystring: { resource?: string; locale?: string } }>('/public/aide/config', ({ query }, reply) =>
    query.resource
      ? reply.type('application/json').send(JSON.stringify(aideOf(query.resource, query.locale)))
      : reply.send(TUTORIELS),
  );
  app.get<{ Params: { fiche: string }; Querystring: { locale?: string } }>(
    '/public/aide/content/:fiche',
    ({ params, query }, reply) => {
      const nom = params.fiche.replace(/-.*/, '');
      return reply.type('application/pdf').send(toPdf(traduire(query.locale, FICHES[nom] ?? nom)));
    },
  );
  app.get('/lecteur/index.min.js', (_request, reply) =>
    reply.type('text/javascript').send(readFileSync(new URL('../site/lecteur/index.js', import.meta.url))),
  );
}
