import { getReste, getSomme } from '../utils/money';
import { type Operation, type Reglement } from './operation.model';

const ENTRANTS = ['PRELEV', 'CHQIN', 'CBQIN', 'VIRIN'];

/** How a payment comes in. Savings plans and contracts have their own codes. */
export const MOYENS: Record<string, 'cheque' | 'carte' | 'prelevement' | 'virement' | undefined> = {
  CHQIN: 'cheque',
  CHQ: 'cheque',
  CBQIN: 'carte',
  CB: 'carte',
  PRELEV: 'prelevement',
  VIRIN: 'virement',
};

/** All that an operation costs, without taxes and levies. */
export const getFraisSansTaxes = ({ frais = [] }: Pick<Operation, 'frais'>) =>
  getSomme(frais.filter(({ type }) => type !== 'TAXES').map(({ montantTTC }) => Number(montantTTC ?? 0)));

/** Debts that are paid first. */
export const getDettesPayees = ({ reglements = [] }: Pick<Operation, 'reglements'>) =>
  getSomme(reglements.filter(({ type }) => type === 'CREANCE').map(({ montant }) => montant));

/** Bonuses and days: what the saver placed was in no plan. */
export const isPrime = ({ casDeGestion = '' }: Pick<Operation, 'casDeGestion'>) =>
  ['INT', 'RSP', 'VVENT'].includes(casDeGestion);

export const isEntrant = ({ type }: Reglement) => ENTRANTS.includes(type);

/** Money that leaves for the saver, or for others in the saver's place. */
export const isSortant = ({ type }: Reglement) => /OUT$|^ENTPAY$|^CREANCE$/.test(type);

/** A withdrawal, or a letter of which a part is paid out. */
export const hasPaiement = ({ type, reglements = [] }: Operation) =>
  type.startsWith('RACH') || reglements.some(isSortant);

/** A payment, or a letter of which a part is placed. */
export const hasPlacement = ({ type, instructions = [] }: Operation) =>
  !type.startsWith('RACH') && instructions.some((ligne) => ligne.type !== 'RACH_TIT' && ligne.statut !== 'ANNULE');

/** A cheque has to come, or the bank to say that the card has paid: until then nothing is paid. */
export const isPaiementAttendu = ({ statut, reglements = [] }: Operation) =>
  statut === 'FIN_SAISIE' && reglements.some(({ type }) => ['CHQIN', 'CBQIN'].includes(type));

/** Paid to a notary, or to somebody else whom the saver has named. */
export const isPourTiers = ({ reglements = [], evenementMotifDto }: Operation) =>
  !!evenementMotifDto?.flagReglementTiers && reglements.some(({ particularite }) => particularite === 'INDIV');

/** The saver's payment. */
export const getVerse = ({ reglements = [] }: Pick<Operation, 'reglements'>) =>
  getSomme(reglements.filter(({ type }) => ENTRANTS.includes(type)).map(({ montant }) => montant));

/** The part of the net amount that reaches the saver. */
export const getMontantRecu = (operation: Pick<Operation, 'montantNet' | 'reglements'>) =>
  getReste(Number(operation.montantNet ?? 0), [getDettesPayees(operation)]);

/**
 * The amount by which the saver knows an operation, the same on every screen: what is paid in, received or moved. Of a bonus
 * the whole of it, without what the employer adds. Absent while nobody knows it.
 */
export function getMontantConnu(operation: Operation): { montant?: number; isEstime?: boolean } {
  const { type, casDeGestion, montantBrut, montantNet, montantNetEstime, specifiqueEcheanceLegale } = operation;
  if (type.startsWith('RACH')) {
    const isEstime = !Number(montantNet);
    const net = isEstime ? montantNetEstime : montantNet;
    return net ? { montant: getMontantRecu({ ...operation, montantNet: net }), isEstime } : {};
  }
  if (casDeGestion === 'ABD') return { montant: operation.montantNetAbondement };
  const verse = getVerse(operation) || specifiqueEcheanceLegale?.montantSource;
  // Of what comes from elsewhere, what arrives.
  const isNet = isPrime(operation) || type === 'OST' || casDeGestion === 'GAG_CASH';
  return { montant: verse || (isNet ? montantNet : (montantBrut ?? montantNet)) };
}
