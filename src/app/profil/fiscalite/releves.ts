import { type Evenement, getDocument } from '@app/core/operation';

const RELEVES = {
  ifu: 'EVT-EDITIQUE-ARCHIVE-DOCINT_IFU',
  pas: 'EVT-EDITIQUE-ARCHIVE-DOCINT_RDC_PAS',
};

/** The first tax statement of each kind that has a document to open. */
export const getReleves = (evenements: readonly Evenement[]) =>
  Object.entries(RELEVES).flatMap(([sorte, codeProduit]) => {
    const [document] = evenements.flatMap((evenement) =>
      evenement.codeProduit === codeProduit ? (getDocument(evenement) ?? []) : [],
    );
    return document ? { sorte, id: document.id, nom: `${document.nom.replace(/\.pdf$/i, '')}.pdf` } : [];
  });
