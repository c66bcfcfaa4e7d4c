import {
  type ContexteRachat,
  getEtat,
  getMontantRecu,
  getPaye,
  getTotalFrais,
  getVerse,
  isComptabilisee,
  type Operation,
  type OperationPer,
  type TypeOperation,
} from '@app/core/operation';
import { type FormatType } from '@app/core/utils/format';
import { getReste, getSomme } from '@app/core/utils/money';

/** A label above a value. */
export interface LigneDetail {
  label: string;
  interpolation?: Record<string, unknown>;
  valeur?: unknown;
  /** How the value is written; "cle" for the key of a text. */
  format?: FormatType | 'cle';
  unite?: '€' | '%';
}

const OP = 'journal#ui.page.journal.op.';

const texte = (label: string, valeur?: string): LigneDetail => ({ label: OP + label, valeur });
const jour = (label: string, valeur?: string): LigneDetail => ({ label: OP + label, valeur, format: 'date' });
const euros = (label: string, valeur?: number): LigneDetail => ({
  label: OP + label,
  valeur,
  format: 'amount',
  unite: '€',
});
const nombre = (label: string, valeur?: number): LigneDetail => ({ label: OP + label, valeur, format: 'nb_parts' });
const prix = (label: string, valeur?: number): LigneDetail => ({
  label: OP + label,
  valeur: valeur || undefined,
  format: 'vl',
  unite: '€',
});
/** A code whose text stands under a prefix. */
const code = (label: string, prefixe: string, valeur?: string): LigneDetail => ({
  label: OP + label,
  valeur: valeur && prefixe + valeur,
  format: 'cle',
});

/** One rule for every row: it shows when its value is there. */
const presentes = (lignes: LigneDetail[]) =>
  lignes.filter(({ valeur }) => valeur !== undefined && valeur !== null && valeur !== '');

/** The sum of what is there; nothing when all is missing. */
const somme = (...valeurs: (number | undefined)[]) =>
  valeurs.some((valeur) => valeur !== undefined && valeur !== null)
    ? getSomme(valeurs.map((valeur) => Number(valeur ?? 0)))
    : undefined;

const plusTard = (a?: string, b?: string) => (!a || (b && b > a) ? b : a);

/** The year of the booking, when tax was withheld on the operation. */
export function getAnneePas({ dateComptabilisation, listPAS }: Operation): number | undefined {
  if (!dateComptabilisation || !Number(listPAS?.[0]?.assiettePas)) return undefined;
  return new Date(dateComptabilisation).getUTCFullYear();
}

/** The tax is taken in the year after, on what was earned in the year of the booking. */
function pas(operation: Operation, label: string, ecart: number): LigneDetail {
  const annee = getAnneePas(operation);
  const valeur = annee ? operation.listPAS?.[0].assiettePas : undefined;
  return { ...euros(label, valeur), interpolation: { anneePas: (annee ?? 0) + ecart, annee } };
}

/** The amount that counts, in large figures, and what it is to the saver. Only an estimate while it is not known. */
export function getMontantPrincipal(
  operation: Operation,
  fromSimulation = false,
): (LigneDetail & { isEstime: boolean }) | undefined {
  const { type, statut, montantNet, montantNetEstime, montantNetAbondement } = operation;
  if (type.startsWith('RACH')) {
    const isConnu = !!Number(montantNet);
    if (!isConnu && !montantNetEstime) return undefined;
    const isEstime = !isConnu || fromSimulation;
    const valeur = isConnu ? getMontantRecu(operation) : montantNetEstime;
    const label = statut === 'ANNULE' ? 'montant' : isComptabilisee(operation) ? 'recu' : 'recevez';
    return { ...euros(label, valeur), isEstime };
  }
  if (type === 'SOUS') return getMontantPlace(operation);
  const valeur = type === 'ARB' ? somme(montantNet, montantNetAbondement) : montantNet;
  const label = type === 'ARB' ? 'mtbrut_arb' : 'montant';
  return valeur === undefined || valeur === null ? undefined : { ...euros(label, valeur), isEstime: false };
}

/** What the saver pays in; of a bonus or of days, what is placed, or paid where all of it is. */
function getMontantPlace(operation: Operation): (LigneDetail & { isEstime: boolean }) | undefined {
  const { statut, montantNet, montantNetAbondement } = operation;
  const verse = getVerse(operation);
  if (verse) return { ...euros('verse', verse), isEstime: false };
  const total = somme(montantNet, montantNetAbondement);
  if (total === undefined) return undefined;
  const paye = getPaye(operation);
  const place = getReste(total, [paye]);
  const isFait = isComptabilisee(operation);
  const [futur, passe] = place ? ['a_placer', 'place'] : ['recevez', 'recu'];
  const label = ['EN_COURS', 'ANNULE'].includes(statut) ? 'montant' : isFait ? passe : futur;
  return { ...euros(label, place || paye), isEstime: false };
}

type Lignes = (operation: Operation, contexte: ContexteRachat) => LigneDetail[];

const rachat: Lignes = (operation, { isAlertOfac, isInconnu, fromSimulation }) => {
  // Two payments on two days: the timeline tells only one.
  const isEnDeux = operation.datePrevReglementCCB && operation.datePrevReglementFCP && !isAlertOfac && !isInconnu;
  return [
    code('motif', 'quor-core:base-juridique#casdeblocage.name.', operation.codeMotifDeblocage),
    jour('datede', operation.dateDeLaDemande),
    jour('dateCompta', operation.dateComptabilisation),
    euros('mtbrut', operation.montantBrut),
    euros('fraisprelevsoc', getTotalFrais(operation) || undefined),
    texte('ref', fromSimulation ? undefined : operation.idOpeInd),
    ...(isEnDeux
      ? [jour('prevccb', operation.datePrevReglementCCB), jour('prevfcp', operation.datePrevReglementFCP)]
      : []),
    pas(operation, 'pas', 0),
  ];
};

const LIGNES: Record<TypeOperation, Lignes> = {
  RACH_AE: rachat,
  RACH_HE: rachat,
  SOUS: (operation) => [
    // A letter that waits for an answer was asked for by nobody.
    jour('datede', operation.statut === 'EN_COURS' ? undefined : operation.dateDeLaDemande),
    nombre('cetcumules', operation.cetNbJoursCumules),
    nombre('cettransferables', operation.cetNbJoursTransferables),
    nombre('cetsaisis', operation.cetNbJoursSaisi),
    nombre('cettransferablesabd', operation.cetNbJoursTransferablesAbd),
    nombre('cetsaisisabd', operation.cetNbJoursAbdSaisi),
    euros('cetmontant', operation.cetMontantGlobalValorise),
    jour('dateCompta', operation.dateComptabilisation),
    // What the saver paid stands above in large figures; what is placed does, where nothing was paid.
    ...(getVerse(operation) ? [] : [euros('mtbrut', operation.montantBrut)]),
    euros('ajoute', operation.montantBrutAbondement || operation.montantNetAbondement || undefined),
    euros('fraisprelevsoc', getTotalFrais(operation) || (operation.prelevementSociaux ?? 0)),
    ...(getVerse(operation) ? [euros('place', somme(operation.montantNet, operation.montantNetAbondement))] : []),
    pas(operation, 'pas_versement', 1),
    texte('ref', operation.idOpeInd),
    jour('prevreglement', plusTard(operation.datePrevReglementCCB, operation.datePrevReglementFCP)),
  ],
  ARB: (operation) => [
    jour('datede', operation.dateDeLaDemande),
    jour('dateCompta', operation.dateComptabilisation),
    euros('mtbrut', operation.montantBrut === operation.montantNet ? undefined : operation.montantBrut),
    euros('mtabdbrut', operation.montantBrutAbondement),
    euros('fraisprelevsoc', getTotalFrais(operation)),
    texte('ref', operation.idOpeInd),
  ],
  TRSF: (operation) => [
    jour('dateCompta', operation.dateComptabilisation),
    euros('mtbrut', operation.montantBrut),
    euros('fraisprelevsoc', getTotalFrais(operation)),
    texte('ref', operation.idOpeInd),
  ],
  ECHLEG: ({ operationCollective: collective, ...operation }) => [
    texte('dispositif', collective?.titreDispositif1),
    texte('fond', collective?.libelleFonds1),
    nombre('partsechues', operation.specifiqueEcheanceLegale?.nbPartsSource),
    jour('dateattente', collective?.dateAttente),
    jour('dateCompta', operation.dateComptabilisation),
    euros('mtbrut', operation.montantBrut),
    euros('mtabdbrut', operation.montantBrutAbondement),
    euros('fraisprelevsoc', getTotalFrais(operation)),
    nombre('partsreinvesties', operation.nombrePartsReinvesties),
    nombre('partsarbitrees', operation.nombrePartsArbitres),
    nombre('partsreglees', operation.nombrePartsReglees),
    euros('mtreinvesti', operation.montantBrutReinvesti),
    euros('mtarbitre', operation.montantBrutArbitre),
    euros('mtregle', operation.montantBrutRegle),
    texte('ref', operation.idOpeInd),
  ],
  OST: ({ operationCollective: collective, ...operation }) => [
    collective?.libelleFonds2 ? texte('fondorg', collective.libelleFonds2) : texte('fond', collective?.libelleFonds1),
    prix('dividende', collective?.valeurUnitaireCoupon),
    prix('vlavant', collective?.vlAvant),
    prix('vlapres', collective?.vlApres),
    jour('dateCompta', operation.dateComptabilisation),
    euros('mtbrut', operation.montantBrut),
    euros('fraisprelevsoc', getTotalFrais(operation)),
    euros('ponl', operation.montantPONL),
    texte('ref', operation.idOpeInd),
  ],
};

/** What is known of an operation, in the order of its kind. */
export const getLignesOperation = (operation: Operation, contexte: ContexteRachat = {}): LigneDetail[] =>
  presentes([
    texte('entre', operation.operationCollective?.nomEntreprise),
    ...(LIGNES[operation.type]?.(operation, contexte) ?? []),
  ]);

const BDB = 'quor-core:bdb#ui.page.versement-pel.';

/** The same for an operation of a retirement contract. */
export function getLignesPer({ infoContrat, versement, arbitrage }: OperationPer): LigneDetail[] {
  const { dateDebutExercice: debut, dateFinExercice: fin, montantVersementBrut: brut = 0 } = versement ?? {};
  const isTraitee = getEtat(arbitrage?.codeStatutDemande) === 'terminee';
  return presentes([
    texte('entre', infoContrat?.raisonSociale),
    texte('produit', infoContrat?.libelleProduit),
    texte('contrat', infoContrat?.numeroContrat),
    texte('compartiment', (versement ?? arbitrage)?.gestionFinanciere?.libelleCompartiment),
    ...(debut && fin ? [jour('debut', debut), jour('fin', fin)] : [jour('datede', versement?.dateDemandeVersement)]),
    jour('dateCompta', isTraitee ? arbitrage?.dateTraitementArbitrage : undefined),
    code('modepaiement', `${BDB}codeModePaiement.`, versement?.codeModePaiement),
    code('periodicite', BDB, versement?.echeancier?.codePeriodicite),
    texte('jourprelevement', versement?.echeancier?.jourPrelevement?.toString()),
    euros('fraisprelevsoc', versement && getReste(brut, [versement.montantVersementNet])),
    euros('place', versement?.montantVersementNet),
    texte('ref', (versement ?? arbitrage)?.referenceOperation),
  ]);
}
