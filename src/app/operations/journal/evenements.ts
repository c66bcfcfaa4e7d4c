import { type Evenement, getEtat, getGenre, type Operation } from '@app/core/operation';
import { type FormatType } from '@app/core/utils/format';

const MASQUES = ['EVT-IND-RACH-PROG-INCOMPLET', 'EVT-IND-RACH-PROG-INCOMPLET-CB'];
const A_MODIFIER = ['BO-A-MODIFIER', 'CET-A-MODIFIER', 'ECHLEG-A-MODIFIER'];
const PROGRAMMEES = ['VVP', 'RACHAT_PROG'];

export const DOCUMENTS = ['DOC_RDC', 'DOC_AVO', 'DOC_FISC', 'DOC_AUTRES', 'DOC_REGLEMENTAIRES'];
export const TOUT = ['OPERATION', 'NOTIFICATION', 'MISE_A_JOUR', 'MISE_A_JOUR_DOC', ...DOCUMENTS];

export const isEvenementVisible = ({ flagFiltrageOiWebSal, codeProduit }: Evenement) =>
  flagFiltrageOiWebSal !== false && !MASQUES.includes(codeProduit);

/** A legal maturity that still waits for the saver's choice is not something that happened. */
export const isOperationVisible = (operation: Operation) =>
  getGenre(operation).lettre !== 'echeance' ||
  getEtat(operation.statut) !== 'choix' ||
  !!operation.specifiqueEcheanceLegale?.dateSaisieOptionDefautEchLeg;

/** The id of the entity of a kind that an event comes from, or belongs to. */
function getEntite(evenement: Evenement, kind: string): string | undefined {
  if (evenement.entiteDeclenchement === kind) return evenement.idEntiteDeclenchement;
  return evenement.entiteRattachement === kind ? evenement.idEntiteRattachement : undefined;
}

const getIdOrdre = (evenement: Evenement, kind: string) =>
  evenement.categoriePortail === 'OPERATION' ? getEntite(evenement, kind) : undefined;
export const getIdOperation = (evenement: Evenement) => getIdOrdre(evenement, 'OPERATION_IND');

/** The line under which the order of an event is followed. Its documents and news are told apart. */
export const getIdSuivi = (evenement: Evenement) => getIdOperation(evenement) ?? getIdOrdre(evenement, 'OPERATION_PER');

/** A payment or withdrawal that comes back regularly. What one of its operations does is told of that operation. */
export function getProgrammation(evenement: Evenement) {
  if (getIdOperation(evenement)) return undefined;
  const { categoriePortail, natureEntite = '', idEntiteRattachement, idEntiteDeclenchement } = evenement;
  const isProgrammee =
    categoriePortail === 'OPERATION' &&
    PROGRAMMEES.includes(natureEntite) &&
    [evenement.entiteDeclenchement, evenement.entiteRattachement].includes('OPERATION_PROG');
  const id = idEntiteRattachement ?? idEntiteDeclenchement;
  return isProgrammee && id ? { id, type: natureEntite === 'VVP' ? 'versement' : 'retrait' } : undefined;
}

/** The form that the saver can still answer anew. */
export const getIdBulletin = (evenement: Evenement) =>
  A_MODIFIER.includes(evenement.codeAlerteActive ?? '') ? getEntite(evenement, 'OPERATION_IND') : undefined;

/** From whom a letter is, and about which fund: several may have one name. */
export function getSujet(operation: Operation): string {
  const { nomEntreprise, libelleFonds1 } = operation.operationCollective ?? {};
  return getGenre(operation).lettre ? [nomEntreprise, libelleFonds1].filter(Boolean).join(' · ') : '';
}

/** How a value is written in the text: its name says what it is. */
export function getFormat(nom: string): FormatType | undefined {
  if (nom.startsWith('MT_')) return 'amount';
  return nom.startsWith('DT_') ? 'date' : undefined;
}

/** How far a form is on its way to being booked, in percent. */
export function getAvancement(debut: string, fin: string | undefined, maintenant: number): number | undefined {
  if (!fin) return undefined;
  const [de, a] = [Date.parse(debut), Date.parse(fin)];
  if (!(a > de)) return 100;
  return Math.min(100, Math.max(0, Math.round(((maintenant - de) * 100) / (a - de))));
}
