import type { Instruction, Operation } from '../../src/app/core/operation/operation.model.ts';
import { noterBlocages } from '../argent/blocage.ts';
import { COMPTES_BLOQUES, fondsOf, prochaineVl } from '../argent/fonds.ts';
import { getPartVersee } from '../argent/levees.ts';
import { getAttente } from '../argent/moyens-paiement.ts';
import { jour, joursOuvresApres, minuit, prochainDuMois } from '../commun/jours.ts';
import type { Execution, MouvementParts, Saver } from '../commun/saver.ts';
import { A_MODIFIER, clore } from '../courrier/journal.ts';

const isPayee = ({ type, reglements = [] }: Operation) =>
  type.startsWith('RACH') || reglements.some((reglement) => /OUT$|^ENTPAY$/.test(reglement.type));

/** All of the money stays where it is: the order sells, buys and pays nothing. */
export const isImmobile = (saver: Saver, operation: Operation) =>
  !executionOf(saver, operation).mouvements.length && !isPayee(operation);

/** Papers have to show that locked money may leave. */
export const isAProuver = ({ type, typeAvoirs }: Operation) => type.startsWith('RACH') && typeAvoirs === 'INDISPO';

/** What has come of a payment leaves again the way it came. */
export function rembourser(operation: Operation) {
  const rendus = (operation.reglements ?? []).flatMap((recu) => {
    const attente = getAttente(recu.type);
    return attente ? [{ ...recu, type: attente.retour }] : [];
  });
  if (!rendus.length) return;
  operation.reglements = [...operation.reglements!, ...rendus];
  operation.datePrevReglementFCP = minuit(joursOuvresApres(jour(), 2));
}

export const isRembourse = ({ statut, reglements = [] }: Operation) =>
  statut === 'ANNULE' && reglements.some(({ type }) => getAttente(type));

/** Others have to do something first: the order has no days before. */
export const isAttendu = (operation: Operation) =>
  !!A_MODIFIER[operation.casDeGestion ?? ''] ||
  isAProuver(operation) ||
  !!operation.reglements?.some(({ type }) => getAttente(type)) ||
  !!operation.instructions?.some(({ sensDeclenchement }) => sensDeclenchement);

/** That has not happened yet: a letter's answer has its days, and waits for the deadline all the same. */
export const isEnAttente = (operation: Operation) => operation.statut === 'FIN_SAISIE' && isAttendu(operation);

/** The last known price is the one that the order waits for, or a better one. */
export function isAtteint({ sensDeclenchement, coursLimite = 0, idFonds = '' }: Instruction): boolean {
  const { vl } = fondsOf(idFonds);
  return sensDeclenchement === 'PLANCHER' ? vl >= coursLimite : vl <= coursLimite;
}

/** What an order has still to do: one that was there from the beginning tells it in its record alone. */
export function executionOf(saver: Saver, operation: Operation): Execution {
  const { idOpeInd, type, instructions = [] } = operation;
  const ordres = (saver.ordres ??= {});
  if (!ordres[idOpeInd]) {
    const partVersee = getPartVersee(operation);
    const mouvements = instructions
      .filter(({ statut, dateVlReel, idFonds }) => statut !== 'ANNULE' && !dateVlReel && idFonds)
      .map((ligne): MouvementParts => {
        const isVente = ligne.indicateurArbitrage === 'Source' || type.startsWith('RACH');
        const echeance = ligne.dateEcheance?.slice(0, 10) ?? '';
        return {
          idDispositif: ligne.idDispositif,
          idFonds: ligne.idFonds!,
          nbParts: (isVente ? -1 : 1) * (ligne.nombreDeParts ?? 0),
          montant: ligne.montantNet ?? 0,
          ...(type.startsWith('RACH') && { verse: (ligne.montantNet ?? 0) * partVersee }),
          ...(echeance > jour() && { echeance }),
          ligne: ligne.idInstruction,
          isNeuf: !isVente && ligne.indicateurArbitrage !== 'Cible',
          execution: ligne.dateVlExecution?.slice(0, 10),
        };
      });
    ordres[idOpeInd] = { mouvements };
  }
  return ordres[idOpeInd];
}

/** Gives each movement the day of its price. What is sold is settled before anything is bought with it. */
export function dater({ mouvements }: Execution, depuis = jour()) {
  const ventes = mouvements.filter(({ nbParts }) => nbParts < 0);
  const prix = ventes.map(({ idFonds }) => prochaineVl(idFonds, depuis));
  for (const [i, vente] of ventes.entries()) vente.execution = prix[i].execution;
  const reglees = prix.map(({ denouement }) => denouement).sort();
  for (const achat of mouvements.filter(({ nbParts }) => nbParts > 0)) {
    achat.execution = prochaineVl(achat.idFonds, reglees.at(-1) ?? depuis).execution;
  }
  return { reglee: reglees.at(-1) };
}

/** The last day to answer a letter. A legal maturity has its own. */
export const getLimite = ({ casDeGestion, operationCollective }: Operation) =>
  casDeGestion === 'ECHLEG' ? operationCollective?.dateLimiteSaisieInternet : operationCollective?.dateLimiteRetourBO;

/** An answer to a letter is carried out from the first open day after its deadline on, any other order from today. */
export function departOf(operation: Operation): string {
  const limite = getLimite(operation);
  return limite ? joursOuvresApres(limite, 1) : jour();
}

/** Money lent to the employer comes back on this day of a month. */
const JOUR_EMPLOYEUR = 25;

/** The order runs from this day on: its record tells the days of its prices, of its end and of its payment. */
export function planifier(saver: Saver, operation: Operation) {
  const depuis = departOf(operation);
  const execution = executionOf(saver, operation);
  const { reglee = joursOuvresApres(depuis, 3) } = dater(execution, depuis);
  const prix = execution.mouvements.map((mouvement) => mouvement.execution ?? '').sort();
  const dernier = prix.at(-1) ?? joursOuvresApres(depuis, 1);
  const instructions = operation.instructions?.filter(({ statut }) => statut !== 'ANNULE') ?? [];
  for (const instruction of instructions) {
    const sien = execution.mouvements.find(({ ligne }) => ligne === instruction.idInstruction)?.execution ?? dernier;
    instruction.dateVlExecution = minuit(sien);
    instruction.dateDenouement = minuit(joursOuvresApres(sien, 2));
  }
  noterBlocages(saver, operation, execution.mouvements);
  operation.datePrevComptaFCP = minuit(joursOuvresApres(dernier, 1));
  if (!isPayee(operation)) return;
  const pretees = instructions.filter(({ idFonds = '' }) => COMPTES_BLOQUES.has(idFonds));
  operation.datePrevReglementFCP =
    pretees.length && pretees.length === instructions.length ? undefined : minuit(reglee);
  operation.datePrevReglementCCB = pretees.length ? minuit(prochainDuMois(JOUR_EMPLOYEUR, reglee)) : undefined;
}

/** What the order waited for has come: it is accepted, and runs. */
export function partir(saver: Saver, operation: Operation) {
  accepter(operation);
  if (A_MODIFIER[operation.casDeGestion ?? '']) {
    // The answer to a letter holds from its deadline on.
    operation.operationAnnulable = false;
    clore(saver, operation);
    if (isImmobile(saver, operation)) {
      delete saver.ordres?.[operation.idOpeInd];
      operation.statut = 'OK';
      return;
    }
  }
  // That of available money is about its amount, which is checked until it is paid.
  if (operation.typeAvoirs !== 'DISPO') fermerDemande(saver, operation);
  planifier(saver, operation);
}

export function accepter(operation: Operation) {
  operation.statut = 'VALIDE';
  for (const instruction of operation.instructions ?? []) {
    if (instruction.statut !== 'ANNULE') instruction.statut = 'VALIDE';
  }
}

/** The request waits neither for documents nor for a cheque any more. */
export const fermerDemande = (saver: Saver, { idDS, idOpeInd }: Operation) => {
  saver.demandes = saver.demandes?.filter(
    ({ id, activites }) => id !== idDS && !activites.some(({ rachat }) => rachat?.idOi === idOpeInd),
  );
};

/** Nobody has sent the account of the notary who gets it, or what creditors leave of it. */
export const isSansNotaire = ({ evenementMotifDto, dateNumerisation, reglements = [] }: Operation) =>
  !!evenementMotifDto?.flagReglementTiers &&
  !dateNumerisation &&
  reglements.some(({ particularite }) => particularite === 'INDIV');

/** Others that wait for the account of the same notary. */
export const getAutresSansNotaire = ({ operations = [] }: Saver, operation: Operation) =>
  operations.filter(
    (autre) =>
      autre !== operation &&
      autre.statut !== 'ANNULE' &&
      isSansNotaire(autre) &&
      autre.codeMotifDeblocage === operation.codeMotifDeblocage &&
      autre.dateDeLaDemande === operation.dateDeLaDemande,
  );

/** An operation is given up. Money that goes to the same notary keeps its request, which asks for the account alone. */
export function quitterDemande(saver: Saver, operation: Operation) {
  const autres = getAutresSansNotaire(saver, operation);
  const demande = saver.demandes?.find(({ activites }) =>
    activites.some(({ rachat }) => rachat?.idOi === operation.idOpeInd),
  );
  // Locked money has a request of its own.
  if (!demande || !autres.length || autres.some(isAProuver)) return fermerDemande(saver, operation);
  demande.statut = 'ATT_PJ';
  for (const activite of demande.activites) {
    activite.rachat = activite.rachat && { ...activite.rachat, idOi: autres[0].idOpeInd };
    activite.piecesJustif = activite.piecesJustif?.filter(({ codePiece }) => codePiece === 'RIB_NOTAIRE');
  }
}
