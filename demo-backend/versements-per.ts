import { randomUUID } from 'node:crypto';
import type {
  FraisPer,
  InitVersementPer,
  DemandeVersementPer,
  VersementPerCree,
} from '../src/app/core/versement/per.service.ts';
import { fondsOf } from './fonds.ts';
import { jour, minuit } from './jours.ts';
import { Ordre, raconter } from './ordres.ts';
import { type Plan, round, somme } from './portefeuille.ts';
import { Refus } from './refus.ts';
import type { OperationContrat, Saver } from './savers/saver.ts';

const TAUX = 2;
const SUPPORTS: Record<string, number> = { 101: 33.33, 105: 33.33, 109: 33.34 };
const MODES = { CBQIN: 'CB', CHQIN: 'CHQ', PRELEV: 'PRELEV' };

export interface Contrat {
  contrat: string;
  affilie: string;
}

/** The compartment that takes payments: for what is deducted from the income, unless told. */
function compartimentOf({ plans }: Saver, { contrat, affilie }: Contrat, deductible = 'O'): Plan {
  const tous = plans.filter((plan) => plan.idContratPER === contrat && plan.numeroAffilieRetraite === affilie);
  const voulu = tous.find(({ naturePoche }) => naturePoche === (deductible === 'O' ? 'VVDF' : 'VVNDF'));
  const plan = voulu ?? tous.at(0);
  if (!plan) throw new Refus(404, 'Contrat inconnu.');
  return plan;
}

/** Where payments go, unless the saver has changed it. */
const supportsOf = ({ gestion }: Plan) => Object.entries(gestion?.versements ?? SUPPORTS);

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
      supports: supportsOf(plan).map(([idFonds, pourcentageSupport]) => ({
        idFonds,
        nomSupport: fondsOf(idFonds).libelle,
        pourcentageSupport,
      })),
    },
  };
}

export function fraisPer(montantBrut: number): FraisPer {
  const montantFraisVersement = round((montantBrut * TAUX) / 100);
  return {
    montantFraisVersement,
    tauxFraisVersement: TAUX,
    montantNetVersement: somme([montantBrut, -montantFraisVersement]),
  };
}

interface Demande {
  deductible?: string;
  dateSignature?: string;
}

/** The next time that this day of the month comes. */
function prochainPrelevement(jourDuMois: number): string {
  const date = new Date(jour());
  date.setUTCMonth(date.getUTCMonth() + (date.getUTCDate() < jourDuMois ? 0 : 1), jourDuMois);
  return minuit(date.toISOString().slice(0, 10));
}

/** Pays into a contract, which has operations of its own. What is debited now is invested at once. */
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
    throw new Refus(422, 'Ce montant sort des limites du contrat.');
  }
  if ((codeTypeVersement === 'VVP') !== !!echeancier) throw new Refus(422, 'Le rythme manque.');
  const periodes = type.listePeriodicite?.periodicites ?? [];
  if (echeancier && !periodes.some(({ libellePeriodicite }) => libellePeriodicite === echeancier.codePeriodicite)) {
    throw new Refus(422, "Ce contrat n'accepte pas ce rythme.");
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
      throw new Refus(422, 'Aucun compte à prélever.');
    }
  }
  const { tauxFraisVersement, montantNetVersement } = fraisPer(montant);
  const referenceOperation = randomUUID().slice(0, 8).toUpperCase();
  const operation: OperationContrat = {
    idContrat: contrat.contrat,
    numAffilie: contrat.affilie,
    idDispositif: plan.idDispositif,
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
      codeCanalOperation: 'INTERNET',
      codeStatutDemande: 'FIN_SAISIE',
      codeModePaiement: MODES[typeReglement],
      echeancier: echeancier && { ...echeancier },
      mandat: typeReglement === 'PRELEV' ? { iban: saver.mandatPer!.iban } : undefined,
      montantVersementBrut: montant,
      montantVersementNet: montantNetVersement,
      tauxFraisVersement,
    },
    repartitionVersement: {
      listeSupport: {
        supports: investir(plan, montantNetVersement).map(({ idFonds, montant: montantNetSupport, part }) => ({
          nomSupport: fondsOf(idFonds).libelle,
          montantNetSupport,
          pourcentageSupport: part,
        })),
      },
    },
  };
  saver.operationsPer = [operation, ...(saver.operationsPer ?? [])];
  raconter(saver, `EVT-PER-${codeTypeVersement}-DEMANDE`, montant);
  if (typeReglement === 'PRELEV' && !echeancier) acheter(saver, plan, montantNetVersement);
  const message: VersementPerCree = {
    referenceOperation,
    typeReferenceOperation: 'DEMANDE',
    idContrat: contrat.contrat,
    numAffilie: contrat.affilie,
    statut: 'FIN_SAISIE',
    idEntreprise: plan.idEntreprise,
    dateProchainInvestissement: echeancier && prochainPrelevement(echeancier.jourPrelevement ?? 5),
  };
  return { message };
}

function investir(plan: Plan, net: number) {
  const supports = supportsOf(plan);
  let reste = net;
  return supports.map(([idFonds, part], i) => {
    const montant = i === supports.length - 1 ? reste : round((net * part) / 100);
    reste = somme([reste, -montant]);
    return { idFonds, montant, part };
  });
}

function acheter(saver: Saver, plan: Plan, net: number) {
  const ordre = new Ordre(saver);
  const { idDispositif } = plan;
  for (const { idFonds, montant } of investir(plan, net)) ordre.acheter({ idDispositif, idFonds, montant });
}

/** The bank has said what became of a payment by card. */
export function conclurePer(saver: Saver, { versement, idDispositif }: OperationContrat, estPaye: boolean) {
  if (!versement || versement.codeStatutDemande !== 'FIN_SAISIE') return;
  versement.codeStatutDemande = estPaye ? 'VALIDE' : 'ANNULE';
  const plan = saver.plans.find((autre) => autre.idDispositif === idDispositif);
  if (estPaye && plan) acheter(saver, plan, versement.montantVersementNet);
}
