import { groupBy } from '../utils/lists';
import { getReste, getSomme } from '../utils/money';
import { type ModeReglement } from '../versement/versement.service';
import { getEtat } from './etat';
import { getGenre } from './genres';
import { type Instruction, type Operation, type Reglement } from './operation.model';

interface Moyen {
  /** In the names of its texts. */
  nom: string;
  /** Its code in retirement contracts. */
  contrat?: string;
  /** We debit it; or the saver sends it after the order, which waits for it; or it came before the order. */
  argent: 'preleve' | 'attendu' | 'recu';
  /** It is on its way for days, and nobody knows how many: neither a price nor a year can be told. */
  isLent?: boolean;
  /** The saver pays on the page of a bank, once the order is recorded. */
  isEnLigne?: boolean;
  /** A form goes with it, which the saver prints. */
  avecBordereau?: true;
  /** How what the saver has sent goes back, once the order is cancelled. */
  retour?: 'CHQOUT' | 'CBQOUT';
}

type Entrants = Record<Extract<Reglement['type'], 'PRELEV' | `${string}IN`>, Moyen>;
type Choisis = Record<
  ModeReglement,
  { contrat: string; isLent: boolean; isEnLigne: boolean } & (
    { argent: 'preleve' } | { argent: 'attendu'; retour: NonNullable<Moyen['retour']> }
  )
>;

/** Each way in which money comes in, by its code in savings plans. */
const MOYENS = {
  PRELEV: { nom: 'prelevement', contrat: 'PRELEV', argent: 'preleve', isLent: false, isEnLigne: false },
  CHQIN: {
    nom: 'cheque',
    contrat: 'CHQ',
    argent: 'attendu',
    isLent: true,
    isEnLigne: false,
    avecBordereau: true,
    retour: 'CHQOUT',
  },
  CBQIN: { nom: 'carte', contrat: 'CB', argent: 'attendu', isLent: false, isEnLigne: true, retour: 'CBQOUT' },
  VIRIN: { nom: 'virement', argent: 'recu' },
} as const satisfies Entrants & Choisis;

/** One of these rows: what is read of it is known for each. */
type MoyenConnu = Moyen & (typeof MOYENS)[keyof typeof MOYENS];

/** By the code of a savings plan or of a contract. None for money that goes out. */
export const getMoyen = (code = ''): MoyenConnu | undefined =>
  Object.entries<MoyenConnu>(MOYENS).find(([type, { contrat }]) => [type, contrat].includes(code))?.[1];

/** The codes of such means. */
type CodeMoyen<M extends Partial<Moyen>> = {
  [C in keyof typeof MOYENS]: (typeof MOYENS)[C] extends M ? C : never;
}[keyof typeof MOYENS];

export const isPreleve = (code?: string): code is CodeMoyen<{ argent: 'preleve' }> =>
  getMoyen(code)?.argent === 'preleve';
export const isLent = (code?: string): code is CodeMoyen<{ isLent: true }> => !!getMoyen(code)?.isLent;
export const isEnLigne = (code?: string) => !!getMoyen(code)?.isEnLigne;

/** All that an operation costs, without taxes and levies. */
export const getFraisSansTaxes = ({ frais = [] }: Pick<Operation, 'frais'>) =>
  getSomme(frais.filter(({ type }) => type !== 'TAXES').map(({ montantTTC }) => Number(montantTTC ?? 0)));

/** Each of these costs, by the key of its name. */
export const getDetailFrais = ({ frais = [] }: Pick<Operation, 'frais'>) =>
  frais.flatMap((un) =>
    un.type !== 'TAXES' && un.montantTTC
      ? [{ nom: `quor-core:operations#operation.frais.libelle.${un.nomProduit}`, montant: un.montantTTC }]
      : [],
  );

export const getTaxes = ({ frais = [] }: Pick<Operation, 'frais'>) =>
  getSomme(frais.filter(({ type }) => type === 'TAXES').map(({ montantTTC }) => Number(montantTTC ?? 0)));

const getCreances = ({ reglements = [] }: Pick<Operation, 'reglements'>) =>
  reglements.filter(({ type }) => type === 'CREANCE');

/** Debts that are paid first. */
export const getDettesPayees = (operation: Pick<Operation, 'reglements'>) =>
  getSomme(getCreances(operation).map(({ montant }) => montant));

/** Whether the creditors get all of it. */
export const isPourDettes = ({ reglements = [] }: Pick<Operation, 'reglements'>) =>
  reglements.length > 0 && reglements.every(({ type }) => type === 'CREANCE');

/** To whom each of them is paid. */
export const getCreanciers = (operation: Operation) =>
  getCreances(operation).map(({ nomBeneficiaire: nom, montant }) => ({ nom, montant }));

/** Bonuses and days: what the saver placed was in no plan. */
export const isPrimeOuJours = (operation: Operation) => ['prime', 'jours'].includes(getGenre(operation).lettre ?? '');

/** Out of the savings, to the saver. */
export const isRetrait = (operation: Operation) => getGenre(operation).vers === 'epargnant';

export const isEntrant = ({ type }: Reglement) => type in MOYENS;

/** The employer pays what the saver places regularly. */
export const isParEntreprise = ({ particularite }: Reglement) => particularite === 'ENTREPRISE';

/** Money that leaves for the saver, or for others in the saver's place. */
export const isSortant = ({ type }: Reglement) => /OUT$|^ENTPAY$|^CREANCE$/.test(type);

export const isParCheque = ({ reglements = [] }: Pick<Operation, 'reglements'>) =>
  reglements.some(({ type }) => type === 'CHQOUT');
export const isVersCarte = ({ reglements = [] }: Pick<Operation, 'reglements'>) =>
  reglements.some(({ type }) => type === 'CBQOUT');

/** A payment that was cancelled once its money had come: that is paid back. */
export const isRembourse = ({ statut, reglements = [] }: Operation) =>
  getEtat(statut) === 'annulee' && reglements.some(isEntrant) && reglements.some(isSortant);

/** What is still to be paid names no account: there is none, or it is being changed. */
export const isCompteAttendu = ({ reglements = [] }: Operation) =>
  reglements.some(({ type, bban, dateEmission }) => type === 'VIROUT' && !bban && !dateEmission);

/** A withdrawal, or a letter of which a part is paid out. */
export const hasPaiement = (operation: Operation) => isRetrait(operation) || !!operation.reglements?.some(isSortant);

/** The instructions that move money: not what was cancelled, nor what a letter offers and nobody has chosen. */
export const getRetenues = (operation: Operation) => {
  const ecartees = getGenre(operation).lettre === 'echeance' ? ['ANNULE', 'EN_COURS'] : ['ANNULE'];
  return (operation.instructions ?? []).filter(({ statut }) => !ecartees.includes(statut));
};

/** What is sold, and what is bought, where money moves between funds. */
export const getCotes = <L extends Pick<Instruction, 'indicateurArbitrage'>>(lignes: readonly L[] = []) => ({
  ventes: lignes.filter(({ indicateurArbitrage }) => indicateurArbitrage === 'Source'),
  achats: lignes.filter(({ indicateurArbitrage }) => indicateurArbitrage === 'Cible'),
});

/**
 * The amount of an instruction, with the share that once came from the employer, where the record tells it apart. Of savings
 * that fall due it may tell a share of all.
 */
export const getMontantInstruction = (
  { montantNet, montantAbondementNet, pourcentage = 0 }: Instruction,
  { specifiqueEcheanceLegale: echue }: Operation,
) =>
  getSomme([
    Number(montantNet ?? (echue ? (Number(pourcentage) * Number(echue.montantSource)) / 100 : 0)),
    Number(montantAbondementNet ?? 0),
  ]);

/** The parts of an instruction, with that share. */
export const getPartsInstruction = ({ nombreDeParts, nombreDePartsAbdt }: Instruction) =>
  getSomme([nombreDeParts, nombreDePartsAbdt], 6);

/** A payment, or a letter of which a part is placed. */
export const hasPlacement = (operation: Operation) =>
  !isRetrait(operation) && getRetenues(operation).some(({ type }) => type !== 'RACH_TIT');

/** Savings that have fallen due, where some are to be sold: what that brings is known once it is booked, or paid. */
export const isEcheanceAVendre = (operation: Operation) =>
  getGenre(operation).lettre === 'echeance' &&
  getEtat(operation.statut) !== 'terminee' &&
  !operation.reglements?.some(({ dateEmission }) => dateEmission) &&
  (hasPaiement(operation) || hasPlacement(operation));

/** A switch, or a transfer between plans, of which some part has no price yet. */
export const isAVendre = (operation: Operation) =>
  getGenre(operation).etapes === 'arbitrage' &&
  getCotes(getRetenues(operation)).ventes.some(({ dateVlReel }) => !dateVlReel) &&
  getEtat(operation.statut) !== 'terminee';

/** It is debited from the saver's account. */
const isDebit = (reglement: Reglement) => isPreleve(reglement.type) && !isParEntreprise(reglement);

/** It may be one of several: what comes regularly is debited from the saver's account, or from the employer's. */
export const isPeutEtreRegulier = ({ reglements = [] }: Operation) => reglements.some(({ type }) => isPreleve(type));

/** What an operation takes from the saver's account. */
export const getDebit = ({ reglements = [] }: Operation) =>
  getSomme(reglements.filter(isDebit).map(({ montant }) => montant));

/** The accounts that payments under way still debit, whichever the saver has by then, and how many do. */
export function getComptesDebites(operations: readonly Operation[]) {
  const debits = operations
    .flatMap((operation) => (isRembourse(operation) ? [] : (operation.reglements ?? [])))
    .filter((reglement) => isDebit(reglement) && reglement.bban)
    .map(({ iso = '', bban = '' }) => ({ iban: iso + bban }));
  return Object.entries(groupBy(debits, 'iban')).map(([iban, { length }]) => ({ iban, nombre: length }));
}

/** A cheque has to come, or the bank to say that the card has paid: until then nothing is paid. */
export const isPaiementAttendu = ({ statut, reglements = [] }: Operation) =>
  getEtat(statut) === 'enregistree' && reglements.some(({ type }) => getMoyen(type)?.argent === 'attendu');

/** Such money that has come, and is not placed yet, with the name of its means: a cancellation gives it back. */
export const getVenus = ({ statut, reglements = [] }: Operation) =>
  reglements.flatMap(({ type, montant }) => {
    const moyen = getMoyen(type);
    if (getEtat(statut) !== 'acceptee' || moyen?.argent !== 'attendu') return [];
    return [{ nom: moyen.nom, retour: moyen.retour, montant }];
  });

/** Money that was in no savings before. */
export const isArgentNeuf = (operation: Operation) => ['epargnant', 'entreprise'].includes(getGenre(operation).de);

/** What the employer adds. In savings that move, its share was added long ago. */
export function getAjout(operation: Operation) {
  const { montantBrutAbondement: brut, montantNetAbondement: net } = operation;
  return isArgentNeuf(operation) && (brut || net) ? { montant: brut || net!, net } : undefined;
}

/** Paid to a notary, or to somebody else whom the saver has named. */
export const isPourTiers = ({ reglements = [], evenementMotifDto }: Operation) =>
  !!evenementMotifDto?.flagReglementTiers && reglements.some(({ particularite }) => particularite === 'INDIV');

/** The saver's payment. */
export const getVerse = ({ reglements = [] }: Pick<Operation, 'reglements'>) =>
  getSomme(reglements.filter(isEntrant).map(({ montant }) => montant));

/** With the share that once came from the employer, where the record tells it apart. */
const avecPart = (operation: Operation, montant?: number, part?: number) =>
  montant && part && getGenre(operation).montant === 'total' ? getSomme([montant, part]) : montant;

export const getBrut = (operation: Operation) =>
  avecPart(operation, operation.montantBrut, operation.montantBrutAbondement ?? operation.montantNetAbondement);
const getNet = (operation: Operation) => avecPart(operation, operation.montantNet, operation.montantNetAbondement);

/** The net amount; before the prices are known, what it is likely to be. */
export const getNetConnu = (operation: Operation) => Number(getNet(operation)) || operation.montantNetEstime;

/** The part of the net amount that reaches the saver. An estimate of it may differ from what creditors were promised. */
export const getMontantRecu = (operation: Pick<Operation, 'montantNet' | 'reglements'>) =>
  isPourDettes(operation) ? 0 : getReste(Number(operation.montantNet ?? 0), [getDettesPayees(operation)]);

/**
 * The amount by which the saver knows an operation, the same on every screen: what is paid in, received or moved. Of a bonus
 * the whole of it, without what the employer adds. Absent while nobody knows it.
 */
export function getMontantConnu(operation: Operation): { montant?: number; isEstime?: boolean } {
  const { montant } = getGenre(operation);
  if (montant === 'recu') {
    const net = getNetConnu(operation);
    const isEstime = !Number(operation.montantNet) && !isPourDettes(operation);
    return net ? { montant: getMontantRecu({ ...operation, montantNet: net }), isEstime } : {};
  }
  if (montant === 'abondement') return { montant: operation.montantNetAbondement };
  const verse = getVerse(operation) || operation.specifiqueEcheanceLegale?.montantSource;
  return {
    montant: verse || (montant === 'net' ? operation.montantNet : (getBrut(operation) ?? getNet(operation))),
    isEstime: isEcheanceAVendre(operation) || isAVendre(operation),
  };
}
