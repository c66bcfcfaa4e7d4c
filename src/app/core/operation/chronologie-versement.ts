import { getAVenir, getLatest } from '../utils/dates';
import { getJourPrevu } from './lettres';
import { type EtapeOperation, getEtapeDemande, TIMELINE } from './chronologie';
import { getEtat, getLigneEtat, isAcceptee, isComptabilisee } from './etat';
import { isRecuPer } from './genres';
import { type Operation, type OperationPer, type OperationPerResume } from './operation.model';
import { getMoyen, isEntrant, isPaiementAttendu, isParEntreprise, isPreleve } from './reglements';

/** A stage with its day: the planned one, then the one on which it was reached. */
function getEtape(nom: string, atteinte: boolean, prevue?: string, faite?: string): EtapeOperation {
  const date = atteinte ? undefined : getAVenir(prevue);
  return {
    titre: { key: `suivi#${date ? 'suite' : 'etape'}.${nom}`, date },
    lignes: atteinte && faite ? [{ key: `${TIMELINE}date`, date: faite }] : [],
    atteinte,
  };
}

/** A cheque has to come, and the bank to say that a card has paid: then the payment is accepted. */
function getPaiement(
  code: string | undefined,
  operation: { statut: string; operationAnnulable?: boolean },
  prevu?: string,
): EtapeOperation[] {
  const moyen = getMoyen(code);
  if (!moyen || moyen.argent === 'recu') return [];
  if (moyen.argent === 'preleve') return [getEtape(moyen.nom, isComptabilisee(operation), prevu)];
  const { nom } = moyen;
  if (isAcceptee(operation)) return [{ titre: { key: `suivi#etape.${nom}` }, lignes: [], atteinte: true }];
  // A saver who has left the bank's page without paying has to give this payment up before another one.
  const aFaire = `suivi#suite.carte_${operation.operationAnnulable ? 'annuler' : 'appeler'}`;
  const lignes = moyen.isEnLigne ? [{ key: aFaire }] : [];
  return [{ titre: { key: `suivi#suite.${nom}` }, lignes, atteinte: false, enAttente: true }];
}

/** The timeline of a payment: asked, paid, placed. */
export function getEtapesVersement(operation: Operation): EtapeOperation[] {
  const { reglements = [], dateComptabilisation, datePrevReglementCCB, datePrevReglementFCP } = operation;
  // Money is debited on the day on which it is placed, unless the record tells another.
  const prelevement = getLatest([datePrevReglementCCB, datePrevReglementFCP]) ?? getJourPrevu(operation);
  // Nothing is debited or placed before what the saver sends has come.
  const isAttendu = isPaiementAttendu(operation);
  const entrants = reglements
    .filter((reglement) => isEntrant(reglement) && !isParEntreprise(reglement))
    .sort((a, b) => Number(isPreleve(a.type)) - Number(isPreleve(b.type)));
  const paiements = entrants.flatMap(({ type, montant }) =>
    getPaiement(type, operation, isAttendu ? undefined : prelevement).map((etape) =>
      reglements.length > 1 && montant
        ? { ...etape, lignes: [{ key: `${TIMELINE}montant`, montant }, ...etape.lignes] }
        : etape,
    ),
  );
  return [
    getEtapeDemande(operation),
    ...paiements,
    getEtape(
      'placement',
      isComptabilisee(operation),
      isAttendu ? undefined : getJourPrevu(operation),
      dateComptabilisation,
    ),
  ];
}

/**
 * The stages of an operation of a retirement contract. Only its line in the journal tells when a switch was asked for.
 */
export function getEtapesPer(
  { versement, arbitrage }: OperationPer,
  { dateOperation }: OperationPerResume,
): EtapeOperation[] {
  const { referenceOperation: idOpeInd = '', codeStatutDemande: statut = '' } = versement ?? arbitrage ?? {};
  if (isRecuPer({ versement }) || getLigneEtat(getEtat(statut)).isSansEffet) return [];
  const atteinte = isComptabilisee({ statut });
  const dateDeLaDemande = versement?.dateDemandeVersement ?? (atteinte ? undefined : dateOperation);
  const faite = atteinte ? arbitrage?.dateTraitementArbitrage : undefined;
  return [
    getEtapeDemande({ idOpeInd, statut, dateDeLaDemande }),
    ...getPaiement(versement?.codeModePaiement, { statut }),
    getEtape(versement ? 'placement' : 'changement', atteinte, undefined, faite),
  ];
}
