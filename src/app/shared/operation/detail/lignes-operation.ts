import {
  type Etat,
  type EtapeOperation,
  getBrut,
  getEffet,
  getEtat,
  getGenre,
  getLigneEtat,
  getMontantConnu,
  getOrdreSeuil,
  getOrdrePer,
  getVerse,
  hasPaiement,
  isParCheque,
  isPerimee,
  isPourTiers,
  isRecuPer,
  type Operation,
  type OperationPer,
  type OperationPerResume,
  TIMELINE,
} from '@app/core/operation';
import { isDemandee } from '@app/core/operation/lettres';
import { getLatest } from '@app/core/utils/dates';
import { type FormatType } from '@app/core/utils/format';

/** A label above a value. */
export interface LigneDetail {
  label: string;
  interpolation?: Record<string, unknown>;
  valeur?: unknown;
  /** How the value is written; "cle" for the key of a text. */
  format?: FormatType | 'cle';
  unite?: '€';
}

const OP = 'journal#ui.page.journal.op.';

const ligne = (label: string, valeur: unknown, format?: LigneDetail['format'], unite?: '€'): LigneDetail => ({
  label: OP + label,
  valeur,
  format,
  unite,
});
const texte = (label: string, valeur?: string) => ligne(label, valeur);
const jour = (label: string, valeur?: string) => ligne(label, valeur, 'date');
const nombre = (label: string, valeur?: number) => ligne(label, valeur, 'nb_parts');
const euros = (label: string, valeur?: number) => ligne(label, valeur, 'amount', '€');
const prix = (label: string, valeur?: number) => ligne(label, valeur || undefined, 'vl', '€');
/** A code whose text stands under a prefix. */
const code = (label: string, prefixe: string, valeur?: string) => ligne(label, valeur && prefixe + valeur, 'cle');

/** A row shows when its value is there. */
const presentes = (lignes: LigneDetail[]) =>
  lignes.filter(({ valeur }) => valeur !== undefined && valeur !== null && valeur !== '');

/** Without the days and the reference of the order where its stages tell them. */
export function sansEtapes(lignes: readonly LigneDetail[], etapes: readonly EtapeOperation[]): LigneDetail[] {
  const dites = etapes.flatMap((etape) => etape.lignes);
  const isDite: Record<string, (valeur: unknown) => boolean> = {
    [`${OP}datede`]: () => dites.some(({ key }) => key === `${TIMELINE}date_demande`),
    [`${OP}dateCompta`]: (valeur) => dites.some(({ key, date }) => key === `${TIMELINE}date` && date === valeur),
    [`${OP}ref`]: (valeur) => dites.some(({ reference }) => reference === valeur),
  };
  return lignes.filter(({ label, valeur }) => !isDite[label]?.(valeur));
}

/** The year of the booking, when tax was withheld on the operation. */
export function getAnneePas({ dateComptabilisation, listPAS }: Operation): number | undefined {
  if (!dateComptabilisation || !Number(listPAS?.[0]?.assiettePas)) return undefined;
  return new Date(dateComptabilisation).getUTCFullYear();
}

/** The payments of a year are declared in the next. */
function getPas(operation: Operation): LigneDetail {
  const annee = getAnneePas(operation);
  const label = getGenre(operation).titre === 'verse' ? 'pas_versement' : 'pas';
  const valeur = annee && operation.listPAS?.[0].assiettePas;
  return { ...euros(label, valeur), interpolation: { anneePas: annee && annee + 1, annee } };
}

/** The meaning of the amount in large figures for the saver. Nobody here knows when a cheque has arrived, or money abroad. */
export function getTitreMontant(operation: Operation, isFait: boolean, isEtranger = false): string {
  const { titre } = getGenre(operation);
  const isAutre =
    getLigneEtat(getEtat(operation.statut)).isSansEffet ||
    (titre === 'verse' ? !getVerse(operation) : isPourTiers(operation));
  if (!titre || isAutre || (titre === 'recu' && isFait && (isEtranger || isParCheque(operation))))
    return `${OP}montant`;
  return OP + (titre === 'recu' && !isFait ? 'recevez' : titre);
}

export function getTitreMontantPer({ versement }: OperationPer): string {
  if (!versement) return `${OP}mtbrut_arb`;
  return OP + (getOrdrePer(versement.codeTypeVersement) ? 'verse' : 'montant');
}

/**
 * The day on which it was over. A withdrawal is booked before its money leaves, and has its days in its stages, where it has
 * some.
 */
function getFin(operation: Operation, etat: Etat): LigneDetail {
  const { reglements = [], dateComptabilisation } = operation;
  if (etat !== 'terminee' || (hasPaiement(operation) && getGenre(operation).etapes)) return jour('dateCompta');
  const paye = getLatest(reglements.map(({ dateEmission }) => dateEmission));
  return paye ? jour('payee', paye) : jour('dateCompta', dateComptabilisation);
}

const BDB = 'quor-core:bdb#ui.page.versement-pel.';
/** The way in which it was asked for. */
const canal = (valeur?: string) => code('canal', `${BDB}codeCanalOperation.`, valeur);

/**
 * Details of an operation beside its money. `periodicite`: of the regular payment that it belongs to; `entreprise`: whose
 * savings these are, where the saver has several employers; `motif`: the event that released them.
 */
export function getLignesOperation(
  operation: Operation,
  etat: Etat,
  periodicite?: string,
  entreprise?: string,
  motif?: string,
): LigneDetail[] {
  const { operationCollective: collective, specifiqueEcheanceLegale } = operation;
  // Of savings that had left before, no parts fell due.
  const partsEchues = specifiqueEcheanceLegale?.nbPartsSource || undefined;
  const { libelleFonds1: fonds, libelleFonds2: origine } = collective ?? {};
  const { depart } = getEffet(operation);
  const brut = getBrut(operation);
  const connus = [getMontantConnu(operation).montant, depart?.montant, depart?.brut];
  return presentes([
    texte('entre', collective?.nomEntreprise ?? entreprise),
    texte('motif', motif),
    texte('dispositif', collective?.titreDispositif1),
    origine
      ? texte('fondorg', origine)
      : texte('fond', isPerimee(operation) ? getOrdreSeuil(operation)?.nomFonds : fonds),
    nombre('partsechues', partsEchues),
    nombre('partsreinvesties', operation.nombrePartsReinvesties),
    nombre('partsarbitrees', operation.nombrePartsArbitres),
    nombre('partsreglees', operation.nombrePartsReglees),
    jour('dateattente', partsEchues ? collective?.dateAttente : undefined),
    prix('dividende', collective?.valeurUnitaireCoupon),
    prix('vlavant', collective?.vlAvant),
    prix('vlapres', collective?.vlApres),
    code('periodicite', BDB, periodicite),
    jour('datede', isDemandee(operation) ? operation.dateDeLaDemande : undefined),
    getFin(operation, etat),
    nombre('cetcumules', operation.cetNbJoursCumules),
    nombre('cettransferables', operation.cetNbJoursTransferables),
    nombre('cetsaisis', operation.cetNbJoursSaisi),
    nombre('cettransferablesabd', operation.cetNbJoursTransferablesAbd),
    nombre('cetsaisisabd', operation.cetNbJoursAbdSaisi),
    euros('cetvaleur', operation.cetMontantGlobalValorise),
    euros('mtbrut', connus.includes(brut) ? undefined : brut),
    euros('ponl', operation.montantPONL),
    getPas(operation),
    canal(isDemandee(operation) ? operation.canalValidation : undefined),
    texte('ref', operation.idOpeInd),
  ]);
}

/** Details of an operation of a retirement contract. Only its line in the journal tells when a switch was asked for. */
export function getLignesPer(
  { infoContrat, versement, arbitrage }: OperationPer,
  { dateOperation }: OperationPerResume,
): LigneDetail[] {
  const { dateDebutExercice: debut, dateFinExercice: fin } = versement ?? {};
  const isTraite = getEtat(arbitrage?.codeStatutDemande) === 'terminee';
  const isRecu = isRecuPer({ versement });
  const { codeTypeArbitrage, libelleTypeArbitrage } = arbitrage?.gestionFinanciere ?? {};
  return presentes([
    texte('entre', infoContrat?.raisonSociale),
    texte('contrat', infoContrat?.numeroContrat),
    texte('compartiment', (versement ?? arbitrage)?.gestionFinanciere?.libelleCompartiment),
    texte('gestion', codeTypeArbitrage === 'GES' ? libelleTypeArbitrage : undefined),
    ...(debut && fin
      ? [jour('debut', debut), jour('fin', fin)]
      : [jour(isRecu ? 'date' : 'datede', versement?.dateDemandeVersement ?? (isTraite ? undefined : dateOperation))]),
    jour('dateCompta', isTraite ? arbitrage?.dateTraitementArbitrage : undefined),
    code('moyen', `${BDB}codeModePaiement.`, versement?.codeModePaiement),
    code('periodicite', BDB, versement?.echeancier?.codePeriodicite),
    texte('jourprelevement', versement?.echeancier?.jourPrelevement?.toString()),
    canal(isRecu ? undefined : (versement ?? arbitrage)?.codeCanalOperation),
    texte('ref', (versement ?? arbitrage)?.referenceOperation),
  ]);
}
