import { randomUUID } from 'node:crypto';
import type { FastifyInstance, FastifyRequest } from 'fastify';
import type { SimulateurParams } from '../../src/app/simulateur/simulateur-retraite.service.ts';
import { uneFois } from '../acces/securisation.ts';
import type { Demo } from '../commun/demo.ts';
import { jour, minuit } from '../commun/jours.ts';
import { modifier } from '../commun/modifier.ts';
import { Refus, trouve } from '../commun/refus.ts';
import { type Saver, saverOf } from '../commun/saver.ts';
import { getFormulaire } from '../site/passerelle.ts';

/** The pages of the calculators' site. */
const CALCULETTES: Record<string, string> = {
  'sob/': 'Me constituer un capital',
  opp: 'Emprunter',
  'per/': 'Verser pour ma retraite',
  'rntrwd/opc/enter': 'Recevoir une rente',
};

const EVENEMENTS = ['EVT-BRI-SIMULATEUR_45S', 'EVT-BRI-ANALYSE', 'EVT-BRI-SIMULATIONS'];

const VERIFICATION = 'ABONNEMENT-BRI-VERIFICATION';
const RETOUR = '/simuler-retraite/optimisation-er?status=';

/** The partners, which are other companies: what the back end hands over to them, and their own pages. */
export function simulateurCalls(app: FastifyInstance, demo: Demo) {
  const evenements = demo.memory<string>('evenementsSimulateur');
  const remises = demo.memory<SimulateurParams>('remisesSimulateur');

  const remettre = ({ protocol, host }: FastifyRequest, remise: SimulateurParams) => {
    const id = randomUUID();
    remises.set(id, remise);
    return { urlRedirection: `${protocol}://${host}/sapiendo/${id}` };
  };

  app.get('/api/individu/infoCotisations', (request) => {
    const { cotisations } = saverOf(request);
    if (!cotisations) throw new Refus(412, 'Aucune cotisation.');
    return { cotisations };
  });

  app.post<{ Body: { produit: string } }>('/api/simulateur/evtSimulateurRetraite', (request) => {
    if (!EVENEMENTS.includes(request.body.produit)) throw new Refus(422, 'Évènement inconnu.');
    const message = randomUUID();
    evenements.set(message, saverOf(request).individu.login);
    return { message };
  });

  app.post<{ Body: SimulateurParams }>('/api/sapiendo', (request) => {
    const { eventId = '', gdpr, serviceRequested } = request.body;
    if (evenements.get(eventId) !== saverOf(request).individu.login) throw new Refus(422, 'Évènement inconnu.');
    const niveau = serviceRequested === 'NIVEAU_1' ? 'NIVEAU_1' : 'NIVEAU_2';
    if (!gdpr.some(({ consent_type }) => consent_type === niveau)) throw new Refus(422, 'Consentement manquant.');
    return remettre(request, request.body);
  });

  /** The link of the partner brings its own words; only who has a verification paid for gets it. */
  type Verification = SimulateurParams & Record<'service' | 'returnUrl' | 'token' | 'produit', string>;
  app.post<{ Body: Verification }>('/api/simulateur/upgrade', (request) => {
    const { service, returnUrl, token, produit, ...remise } = request.body;
    const { abonnements = [], individu } = saverOf(request);
    const isPaye = abonnements.some(({ nomProduit, statut }) => nomProduit === VERIFICATION && statut);
    if (!isPaye && individu.priseEnChargeNiv3 !== 'ENTREPRISE') throw new Refus(422, 'Vérification non payée.');
    const isComplet = service && returnUrl && token && produit === 'EVT-BRI-VERIFICATION';
    if (!isComplet || remise.serviceRequested !== 'NIVEAU_3') throw new Refus(422, 'Lien incomplet.');
    return remettre(request, remise);
  });

  // By direct debit what was ordered is billed, once a period; by card the bill comes first, and its payment orders.
  interface Transaction {
    id: string;
    idCommission: string;
    login: string;
    nom: string;
    isOuverte: boolean;
  }
  const transactions = demo.memory<Transaction>('cartesSimulateur');
  interface Facturation {
    Params: { nom: string };
    Querystring: { typeFacturation?: string };
  }
  app.post<Facturation>('/api/individu/abonnement/:nom/facturation', (request) => {
    const { nom } = request.params;
    const facturer = (saver: Saver, isCarte: boolean) => {
      const abonnement = saver.abonnements?.find(({ nomProduit }) => nomProduit === nom);
      const facture = `${nom} ${abonnement?.dateFinPeriode}`;
      const factures = (saver.factures ??= []);
      if (!abonnement || !!abonnement.statut === isCarte) throw new Refus(422, 'Rien à facturer.');
      if (!isCarte && factures.includes(facture))
        throw new Refus(409, 'Déjà facturé.', 'This has already been charged.');
      factures.push(facture);
      return abonnement;
    };
    if (request.query.typeFacturation !== 'CB') {
      return uneFois(demo, request, (saver) => {
        facturer(saver, false);
        return { idCommission: randomUUID(), idTransaction: randomUUID() };
      });
    }
    const saver = saverOf(request);
    const { login } = saver.individu;
    // A bill that waits for its card is not made again.
    let transaction = [...transactions.values()].find((t) => t.isOuverte && t.login === login && t.nom === nom);
    if (!transaction) {
      const abonnement = facturer(saver, true);
      delete abonnement.statut;
      delete abonnement.libelleStatut;
      transaction = { id: randomUUID(), idCommission: randomUUID(), login, nom, isOuverte: true };
      transactions.set(transaction.id, transaction);
    }
    return { idCommission: transaction.idCommission, idTransaction: transaction.id };
  });

  interface Carte {
    Params: { commission: string; transaction: string; montant: string };
  }
  app.get<Carte>('/api/cbbri/payment/call/:commission/:transaction/:montant/FRA', (request, reply) => {
    const saver = saverOf(request);
    const { commission, transaction: id, montant } = request.params;
    const transaction = trouve(transactions.get(id), 'Transaction inconnue');
    const abonnement = () =>
      trouve(
        saver.abonnements?.find(({ nomProduit }) => nomProduit === transaction.nom),
        'Abonnement inconnu',
      );
    const isAttendu = transaction.isOuverte && transaction.idCommission === commission;
    if (!isAttendu || transaction.login !== saver.individu.login)
      throw new Refus(409, "Ce paiement n'est plus attendu.", 'This payment is no longer expected.');
    if (Number(montant) !== abonnement().prestation?.montantAbonnement) throw new Refus(422, 'Montant incorrect.');
    const conclure = (estPaye: boolean) => {
      transaction.isOuverte = false;
      if (!estPaye) modifier(abonnement(), { statut: false, libelleStatut: 'REJETE' });
      else modifier(abonnement(), { statut: true, libelleStatut: 'ABONNE', dateFinPeriode: minuit(jour(365)) });
    };
    const retour = { paye: `${RETOUR}success`, refuse: `${RETOUR}refused`, autre: `${RETOUR}canceled` };
    const paiement = { montant: Number(montant), retour, conclure, isFerme: () => !transaction.isOuverte };
    return reply.type('text/html').send(getFormulaire(demo, request, paiement));
  });

  // The insurer takes who agreed to it.
  const accords = demo.memory<true>('accordsAssureur');
  app.put('/api/individu/consentementAdi', (request) => {
    accords.set(saverOf(request).individu.login, true);
    return {};
  });
  // The call names two content types; what it holds is JSON.
  const onRequest = async ({ headers }: FastifyRequest) => void (headers['content-type'] = 'application/json');
  app.post('/api/valdoren/signOn', { onRequest }, (request, reply) => {
    if (!accords.has(saverOf(request).individu.login)) throw new Refus(422, 'Consentement manquant.');
    return reply.type('text/plain').send(`${request.protocol}://${request.host}/valdoren/${randomUUID()}`);
  });
  app.get('/valdoren/:jeton', (_request, reply) =>
    reply
      .type('text/html; charset=utf-8')
      .send(
        '<!doctype html><html lang="fr"><meta charset="utf-8"><title>Valdoren</title><h1>Votre adhésion</h1></html>',
      ),
  );

  app.get<{ Params: { '*': string } }>('/calculettes/*', ({ params }, reply) => {
    const titre = trouve(CALCULETTES[params['*']], 'Calculette inconnue');
    return reply
      .type('text/html; charset=utf-8')
      .send(`<!doctype html><html lang="fr"><meta charset="utf-8"><title>${titre}</title><h1>${titre}</h1></html>`);
  });

  app.get<{ Params: { id: string } }>('/sapiendo/:id', ({ params }, reply) => {
    const remise = trouve(remises.get(params.id), 'Simulation inconnue');
    const { renteSeul, renteCapital, montantCotisation, serviceRequested } = remise;
    const lien = new URLSearchParams({
      service: 'VERIFICATION',
      returnUrl: `https://sapiendo.example/${params.id}`,
      token: randomUUID(),
    });
    const suite = {
      NIVEAU_2: `<p><a href="/#/simuler-retraite/upgrade?${lien}">Faire vérifier mon analyse</a></p>`,
      NIVEAU_3: '<p>Votre analyse est en cours de vérification.</p>',
    }[serviceRequested ?? ''];
    return reply.type('text/html; charset=utf-8').send(`<!doctype html><html lang="fr"><meta charset="utf-8">
<meta name="viewport" content="width=device-width"><title>Simulateur de retraite</title>
<main><h1>Simulateur de retraite</h1><p>Épargne en rente : ${renteSeul} €</p><p>Épargne en rente ou en capital : ${renteCapital} €</p>
<p>Cotisations : ${montantCotisation} €</p>${suite ?? ''}</main></html>`);
  });
}
