import { randomUUID } from 'node:crypto';
import { MOIS } from '../../libs/common/periodicite.ts';
import type { Evenement } from '../../src/app/core/operation/operation.model.ts';
import type {
  InitVersementPer,
  DemandeVersementPer,
  VersementPerCree,
} from '../../src/app/core/versement/per.service.ts';
import { fondsOf } from '../argent/fonds.ts';
import { fraisPer } from '../argent/frais.ts';
import { MOYENS } from '../argent/moyens-paiement.ts';
import { ouvrirPoche, partager } from '../argent/portefeuille.ts';
import { jour, minuit, prochainDuMois, prochaineEcheance, veille } from '../commun/jours.ts';
import { Refus } from '../commun/refus.ts';
import type { OperationContrat, Plan, Saver } from '../commun/saver.ts';
import { raconter } from '../courrier/journal.ts';
import { dater } from './jours-ordre.ts';
import { canalOf, contratOuvert, Ordre } from './ordres.ts';

/** The day of a month on which regular payments are debited, unless the saver chooses another. */
const JOUR_PRELEVEMENT = 5;
const SUPPORTS: Record<string, number> = { 101: 33.33, 105: 33.33, 109: 33.34 };

export interface Contrat {
  contrat: string;
  affilie: string;
}

/**
 * The compartment that takes payments: for what is deducted from the income, unless told. What the two hold is taxed in two
 * ways, so a contract that keeps its money apart opens the one that it lacks for its first payment.
 */
function compartimentOf(saver: Saver, { contrat, affilie }: Contrat, deductible = 'O'): Plan {
  const tous = contratOuvert(saver, contrat, affilie);
  const naturePoche = deductible === 'O' ? 'VVDF' : 'VVNDF';
  const poche = tous.find((plan) => plan.naturePoche === naturePoche);
  if (poche || !tous.some((plan) => plan.naturePoche)) return poche ?? tous[0];
  return { ...ouvrirPoche(tous[0], naturePoche), codePocheEpargneRetraite: naturePoche };
}

/** Where payments go, unless the saver has changed it: also while that switch is under way. */
function supportsOf({ operationsPer = [], ordres = {} }: Saver, { idDispositif, gestion }: Plan) {
  const enCours = operationsPer
    .filter((operation) => operation.idDispositif === idDispositif)
    .map(({ arbitrage }) => ordres[arbitrage?.referenceOperation ?? '']?.gestion);
  return Object.entries((enCours.find(Boolean) ?? gestion)?.versements ?? SUPPORTS);
}

/** The start of a payment into a contract: its rules, account and funds. */
export function initier(saver: Saver, contrat: Contrat, deductible?: string): InitVersementPer {
  const plan = compartimentOf(saver, contrat, deductible);
  const bornes = { montantVersementMin: 30, montantVersementMax: 20_000 };
  return {
    mandat: saver.mandatPer,
    compteReflet: `CR-${plan.idContratPER}`,
    listeTypeVersement: {
      typeVersements: [
        { codeTypeVersement: 'VVL', autorisationTypeVersement: 'O', ...bornes },
        {
          codeTypeVersement: 'VVP',
          autorisationTypeVersement: 'O',
          ...bornes,
          listePeriodicite: {
            periodicites: [
              { libellePeriodicite: 'Mensuelle', montantMin: 30, montantMax: 2000 },
              { libellePeriodicite: 'Trimestrielle', montantMin: 90, montantMax: 6000 },
            ],
          },
        },
      ],
    },
    jourPrelevements: { jourPrelevements: [5, 15, 25] },
    listeSupport: {
      supports: supportsOf(saver, plan).map(([idFonds, pourcentageSupport]) => ({
        idFonds,
        nomSupport: fondsOf(idFonds).libelle,
        pourcentageSupport,
      })),
    },
  };
}

interface Demande {
  deductible?: string;
  dateSignature?: string;
}
type AvecRib = Pick<Demande, 'dateSignature'> & { statutRib?: string };

/** A debit says whether the proof of its account is still to come: only that of one that is signed now is. */
export function verifierRib({ typeReglement }: DemandeVersementPer, { dateSignature, statutRib }: AvecRib) {
  const attendu = dateSignature ? 'RIB_A_TRANSMETTRE' : 'RIB_DEJA_ENREGISTRE';
  if (typeReglement === 'PRELEV' && statutRib !== attendu) throw new Refus(422, `Le statut du RIB est ${attendu}.`);
}

/** Pays into a contract, which has operations of its own. */
export function verserPer(
  saver: Saver,
  contrat: Contrat,
  versement: DemandeVersementPer,
  { deductible, dateSignature }: Demande,
) {
  const plan = compartimentOf(saver, contrat, deductible);
  const { montantVersement: montant, codeTypeVersement, typeReglement, mandat, echeancier } = versement;
  const type = initier(saver, contrat).listeTypeVersement?.typeVersements?.find(
    (autre) => autre.codeTypeVersement === codeTypeVersement,
  );
  if (!type || montant < type.montantVersementMin || montant > type.montantVersementMax) {
    throw new Refus(
      422,
      'Ce montant sort des limites du contrat.',
      'This amount is outside the limits of the contract.',
    );
  }
  if ((codeTypeVersement === 'VVP') !== !!echeancier) throw new Refus(422, 'Le rythme manque.');
  const periodes = type.listePeriodicite?.periodicites ?? [];
  if (echeancier && !periodes.some(({ libellePeriodicite }) => libellePeriodicite === echeancier.codePeriodicite)) {
    throw new Refus(422, "Ce contrat n'accepte pas ce rythme.", 'This contract does not take payments that often.');
  }
  if (typeReglement === 'PRELEV') {
    if (mandat && dateSignature) {
      const nouveau = {
        rum: `CR${plan.idContratPER}-${Date.now()}`,
        libelleStatutMandat: 'En cours',
        codeStatutMandat: 'ATT',
      };
      saver.mandatPer = { ...mandat, dateSignature, ...nouveau };
    }
    const { iban, codeStatutMandat = '' } = saver.mandatPer ?? {};
    const isAutre = !!mandat && mandat.iban !== iban;
    if (!iban || isAutre || !['ACT', 'ATT'].includes(codeStatutMandat)) {
      throw new Refus(422, 'Aucun compte à prélever.', 'There is no account to debit.');
    }
  }
  if (!saver.plans.includes(plan)) saver.plans.push(plan);
  return { message: enregistrerVersementPer(saver, plan, versement) };
}

/** Records a payment, or the next one of a regular payment: that is asked for the day before its debit. */
export function enregistrerVersementPer(
  saver: Saver,
  plan: Plan,
  versement: DemandeVersementPer,
  debit?: string,
): VersementPerCree {
  const { montantVersement: montant, codeTypeVersement, typeReglement, echeancier } = versement;
  const prelevement = debit ?? (echeancier && prochainDuMois(echeancier.jourPrelevement ?? JOUR_PRELEVEMENT));
  const { tauxFraisVersement, montantNetVersement } = fraisPer(montant);
  const contrat = { idContrat: plan.idContratPER ?? '', numAffilie: plan.numeroAffilieRetraite ?? '' };
  const referenceOperation = randomUUID().slice(0, 8).toUpperCase();
  const operation: OperationContrat = {
    ...contrat,
    idDispositif: plan.idDispositif,
    demandeLe: jour(),
    // The proof has served.
    prochain:
      echeancier && prelevement
        ? {
            jour: getSuivant(prelevement, echeancier),
            versement: { montantVersement: montant, codeTypeVersement, typeReglement, echeancier },
          }
        : undefined,
    infoContrat: {
      raisonSociale: plan.nomEntreprise,
      libelleProduit: plan.libelleDispositifMetier ?? '',
      numeroContrat: plan.numeroContratPER ?? '',
    },
    versement: {
      codeTypeVersement,
      libelleTypeVersement: codeTypeVersement === 'VVL' ? 'Versement' : 'Versement régulier',
      typeReferenceOperation: 'DEMANDE',
      referenceOperation,
      gestionFinanciere: { libelleCompartiment: plan.libelleDispositif },
      dateDemandeVersement: minuit(jour()),
      codeCanalOperation: canalOf(saver),
      codeStatutDemande: 'FIN_SAISIE',
      codeModePaiement: MOYENS[typeReglement].contrat,
      echeancier: echeancier && { ...echeancier },
      mandat: typeReglement === 'PRELEV' && saver.mandatPer ? { iban: saver.mandatPer.iban } : undefined,
      montantVersementBrut: montant,
      montantVersementNet: montantNetVersement,
      tauxFraisVersement,
    },
  };
  saver.operationsPer = [operation, ...(saver.operationsPer ?? [])];
  // Only the first one sets the others up.
  raconter(saver, `EVT-PER-${debit ? 'VVL' : codeTypeVersement}-DEMANDE`, montant, declencheur(operation));
  const debute = prelevement ? veille(prelevement) : jour();
  repartir(saver, plan, operation, typeReglement === 'PRELEV' ? debute : undefined);
  return {
    ...contrat,
    referenceOperation,
    typeReferenceOperation: 'DEMANDE',
    statut: 'FIN_SAISIE',
    idEntreprise: plan.idEntreprise,
    dateProchainInvestissement: prelevement && minuit(prelevement),
  };
}

/** The debit that follows another. */
function getSuivant(
  prelevement: string,
  { codePeriodicite, jourPrelevement }: NonNullable<DemandeVersementPer['echeancier']>,
) {
  const voulu = `${prelevement.slice(0, 8)}${String(jourPrelevement ?? JOUR_PRELEVEMENT).padStart(2, '0')}`;
  return prochaineEcheance(voulu, MOIS[codePeriodicite], prelevement);
}

function investir(saver: Saver, plan: Plan, net: number) {
  const supports = supportsOf(saver, plan);
  const montants = partager(
    net,
    supports.map(([, part]) => part),
  );
  return supports.map(([idFonds, part], i) => ({ idFonds, part, montant: montants[i] }));
}

/** Where a payment goes; without a day from which it can be placed it waits for its money. */
function repartir(saver: Saver, plan: Plan, operation: OperationContrat, depuis?: string) {
  const { montantVersementNet = 0, referenceOperation } = operation.versement!;
  const { idDispositif } = plan;
  const lignes = investir(saver, plan, montantVersementNet);
  operation.repartitionVersement = {
    listeSupport: {
      supports: lignes.map(({ idFonds, montant: montantNetSupport, part }) => ({
        nomSupport: fondsOf(idFonds).libelle,
        montantNetSupport,
        pourcentageSupport: part,
      })),
    },
  };
  const ordre = new Ordre(saver);
  for (const { idFonds, montant } of lignes) if (montant) ordre.acheter({ idDispositif, idFonds, montant });
  const execution = ordre.retenir(referenceOperation);
  if (depuis) dater(execution, depuis);
}

/** Who changes where payments go changes it for those too that are asked for, and not accepted yet. */
export function repartirAttendus(saver: Saver, plan: Plan) {
  for (const operation of saver.operationsPer ?? []) {
    const { idDispositif, versement } = operation;
    const { mouvements } = saver.ordres?.[versement?.referenceOperation ?? ''] ?? {};
    if (!mouvements || idDispositif !== plan.idDispositif || versement?.codeStatutDemande !== 'FIN_SAISIE') continue;
    const [prix] = mouvements.flatMap(({ execution }) => execution ?? []).sort();
    repartir(saver, plan, operation, prix && veille(prix));
  }
}

/** The event of the journal names its order. */
export const declencheur = ({ idContrat, versement, arbitrage }: OperationContrat): Partial<Evenement> => ({
  entiteDeclenchement: 'OPERATION_PER',
  idEntiteDeclenchement: `${idContrat}/${(versement ?? arbitrage)?.referenceOperation}`,
});

/** How the journal calls an order of a contract. */
export const getCodePer = ({ versement, arbitrage }: OperationContrat) =>
  `EVT-PER-${versement ? 'VVL' : arbitrage?.gestionFinanciere?.codeTypeArbitrage}`;

/** An order of a contract ends before it has done all, and regular payments end with it. */
export function annulerPer(saver: Saver, operation: OperationContrat) {
  const { versement, arbitrage, prochain } = operation;
  const detail = versement ?? arbitrage;
  const isOuverte = !!detail && ['FIN_SAISIE', 'VALIDE'].includes(detail.codeStatutDemande);
  operation.prochain = undefined;
  if (isOuverte) {
    detail.codeStatutDemande = 'ANNULE';
    delete saver.ordres?.[detail.referenceOperation];
  }
  if (prochain) raconter(saver, 'EVT-PER-VVP-ARRET', versement?.montantVersementBrut, declencheur(operation));
  else if (isOuverte) {
    raconter(saver, `${getCodePer(operation)}-ANNULATION`, versement?.montantVersementBrut, declencheur(operation));
  }
}

/** The bank has said what became of a payment by card. */
export function conclurePer(saver: Saver, operation: OperationContrat, estPaye: boolean) {
  const { versement } = operation;
  if (!versement || versement.codeStatutDemande !== 'FIN_SAISIE') return;
  if (!estPaye) return annulerPer(saver, operation);
  versement.codeStatutDemande = 'VALIDE';
  dater(saver.ordres![versement.referenceOperation]);
}
