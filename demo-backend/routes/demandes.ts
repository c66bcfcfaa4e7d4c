import { randomUUID } from 'node:crypto';
import multipart from '@fastify/multipart';
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { getDocumentProxy } from 'unpdf';
import type { DocumentEntreprise } from '../../src/app/core/documents/documents.service.ts';
import { oublierRepetitions, uneFois } from '../acces/securisation.ts';
import type { Demo } from '../commun/demo.ts';
import { maintenant, minuit } from '../commun/jours.ts';
import { bilingue, selonLangue, traduire } from '../commun/langue.ts';
import { Refus, trouve } from '../commun/refus.ts';
import { saverOf } from '../commun/saver.ts';
import { BORDEREAU, demandesOf, isDernierMandat, openDemande, receivePapers, undo } from '../courrier/demandes.ts';
import { getAutresSansNotaire, isAProuver } from '../ordres/jours-ordre.ts';
import { refuserSiPreleve } from '../ordres/versements.ts';
import { editionOf } from '../reglages/editions.ts';

const MOST = 5_000_000;
const JETON_VALIDE = 10 * 60_000;

/** It needs a password to open. Many are encrypted, as those of banks, and only forbid changes. */
const isProtege = (contenu: Buffer) =>
  getDocumentProxy(new Uint8Array(contenu), { verbosity: 0 }).then(
    () => false,
    ({ name }: Error) => name === 'PasswordException',
  );

/** Service requests and the documents that support them. */
export function demandesCalls(app: FastifyInstance, demo: Demo) {
  app.register(multipart, { limits: { fileSize: MOST }, throwFileSizeLimit: false });

  app.post('/api/individu/lotUpload', (request) => {
    const idLotUpload = randomUUID();
    (saverOf(request).lots ??= {})[idLotUpload] = [];
    return { idLotUpload };
  });

  app.post<{ Params: { lot: string } }>('/api/individu/telecharger/:lot', async (request) => {
    const papier = { name: '', size: 0, packId: '' };
    let defaut = '';
    for await (const part of request.parts()) {
      if (part.type === 'file') {
        papier.name = part.filename;
        const contenu = await part.toBuffer();
        papier.size = part.file.truncated ? 0 : contenu.length;
        if (!papier.size) defaut = 'fichier_refuse';
        else if (await isProtege(contenu)) defaut = 'fichier_protege';
      } else if (part.fieldname === 'packId') papier.packId = String(part.value);
    }
    const lot = trouve(saverOf(request).lots?.[request.params.lot], 'Lot inconnu');
    if (defaut) throw new Refus(412, { errors: [[`upload#ui.page.upload.${defaut}`, papier.name]] });
    lot.push(papier);
    return {};
  });

  app.get('/api/demandes', (request) => ({
    demandes: demandesOf(saverOf(request)).map(
      ({
        avant: _avant,
        dateCreation: _date,
        lots: _lots,
        completeLe: _jour,
        idContrat: _contrat,
        versContrat: _cible,
        rente: _rente,
        ...demande
      }) => demande,
    ),
  }));

  app.put<{ Params: { id: string }; Querystring: { idLotUpload: string } }>(
    '/api/demande/:id/attacherLotUpload',
    (request) => {
      const saver = saverOf(request);
      const demande = trouve(
        demandesOf(saver).find(({ id }) => id === request.params.id),
        'Demande inconnue',
      );
      receivePapers(saver, demande, request.query.idLotUpload, 404);
      const idOi = demande.activites.find(({ rachat }) => rachat)?.rachat?.idOi;
      const rachat = saver.operations?.find(({ idOpeInd }) => idOpeInd === idOi);
      // Money that was available already goes to the same notary.
      const siennes = rachat
        ? [rachat, ...getAutresSansNotaire(saver, rachat).filter((autre) => !isAProuver(autre))]
        : [];
      for (const une of demande.completeLe ? siennes : []) une.dateNumerisation = minuit(demande.completeLe!);
      return {};
    },
  );
  /** The papers of a withdrawal, named by its operation, are asked for anew. */
  app.delete<{ Params: { id: string } }>('/api/demande/:id/deletePj', (request) => {
    const activites = demandesOf(saverOf(request)).flatMap((demande) => demande.activites);
    const activite = trouve(
      activites.find(({ rachat }) => rachat?.idOi === request.params.id),
      'Rachat inconnu',
    );
    for (const piece of activite.piecesJustif ?? []) piece.statut = 'Attendu';
    return {};
  });
  app.delete<{ Params: { id: string } }>('/api/demande/:id', (request) => {
    const saver = saverOf(request);
    const demande = trouve(
      demandesOf(saver).find(({ id }) => id === request.params.id),
      'Demande inconnue',
    );
    if (demande.statut === 'EN_COURS')
      throw new Refus(409, 'Demande en cours de traitement.', 'This request is already being processed.');
    if (isDernierMandat(demande)) refuserSiPreleve(saver, 412);
    saver.demandes = demandesOf(saver).filter((autre) => autre !== demande);
    undo(saver, demande);
    oublierRepetitions(demo, saver);
    return {};
  });
  app.post<{ Body: { dateRetraite: string; idLotUpload?: string } }>('/api/demande/dateRetraite', (request) =>
    uneFois(demo, request, (saver) => {
      const { dateRetraite, idLotUpload } = request.body;
      openDemande(saver, { dateRetraite: { dateRetraite } }, { idLotUpload });
      return {};
    }),
  );

  // Documents open with a token. A browser that shows one asks for it again to save it, or to load it anew.

  const tokens = () => demo.memory<{ titre: string; fin: number }>('jetonsDocuments');
  const newToken = (request: FastifyRequest, titre: string) => {
    const token = randomUUID();
    tokens().set(token, {
      titre: traduire(request.headers['accept-language'], titre),
      fin: maintenant() + JETON_VALIDE,
    });
    return { token };
  };
  app.get<{ Params: { id: string } }>('/api/demande/:id/jetonDownload', (request) => {
    const demande = demandesOf(saverOf(request)).find(({ id }) => id === request.params.id);
    const { labelTc } = editionOf(request);
    return newToken(
      request,
      demande?.codeProduit === BORDEREAU
        ? bilingue(
            `Chèque à l'ordre de ${labelTc}, TSA 90001, 75009 Paris`,
            `Cheque payable to ${labelTc}, TSA 90001, 75009 Paris, France`,
          )
        : bilingue('Demande de service', 'Service request'),
    );
  });
  app.get<{ Params: { id: string } }>('/api/courrier/documentAttache/:id/jetonDownload', (request) =>
    newToken(request, /-(CONDITIONTARIFAIRE|NOTICE)$/.test(request.params.id) ? FRAIS : 'Document'),
  );
  app.get('/api/courrier/documentEncart/:id/jetonDownload', (request) => newToken(request, 'Document'));
  app.get('/api/individu/attestationPosition/jetonDownload', (request) =>
    newToken(request, bilingue('Relevé de votre épargne par échéance', 'Statement of your savings by unlock date')),
  );
  app.get('/api/individu/pret/attestation/jetonDownload', (request) =>
    newToken(request, bilingue('Attestation de prêt', 'Loan certificate')),
  );
  app.get<{ Params: { id: string } }>('/api/individu/document/:id', (request) => {
    const document = trouve(saverOf(request).documents?.[request.params.id], 'Document introuvable');
    const [titre] = traduire(request.headers['accept-language'], document).split('\n');
    return { message: newToken(request, document).token, filename: `${titre}.pdf` };
  });
  app.get<{ Params: { id: string }; Querystring: { type?: string; idContrat?: string } }>(
    '/api/entreprise/:id/documents',
    ({ params, query }) => {
      const document = DOCUMENTS.find(({ type }) => type.test(query.type ?? ''));
      if (!document) return documentsContrat(query.idContrat);
      const { nomFichier, titre } = document;
      return [{ idDocument: `${query.idContrat ?? params.id}-${query.type}`, nomFichier, titre }];
    },
  );

  app.get<{ Params: { token: string } }>('/public/telechargement/:token/:nom', (request, reply) => {
    const { params } = request;
    const jeton = tokens().get(params.token);
    if (!jeton || jeton.fin < maintenant())
      return reply
        .code(410)
        .type('text/plain')
        .send(selonLangue(request, "Ce lien n'est plus valable.", 'This link is no longer valid.'));
    return reply.type('application/pdf').send(toPdf(jeton.titre));
  });
}

/** What the price lists say, and the notices of contracts. */
const FRAIS = bilingue('Changer de fonds : gratuit', 'Switching funds: free of charge');

/** Documents of which an employer has one each. */
const DOCUMENTS = [
  {
    type: /^CONDITIONTARIFAIRE$/,
    nomFichier: bilingue('frais.pdf', 'fees.pdf'),
    titre: bilingue('Conditions tarifaires', 'Fees'),
  },
  {
    type: /^DOC_FUTUR_RETRAITE$/,
    nomFichier: bilingue('futur-retraite.pdf', 'guide-to-retirement.pdf'),
    titre: bilingue('Guide du futur retraité', 'Your guide to retirement'),
  },
  {
    type: /^TRF_/,
    nomFichier: bilingue('demande-de-transfert.pdf', 'transfer-request.pdf'),
    titre: bilingue('Demande de transfert', 'Transfer request'),
  },
];

const documentsContrat = (idContrat?: string): DocumentEntreprise[] =>
  idContrat
    ? [
        ['NOTICE', 'CONTRACTUEL', ''],
        ['CONDITIONS', 'CONTRACTUEL', ''],
        ['AVENANT', 'CONTRACTUEL', bilingue('Avenant au contrat', 'Contract amendment')],
        ['GUIDE', 'INFORMATION', ''],
      ].map(([type, categorie, titre]) => ({
        idDocument: `${idContrat}-${type}`,
        nomFichier: `${type.toLowerCase()}.pdf`,
        titre,
        // What has a title of its own may be of no known kind.
        ...(!titre && { type }),
        categorie,
        contrats: [idContrat],
      }))
    : [];

/** A page with a few lines. */
export function toPdf(text: string): Buffer {
  const lines = text
    .replace(/[()\\]/g, '\\$&')
    // Their places in the font's encoding.
    .replaceAll('€', '\x80')
    .replaceAll('’', '\x92')
    .split('\n');
  const stream = `BT /F1 18 Tf 28 TL 60 760 Td ${lines.map((line) => `(${line}) Tj`).join(' T* ')} ET`;
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    '<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 4 0 R /Resources << /Font << /F1 5 0 R >> >> >>',
    `<< /Length ${stream.length} >>\nstream\n${stream}\nendstream`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding >>',
  ];
  let pdf = '%PDF-1.4\n';
  const offsets = objects.map((object, i) => {
    const offset = pdf.length;
    pdf += `${i + 1} 0 obj\n${object}\nendobj\n`;
    return offset;
  });
  const table = offsets.map((offset) => `${String(offset).padStart(10, '0')} 00000 n \n`).join('');
  const xref = `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${table}`;
  return Buffer.from(
    `${pdf}${xref}trailer\n<< /Size ${objects.length + 1} /Root 1 0 R >>\nstartxref\n${pdf.length}\n%%EOF`,
    'latin1',
  );
}
