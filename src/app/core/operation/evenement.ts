import { type Evenement } from './operation.model';

/** The data that an event's text names. A text that can't be read names none. */
export function getDonnees({ data }: Evenement): Record<string, unknown> {
  try {
    const donnees: unknown = JSON.parse(data || '{}');
    return donnees && typeof donnees === 'object' ? (donnees as Record<string, unknown>) : {};
  } catch {
    return {};
  }
}

/** The document of an event, with the end of its button's key. */
export function getDocument(evenement: Evenement) {
  const { categoriePortail, entiteDeclenchement, idEntiteDeclenchement, idRU, urlRU, codeProduit } = evenement;
  if (!categoriePortail?.includes('DOC_')) return undefined;
  if (entiteDeclenchement === 'RELEVE_UNITAIRE') {
    const type = String(getDonnees(evenement)['EDI_TYPE_RELEVE'] ?? '');
    return idEntiteDeclenchement ? { id: idEntiteDeclenchement, nom: type || 'releve', cle: type } : undefined;
  }
  return idRU ? { id: idRU, nom: urlRU || 'document', cle: codeProduit } : undefined;
}
