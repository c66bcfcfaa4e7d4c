import { masquerIban } from '../utils/iban';
import { getReste, getSomme } from '../utils/money';
import { type Operation, type Reglement } from './operation.model';

type Frais = NonNullable<Operation['frais']>[number];

const PRELEVEMENTS = ['CAPS', 'CRSA', 'PS', 'PSOLD', 'PSOL'];
const ENTRANTS = ['PRELEV', 'CHQIN', 'CBQIN', 'VIRIN'];
const SORTANTS = ['ENTPAY', 'VIROUT', 'CHQOUT'];
const SUR_UN_COMPTE = ['VIRIN', 'VIROUT', 'PRELEV'];

const isPrelevement = ({ nomProduit, type }: Frais) => type === 'TAXES' && PRELEVEMENTS.includes(nomProduit);
const sum = (frais: Frais[]) => getSomme(frais.map(({ montantTTC }) => Number(montantTTC ?? 0)));

/** All that an operation costs. */
export const getTotalFrais = ({ frais = [] }: Operation) => sum(frais);

/** The same, without taxes and levies. */
export const getFraisSansTaxes = ({ frais = [] }: Pick<Operation, 'frais'>) =>
  sum(frais.filter(({ type }) => type !== 'TAXES'));

/** Each fee, and the social levies as one. */
export const getDetailFrais = ({ frais = [] }: Operation) => ({
  frais: frais.filter((un) => un.montantTTC > 0 && !isPrelevement(un)),
  prelevements: sum(frais.filter(isPrelevement)),
});

/** What is paid first to whom the saver owes. */
export const getDettesPayees = ({ reglements = [] }: Pick<Operation, 'reglements'>) =>
  getSomme(reglements.filter(({ type }) => type === 'CREANCE').map(({ montant }) => montant));

/** Bonuses and days: what the saver placed was in no plan. */
export const isPrime = ({ casDeGestion = '' }: Pick<Operation, 'casDeGestion'>) =>
  ['INT', 'RSP', 'VVENT'].includes(casDeGestion);

export const isEntrant = ({ type }: Reglement) => ENTRANTS.includes(type);

/** A cheque has to come, or the bank to say that the card has paid: until then nothing is paid. */
export const isPaiementAttendu = ({ statut, reglements = [] }: Operation) =>
  statut === 'FIN_SAISIE' && reglements.some(({ type }) => ['CHQIN', 'CBQIN'].includes(type));

/** Paid to a notary, or to somebody else whom the saver has named. */
export const isPourTiers = ({ reglements = [], evenementMotifDto }: Operation) =>
  !!evenementMotifDto?.flagReglementTiers && reglements.some(({ particularite }) => particularite === 'INDIV');

/** What the saver paid in. */
export const getVerse = ({ reglements = [] }: Pick<Operation, 'reglements'>) =>
  getSomme(reglements.filter(({ type }) => ENTRANTS.includes(type)).map(({ montant }) => montant));

/** What of a bonus the saver chose to be paid. */
export const getPaye = ({ reglements = [] }: Pick<Operation, 'reglements'>) =>
  getSomme(reglements.filter(({ type }) => SORTANTS.includes(type)).map(({ montant }) => montant));

/** What of the net amount reaches the saver. */
export const getMontantRecu = (operation: Pick<Operation, 'montantNet' | 'reglements'>) =>
  getReste(Number(operation.montantNet ?? 0), [getDettesPayees(operation)]);

export interface LigneReglement {
  type: Reglement['type'];
  nomBeneficiaire: string;
  montant?: number;
  /** Empty for an account that is shown, but not known. */
  compte?: string;
}

/** How money comes in or is paid out; "tiers" when it goes to a notary or to somebody else. */
export function getReglements({ reglements = [], evenementMotifDto }: Operation, modeReglement?: string) {
  const isPourTiers =
    !!evenementMotifDto?.flagReglementTiers && reglements.some(({ particularite }) => particularite === 'INDIV');
  if (modeReglement === 'NOTAIRE' || isPourTiers) return 'tiers';
  return reglements.map((reglement): LigneReglement => {
    const { type, nomBeneficiaire, montant, particularite, iso = '', bban } = reglement;
    const isCompteVisible = SUR_UN_COMPTE.includes(type) && particularite === 'INDIV';
    return { type, nomBeneficiaire, montant, ...(isCompteVisible && { compte: bban ? masquerIban(iso + bban) : '' }) };
  });
}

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
  const isNet = isPrime(operation) || type === 'OST';
  return { montant: verse || (isNet ? montantNet : (montantBrut ?? montantNet)) };
}
