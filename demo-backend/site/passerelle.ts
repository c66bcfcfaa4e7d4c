import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import type { Demo } from '../commun/demo.ts';
import { bilingue, enEuros, selonLangue, traduire } from '../commun/langue.ts';
import { trouve } from '../commun/refus.ts';

/** A payment by card, and how the back end is told of its end. */
export interface PaiementCarte {
  montant: number;
  /** Where the browser goes afterwards, behind "#". */
  retour: { paye: string; refuse: string; autre: string };
  conclure: (estPaye: boolean) => void;
  /** The payment was cancelled meanwhile, or paid from another page: no card is debited any more. */
  isFerme?: () => boolean;
}

const ISSUES = {
  payer: bilingue('Payer', 'Pay'),
  refuser: bilingue('Carte refusée', 'Card refused'),
  abandonner: bilingue('Abandonner', 'Give up'),
  attendre: bilingue('Aucune réponse', 'No answer'),
};
type Issue = keyof typeof ISSUES;

interface PaiementOuvert extends PaiementCarte {
  /** Of the application, which may be another than the back end's. */
  site: string;
  langue: string;
}
const paiements = (demo: Demo) => demo.memory<PaiementOuvert>('paiementsCarte');

const originOf = ({ protocol, host }: FastifyRequest) => `${protocol}://${host}`;

function ouvrir(demo: Demo, request: FastifyRequest, paiement: PaiementCarte): string {
  const id = randomUUID();
  paiements(demo).set(id, {
    ...paiement,
    site: request.headers.origin ?? originOf(request),
    langue: selonLangue(request, 'fr-FR', 'en-GB'),
  });
  return id;
}

/** The form that is posted to the gateway's own page. */
export function getFormulaire(demo: Demo, request: FastifyRequest, paiement: PaiementCarte): string {
  const id = ouvrir(demo, request, paiement);
  return `<form name="PAYBOX" action="${originOf(request)}/passerelle/${id}" method="post">
    <input type="hidden" name="PBX_TOTAL" value="${Math.round(paiement.montant * 100)}">
  </form>`;
}

/** Access to the form inside our own page. */
export const getAccesEmbarque = (demo: Demo, request: FastifyRequest, paiement: PaiementCarte) => ({
  formToken: ouvrir(demo, request, paiement),
  tessaroPublicKey: '12345678:publickey_demo',
  tessaroUrl: originOf(request),
});

/** Plays the card gateways, which are other companies': their page, and the script of their embedded form. */
export function passerelleRoutes(app: FastifyInstance, demo: Demo) {
  type ParId = FastifyRequest<{ Params: { id: string; issue: Issue } }>;
  const paiementOf = ({ params }: ParId) => trouve(paiements(demo).get(params.id), 'Paiement inconnu');
  const conclure = (request: ParId) => {
    const paiement = paiementOf(request);
    const { issue } = request.params;
    if (paiement.isFerme?.()) return { paiement, estPaye: false };
    if (issue !== 'attendre') paiement.conclure(issue === 'payer');
    return { paiement, estPaye: issue === 'payer' };
  };

  app.addContentTypeParser('application/x-www-form-urlencoded', { parseAs: 'string' }, (_request, body, done) =>
    done(null, Object.fromEntries(new URLSearchParams(String(body)))),
  );
  app.post('/passerelle/:id', (request: ParId, reply: FastifyReply) =>
    reply.type('text/html; charset=utf-8').send(toPage(request.params.id, paiementOf(request))),
  );
  app.post('/passerelle/:id/:issue', (request: ParId, reply: FastifyReply) => {
    const { paiement, estPaye } = conclure(request);
    const { paye, refuse, autre } = paiement.retour;
    const suite = estPaye ? paye : request.params.issue === 'refuser' ? refuse : autre;
    return reply.redirect(`${paiement.site}/#${suite}`, 303);
  });

  const STATIC = '/static/js/krypton-client/V4.0';
  app.post('/passerelle/embarquee/:id/:issue', (request: ParId) => ({
    clientAnswer: { orderStatus: conclure(request).estPaye ? 'PAID' : 'UNPAID' },
  }));
  app.get(`${STATIC}/stable/kr-payment-form.min.js`, (_request, reply) =>
    reply.type('text/javascript').send(readFileSync(new URL('passerelle/kr-payment-form.js', import.meta.url))),
  );
  app.get(`${STATIC}/ext/material-reset.css`, (_request, reply) =>
    reply.type('text/css').send('.kr-embedded button { min-height: 48px; width: 100%; margin-top: 8px; }'),
  );
  app.get(`${STATIC}/ext/material.js`, (_request, reply) => reply.type('text/javascript').send(''));
}

const TITRE = bilingue('Paiement par carte', 'Card payment');
const MONTANT = bilingue('Montant :', 'Amount:');
const toPage = (
  id: string,
  { montant, langue }: PaiementOuvert,
) => `<!doctype html><html lang="${langue}"><meta charset="utf-8">
<meta name="viewport" content="width=device-width"><title>${traduire(langue, TITRE)}</title>
<style>body{font:1rem/1.5 system-ui;max-width:26rem;margin:2rem auto;padding:0 1rem}button{width:100%;min-height:48px;margin:.25rem 0}</style>
<main><h1>${traduire(langue, TITRE)}</h1><p>${traduire(langue, MONTANT)} ${enEuros(montant, langue)}</p>
${Object.entries(ISSUES)
  .map(
    ([issue, nom]) =>
      `<form method="post" action="/passerelle/${id}/${issue}"><button>${traduire(langue, nom)}</button></form>`,
  )
  .join('')}</main></html>`;
