import { readFileSync } from 'node:fs';
import { extname, join } from 'node:path';
import type { FastifyInstance } from 'fastify';
import { EDITIONS } from '../../src/app/core/config/editions.ts';
import { getTelephone } from '../../src/app/core/utils/telephone.ts';
import { fraisPer } from '../argent/frais.ts';
import { bilingue, selonLangue, traduire } from '../commun/langue.ts';
import { editionOf, EDITIONS as SITES, type SiteEdition } from '../reglages/editions.ts';
import { PAYS, paysPostal } from '../reglages/pays.ts';
import { toPdf } from './demandes.ts';

const TYPES: Record<string, string> = { '.svg': 'image/svg+xml', '.png': 'image/png' };

const A_REMPLIR = '_'.repeat(30);

/** Documents that a link opens. */
const DOCUMENTS: Record<string, string> = {
  fiscalite_pdf: bilingue(
    "Les impôts sur l'épargne salariale, le PERCO et le PER collectif",
    'Taxes on employee savings, PERCO and PER collectif',
  ),
  convention_de_conseil_pdf: bilingue(
    'Le conseil sur votre épargne\u00a0: ce que nous faisons, ce que vous payez',
    'Advice on your savings: what we do, what you pay',
  ),
  cgv_simulateur_pdf: bilingue(
    "L'analyse de votre retraite\u00a0: conditions de vente",
    'The analysis of your retirement: terms of sale',
  ),
  choix_placement_pdf: bilingue('Choisir ses placements, pas à pas', 'Choosing your investments, step by step'),
  simulateur_retraite_pdf: bilingue(
    'Estimer votre retraite\u00a0: comment lire les résultats',
    'Estimating your retirement: how to read the results',
  ),
  fiscalite_per_pdf: bilingue('Les impôts sur un contrat de retraite', 'Taxes on a retirement contract'),
  formulaire_demande_de_transfert_individuel_entrant_pdf: bilingue('Demande de transfert', 'Transfer request'),
  attestation_simplifiee_pdf: bilingue('Attestation simplifiée', 'Signed declaration'),
  attestation_demande_deblocage_anticipe_pdf: bilingue(
    [
      'Demande de retrait anticipé',
      'Compte où recevoir cet argent',
      `IBAN\u00a0: ${A_REMPLIR}`,
      `Signature\u00a0: ${A_REMPLIR}`,
    ].join('\n'),
    ['Early withdrawal request', 'Account to receive this money', `IBAN: ${A_REMPLIR}`, `Signature: ${A_REMPLIR}`].join(
      '\n',
    ),
  ),
};

/** Words that an edition, or an alert, may have of its own: most have none. */
const FACULTATIFS = ['quor-core:m_alertes', ...SITES.map(({ tcc }) => tcc as string)];

/** Texts, pages and pictures, from files. */
export function contenuCalls(app: FastifyInstance) {
  app.get<{ Params: { lng: string; ns: string } }>('/public/translations/:lng/:ns', async (request, reply) => {
    const { lng, ns } = request.params;
    const bundle = readText(lng, ns) ?? (FACULTATIFS.includes(ns) ? {} : undefined);
    if (bundle && ns === 'default') bundle.ui.component.telephone.numero = editionOf(request).telephone;
    return bundle ? { [lng]: { [ns]: bundle } } : reply.code(404).send({});
  });

  app.get<{ Params: { name: string }; Querystring: { locale?: string } }>(
    '/public/external/:name',
    async (request, reply) => {
      const { params, query } = request;
      const { locale = 'fr-FR' } = query;
      const page = read('pages', locale, `${params.name}.html`);
      if (!page && Object.hasOwn(DOCUMENTS, params.name))
        return reply.type('application/pdf').send(toPdf(traduire(locale, DOCUMENTS[params.name])));
      return page
        ? reply.type('text/html; charset=utf-8').send(remplir(`${page}`, editionOf(request), locale))
        : reply.code(404).send({});
    },
  );

  app.get<{ Params: { name: string } }>('/public/resource/image/:name', async (request, reply) => {
    const { params } = request;
    // Words in a picture are French unless there is another one.
    const image = read('images', selonLangue(request, 'fr-FR', 'en-GB'), params.name) ?? read('images', params.name);
    return image ? reply.type(TYPES[extname(params.name)]).send(image) : reply.code(404).send({});
  });

  app.get('/public/resource/logo/:id/DISTRIBUTEUR', () => readLogo('distributeur'));
  app.get('/public/resource/logo/:id/ENTREPRISE', () => readLogo('entreprise'));

  app.get('/public/pays', () => PAYS.map((pays) => ({ ...pays, country: paysPostal(pays.codeIso3) })));
}

/** The one logo of all employers, their sign, or the logo of all distributors. */
export function readLogo(kind: 'distributeur' | 'entreprise' | 'signe') {
  return { mimeType: TYPES['.svg'], content: read('images', `${kind}.svg`)!.toString('base64') };
}

const readText = (lng: string, ns: string) =>
  JSON.parse(read('textes', lng, `${ns.replace(':', '.')}.json`)?.toString() ?? 'null');

/** What the edition says of itself; the application fills in the rest. */
function remplir(page: string, { tcc, telephone }: SiteEdition, lng: string): string {
  const { horaires = 'vam', adresseAssureur } = EDITIONS[tcc];
  const textes = readText(lng, 'customer-service').component['customer-service'].contact;
  const { lien, texte } = getTelephone(telephone, lng);
  const valeurs: Record<string, string> = {
    lien,
    telephone: texte,
    horaires: textes.tel[`body-${horaires}`],
    assureur: textes[adresseAssureur],
    fraisContrat: String(fraisPer(100).montantFraisVersement),
  };
  return page.replace(/{{ edition\.(\w+) }}/g, (_, nom) => valeurs[nom]);
}

/**
 * The file's content, where there is such a file. Plain names only, so that none leads out of its folder. Journeys without a
 * browser have a clock of their own, by which nobody would wait for a busy disk.
 */
function read(...names: string[]): Buffer | undefined {
  if (!names.every((name) => /^[\w-]+([.:][\w-]+)*$/.test(name))) return undefined;
  try {
    return readFileSync(join(import.meta.dirname, '..', ...names));
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT') throw error;
    return undefined;
  }
}
