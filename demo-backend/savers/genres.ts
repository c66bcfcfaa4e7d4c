import type {
  CasDeGestion,
  Evenement,
  Frais,
  Instruction,
  NomFrais,
  Operation,
  OperationCollective,
  OperationPer,
  Reglement,
} from '../../src/app/core/operation/operation.model.ts';
import { fondsOf, prixAu } from '../argent/fonds.ts';
import { round } from '../argent/portefeuille.ts';
import { joursOuvresApres, minuit } from '../commun/jours.ts';
import { bilingue } from '../commun/langue.ts';
import type { OperationContrat, Plan } from '../commun/saver.ts';
import { getCodeEvenement } from '../courrier/journal.ts';

export const PEE = {
  idDispositif: '8101',
  typeDispositif: 'PEE',
  libelleDispositifMetier: 'PEE',
} as const satisfies Partial<Plan>;
const poche = (idDispositif: string, naturePoche: string) =>
  ({
    idDispositif,
    naturePoche,
    typeDispositif: 'PERCO',
    libelleDispositifMetier: 'PER collectif',
  }) satisfies Partial<Instruction>;
const [ES, DEDUITS, NON_DEDUITS, COTISATIONS] = [
  poche('8102', 'ES'),
  poche('8104', 'VVDF'),
  poche('8105', 'VVNDF'),
  poche('8106', 'CO'),
];

const entreprise: OperationCollective = { idEntreprise: '501', nomEntreprise: 'Ateliers du Lac' };
const COMPTE = { particularite: 'INDIV', iso: 'FR76', bban: '30006000011234567890189' } satisfies Partial<Reglement>;
const AUTRE_COMPTE = { ...COMPTE, bban: '30004000031234567890143' };

type Ligne = Partial<Instruction> & Pick<Instruction, 'idDispositif'> & { idFonds: string };

const ligne = (
  plan: Omit<Ligne, 'idFonds'>,
  idFonds: string,
  montantNet: number,
  changes: Partial<Instruction> = {},
): Ligne => ({
  ...plan,
  idFonds,
  montantNet,
  ...changes,
});
const source: Partial<Instruction> = { indicateurArbitrage: 'Source' };
const cible: Partial<Instruction> = { indicateurArbitrage: 'Cible' };
const pilote: Partial<Instruction> = { modeDeGestion: 'Piloté' };

const frais = (nomProduit: NomFrais, montantTTC: number): Frais => ({ nomProduit, type: 'FRAIS', montantTTC });
const levee = (nomProduit: string, montantTTC: number): Frais => ({ nomProduit, type: 'TAXES', montantTTC });

const regler = (type: Reglement['type'], montant: number, changes: Partial<Reglement> = {}): Reglement => ({
  type,
  montant,
  nomBeneficiaire: 'Jeanne Caron',
  ...changes,
});

/** An operation of the past: at the next price, booked a day later, paid out on the day after. */
export function passee(
  idOpeInd: string,
  dateDeLaDemande: string,
  [type, casDeGestion]: [Operation['type'], CasDeGestion?],
  { lignes = [], reglements = [], ...changes }: Partial<Operation> & { lignes?: Ligne[] },
): Operation {
  const [prix, compta, paiement] = [1, 2, 3].map((jours) => minuit(joursOuvresApres(dateDeLaDemande, jours)));
  return {
    idOpeInd,
    idEnt: entreprise.idEntreprise,
    type,
    casDeGestion,
    statut: 'CPTA',
    codeLibelleComm: type,
    canalValidation: 'INTERNET',
    dateDeLaDemande,
    dateComptabilisation: compta,
    reglements: reglements.map((reglement, i) => ({
      ...(/OUT$|^ENTPAY$|^CREANCE$/.test(reglement.type) && { id: `${idOpeInd}-${i + 1}`, dateEmission: paiement }),
      ...reglement,
    })),
    instructions: lignes.map((une, i): Instruction => {
      const { libelle, periodiciteVl } = fondsOf(une.idFonds);
      const vl = prixAu(une.idFonds, prix.slice(0, 10));
      return {
        idInstruction: String(i + 1),
        idOpeInd,
        type: une.indicateurArbitrage ? 'ARB' : type,
        statut: 'CPTA',
        nomDispositif: une.libelleDispositifMetier ?? '',
        libelleDispositifMetier: '',
        typeDispositif: '',
        modeDeGestion: 'Libre',
        codeFonds: `F${une.idFonds}`,
        nomFonds: libelle,
        nombreDeParts: round((une.montantNet ?? 0) / vl, 4),
        derniereVl: vl,
        periodVLFonds: periodiciteVl,
        dateVlExecution: prix,
        dateVlReel: prix,
        vlReel: vl,
        ...une,
      };
    }),
    ...changes,
  };
}

/** How the journal tells of a recorded operation. */
export function evenementOf(operation: Operation): Evenement {
  const { idOpeInd, type, statut, dateDeLaDemande, dateComptabilisation, montantNet, montantNetEstime } = operation;
  const quoi = ['CPTA', 'OK'].includes(statut) ? 'COMPTA' : statut === 'ANNULE' ? 'ANNULATION' : 'DEMANDE';
  // A withdrawal is told as done once its money has left.
  const payee = type.startsWith('RACH') ? operation.reglements?.at(-1)?.dateEmission : undefined;
  const quand = payee ?? dateComptabilisation ?? dateDeLaDemande ?? '';
  return {
    id: `E-${idOpeInd}`,
    categoriePortail: 'OPERATION',
    creDate: `${quand.slice(0, 10)}T10:00:00.000+0100`,
    codeProduit: getCodeEvenement(operation, quoi),
    entiteDeclenchement: 'OPERATION_IND',
    idEntiteDeclenchement: idOpeInd,
    data: JSON.stringify({ MT_NET: montantNet ?? montantNetEstime }),
  };
}

const disponible: Partial<Operation> = { codeLibelleComm: 'RACH', typeAvoirs: 'DISPO' };

const retraits = [
  passee('J-RACH-CHEQUE', '2024-11-12', ['RACH_AE', 'TOTAL'], {
    ...disponible,
    canalValidation: 'COURRIER',
    montantBrut: 820,
    montantNet: 800,
    frais: [levee('PS', 12), levee('CRSA', 2), frais('CHEQUE', 6)],
    reglements: [regler('CHQOUT', 800)],
    lignes: [ligne(PEE, '101', 500), ligne(PEE, '102', 320)],
  }),
  passee('J-RACH-TIERS', '2024-10-08', ['RACH_HE', 'TOTAL_INDISPO'], {
    typeAvoirs: 'INDISPO',
    codeMotifDeblocage: 'HA_RESIDENCE_PRINCIPALE',
    evenementMotifDto: { flagReglementTiers: true },
    dateNumerisation: minuit('2024-10-08'),
    montantBrut: 1000,
    montantNet: 980,
    frais: [levee('PSOLD', 20)],
    listPAS: [{ assiettePas: 600 }],
    reglements: [regler('VIROUT', 980, { ...AUTRE_COMPTE, nomBeneficiaire: 'Agence des Tilleuls' })],
    lignes: [ligne(DEDUITS, '102', 600), ligne(NON_DEDUITS, '102', 400)],
  }),
  passee('J-RACH-DETTE', '2024-09-10', ['RACH_AE', 'CREANCES'], {
    ...disponible,
    montantBrut: 1020,
    montantNet: 1000,
    frais: [levee('PSOL', 20)],
    reglements: [regler('CREANCE', 300, { nomBeneficiaire: 'Trésor public' }), regler('VIROUT', 700, COMPTE)],
    lignes: [ligne(PEE, '103', 1020)],
  }),
  passee('J-RACH-PRETE', '2024-06-04', ['RACH_AE', 'TR_ECHUE'], {
    ...disponible,
    montantBrut: 450,
    montantNet: 440,
    frais: [levee('CAPS', 10)],
    datePrevReglementCCB: minuit('2024-06-25'),
    operationCollective: entreprise,
    reglements: [regler('ENTPAY', 440, { dateEmission: minuit('2024-06-25') })],
    lignes: [ligne(PEE, 'CCB1', 450)],
  }),
  passee('J-RACH-CARTE', '2024-05-14', ['RACH_AE'], {
    ...disponible,
    montantBrut: 120,
    montantNet: 120,
    reglements: [regler('CBQOUT', 120)],
    lignes: [ligne(PEE, '101', 120)],
  }),
  passee('J-RACH-SEUIL', '2024-04-09', ['RACH_AE', 'PARTIEL'], {
    ...disponible,
    canalValidation: 'TELEPHONE',
    montantBrut: 300,
    montantNet: 295,
    frais: [levee('PS', 5)],
    reglements: [regler('VIROUT', 295, COMPTE)],
    lignes: [
      ligne(PEE, '106', 300, {
        sensDeclenchement: 'PLAFOND',
        coursLimite: 41.5,
        datePeremption: minuit('2024-06-28'),
        idSousJacent: 'LAC',
        libelleSousJacent: 'Ateliers du Lac',
      }),
    ],
  }),
  passee('J-RACH-PERIME', '2024-01-09', ['RACH_AE', 'PARTIEL'], {
    ...disponible,
    statut: 'ANNULE',
    dateComptabilisation: undefined,
    montantNetEstime: 197,
    reglements: [regler('VIROUT', 197, COMPTE)],
    lignes: [
      ligne(PEE, '104', 200, {
        vlReel: undefined,
        dateVlReel: undefined,
        sensDeclenchement: 'PLANCHER',
        coursLimite: 95,
        datePeremption: minuit('2024-06-28'),
        idSousJacent: '104',
      }),
    ],
  }),
];

const versements = [
  passee('J-VERS-CARTE', '2024-03-12', ['SOUS', 'VVIND'], {
    codeLibelleComm: 'VV',
    montantBrut: 150,
    montantNet: 148.5,
    frais: [frais('OI-VVDF-TRAITEMENT', 1.5)],
    listPAS: [{ assiettePas: 150 }],
    reglements: [regler('CBQIN', 150)],
    lignes: [ligne(DEDUITS, '107', 148.5, { ...pilote, origineAvoirs: 'VV' })],
  }),
  passee('J-VERS-VIREMENT', '2024-02-13', ['SOUS', 'VVIND'], {
    codeLibelleComm: 'VV',
    montantBrut: 500,
    montantNet: 500,
    reglements: [regler('VIRIN', 500, COMPTE)],
    lignes: [ligne(NON_DEDUITS, '102', 500, { origineAvoirs: 'VV' })],
  }),
  passee('J-ABD', '2024-01-16', ['SOUS', 'ABD'], {
    // This employer has its own name for it.
    codeEnt: '24101',
    codeLibelleComm: 'SOUSABDAMORCAGE',
    montantBrutAbondement: 200,
    montantNetAbondement: 180.6,
    frais: [levee('CSG', 19.4)],
    operationCollective: entreprise,
    lignes: [ligne(PEE, '101', 180.6, { origineAvoirs: 'ABD' })],
  }),
  passee('J-CONGES', '2023-07-11', ['SOUS', 'VVENT'], {
    codeLibelleComm: 'VVENT',
    montantBrut: 720,
    montantNet: 650.16,
    frais: [levee('CSG', 69.84)],
    operationCollective: { ...entreprise, cadre: 'CONGES_PAYES' },
    cetNbJoursCumules: 25,
    cetNbJoursTransferables: 10,
    cetNbJoursSaisi: 3,
    cetNbJoursTransferablesAbd: 2,
    cetNbJoursAbdSaisi: 1,
    cetMontantGlobalValorise: 720,
    lignes: [ligne(ES, '107', 650.16, { origineAvoirs: 'VV' })],
  }),
  passee('J-INT-PAYE', '2023-05-16', ['SOUS', 'INT'], {
    codeLibelleComm: 'INT',
    montantBrut: 1107.42,
    prelevementSociaux: 107.42,
    montantNet: 1000,
    frais: [levee('CSG', 107.42)],
    operationCollective: entreprise,
    reglements: [regler('ENTPAY', 400)],
    lignes: [ligne(PEE, '103', 600)],
  }),
  passee('J-RSP', '2023-04-11', ['SOUS', 'RSP'], {
    codeLibelleComm: 'RSP',
    montantBrut: 664.45,
    prelevementSociaux: 64.45,
    montantNet: 600,
    frais: [levee('CSG', 64.45)],
    operationCollective: entreprise,
    reglements: [regler('VIROUT', 250, COMPTE)],
    lignes: [ligne(ES, '107', 350)],
  }),
];

const changements = [
  // A part of what moves once came from the employer.
  passee('J-ARB-ABD', '2023-11-07', ['ARB'], {
    montantBrut: 100,
    montantBrutAbondement: 20.5,
    montantNet: 100,
    montantNetAbondement: 20.5,
    lignes: [
      ligne(PEE, '101', 100, { ...source, montantAbondementNet: 20.5, nombreDePartsAbdt: 0.8524 }),
      ligne(PEE, '104', 100, { ...cible, montantAbondementNet: 20.5, nombreDePartsAbdt: 0.2608 }),
    ],
  }),
  passee('J-ARB-CONSEIL', '2023-10-10', ['ARB', 'DIVEP'], {
    montantBrut: 1500,
    montantNet: 1490,
    frais: [frais('FRAIS_ARB', 10)],
    lignes: [
      ligne(ES, '102', 1000, { ...source, ...pilote }),
      ligne(ES, '102', 500, source),
      ligne(ES, '104', 1490, cible),
    ],
  }),
  passee('J-ARB-SECURIS', '2023-09-12', ['ARB', 'SECURIS'], {
    codeLibelleComm: 'ARBSECURIS',
    montantBrut: 260,
    montantNet: 260,
    lignes: [ligne(ES, '108', 260, { ...source, ...pilote }), ligne(ES, '107', 260, { ...cible, ...pilote })],
  }),
];

const dividende: OperationCollective = {
  ...entreprise,
  libelleFonds1: 'Actionnariat du Lac',
  valeurUnitaireCoupon: 0.35,
};

const fonds = [
  passee('J-DIVIDENDE', '2023-06-13', ['OST'], {
    codeLibelleComm: 'OSTDIVIDENDE',
    montantBrut: 42,
    montantNet: 42,
    montantPONL: 6.5,
    operationCollective: dividende,
    lignes: [ligne(PEE, '106', 42)],
  }),
  passee('J-DIVIDENDE-PAYE', '2023-06-06', ['OST'], {
    codeLibelleComm: 'OSTDIVIDENDE',
    montantBrut: 42,
    montantNet: 34.78,
    frais: [levee('PS', 7.22)],
    operationCollective: dividende,
    reglements: [regler('VIROUT', 34.78, COMPTE)],
    lignes: [ligne(PEE, '106', 34.78, { nombreDeParts: 0, vlReel: undefined, dateVlReel: undefined })],
  }),
  passee('J-REAJUS', '2023-03-14', ['OST', 'REAJUS'], {
    codeLibelleComm: 'OSTREAJUS',
    operationCollective: { ...entreprise, libelleFonds1: 'Solidaire Équilibre', vlAvant: 408.49, vlApres: 40.849 },
    lignes: [ligne(PEE, '103', 0, { nombreDeParts: 90 })],
  }),
];

const transferts = [
  passee('J-TRSF-RECU', '2023-02-14', ['TRSF', 'GAG_CASH'], {
    codeLibelleComm: 'TRSFGAG_CASH',
    montantBrut: 1500,
    montantNet: 1500,
    operationCollective: { ...entreprise, sousType: 'GAG_CASH' },
    reglements: [regler('VIRIN', 1500, { nomBeneficiaire: 'Épargne du Parc' })],
    lignes: [ligne(COTISATIONS, '102', 1100, cible), ligne(ES, '102', 400, cible)],
  }),
  passee('J-TRSF-PARTS', '2023-01-17', ['TRSF', 'GAG_TITR'], {
    codeLibelleComm: 'TRSFGAG_TITR',
    operationCollective: { ...entreprise, sousType: 'GAG_TITR' },
    lignes: [ligne(PEE, '105', 0, { nombreDeParts: 12.5 })],
  }),
  passee('J-TRSF-ENVOYE', '2022-12-06', ['TRSF', 'PER_CASH'], {
    codeLibelleComm: 'TRSFPER_CASH',
    montantBrut: 2000,
    montantNet: 1980,
    frais: [frais('FRAIS_TRSF', 20)],
    operationCollective: { ...entreprise, sousType: 'PER_CASH' },
    reglements: [regler('VIROUT', 1980, { ...AUTRE_COMPTE, nomBeneficiaire: 'Retraite du Port' })],
    lignes: [ligne(ES, '107', 2000, source)],
  }),
];

/** Money that was locked in a fund of the PEE. */
const echue = (montantSource: number, idFonds: string, ouverte: string): Partial<Operation> => ({
  montantBrut: montantSource,
  operationCollective: {
    ...entreprise,
    titreDispositif1: 'PEE',
    typeDispositif1: 'PEE',
    libelleFonds1: fondsOf(idFonds).libelle,
    dateAttente: minuit(ouverte),
    optionDefautEcheanceLegale: 'MAINT_DISPO',
  },
  specifiqueEcheanceLegale: {
    montantSource,
    nbPartsSource: round(montantSource / prixAu(idFonds, ouverte), 4),
    asRachat: true,
    asReblocage: true,
    asArbitrage: true,
  },
});

const echeances = [
  passee('J-ECH-PAYE', '2022-11-08', ['ECHLEG', 'ECHLEG'], {
    ...echue(1000, '102', '2022-10-03'),
    montantNet: 965,
    frais: [levee('PS', 35)],
    nombrePartsReglees: 31.904,
    montantBrutRegle: 1000,
    reglements: [regler('VIROUT', 965, COMPTE)],
    lignes: [ligne(PEE, '102', 1000, { type: 'RACH_TIT', pourcentage: 100 })],
  }),
  passee('J-ECH-AUTRE-FONDS', '2022-10-11', ['ECHLEG', 'ECHLEG'], {
    ...echue(1000, '102', '2022-10-03'),
    montantNet: 1000,
    nombrePartsReinvesties: 15.952,
    montantBrutReinvesti: 500,
    lignes: [ligne(PEE, '101', 500, { ...cible, type: 'REINV', pourcentage: 50 })],
  }),
  passee('J-ECH-GARDE', '2022-09-13', ['ECHLEG', 'ECHLEG'], {
    ...echue(800, '101', '2022-08-01'),
    statut: 'OK',
    canalValidation: 'DEFAUT',
  }),
];

/** Each kind of operation, of payment and of pocket that savings plans know, carried out years ago. */
export const GENRES = [...retraits, ...versements, ...changements, ...fonds, ...transferts, ...echeances];

type Contrat = Pick<OperationContrat, 'idContrat' | 'numAffilie' | 'idDispositif' | 'infoContrat'>;
const CONTRAT: Contrat = {
  idContrat: '7002',
  numAffilie: 'A-902',
  infoContrat: {
    raisonSociale: 'Ateliers du Lac',
    libelleProduit: 'Contrat de retraite',
    numeroContrat: 'CR-7002',
  },
};

/** A payment into a retirement contract, from years ago unless a day is given. */
export const verse = (
  [codeTypeVersement, libelleTypeVersement]: [string, string],
  montant: number,
  versement: Partial<OperationPer['versement']> & { referenceOperation: string; codeModePaiement: string },
  contrat = CONTRAT,
): OperationContrat => ({
  ...contrat,
  versement: {
    codeTypeVersement,
    libelleTypeVersement,
    typeReferenceOperation: 'VV',
    dateDemandeVersement: minuit('2024-04-10'),
    codeCanalOperation: 'COURRIER',
    codeStatutDemande: 'CPTA',
    montantVersementBrut: montant,
    montantVersementNet: montant,
    tauxFraisVersement: 0,
    ...versement,
  },
  repartitionVersement: { listeSupport: { supports: [{ nomSupport: 'Fonds en euros', montantNetSupport: montant }] } },
});

/** The same of retirement contracts: also what the employer pays, and a type that has no text. */
export const GENRES_PER: OperationContrat[] = [
  verse(['COT', 'Cotisation obligatoire'], 412.5, {
    referenceOperation: '5301',
    gestionFinanciere: { libelleCompartiment: bilingue('Cotisations obligatoires', 'Compulsory contributions') },
    dateDebutExercice: minuit('2024-01-01'),
    dateFinExercice: minuit('2024-03-31'),
    codeModePaiement: 'VIR',
  }),
  verse(['VVP', 'Versement régulier'], 50, {
    referenceOperation: '5288',
    dateDemandeVersement: minuit('2024-03-05'),
    codeCanalOperation: 'INTERNET',
    codeModePaiement: 'PRELEV',
    echeancier: { codePeriodicite: 'M', jourPrelevement: 10 },
    mandat: { iban: COMPTE.iso + COMPTE.bban },
  }),
  verse(['PRM', bilingue('Prime versée par l’entreprise', 'Bonus paid by the employer')], 250, {
    referenceOperation: '5270',
    dateDemandeVersement: minuit('2024-02-05'),
    codeModePaiement: 'VIR',
  }),
  {
    ...CONTRAT,
    arbitrage: {
      gestionFinanciere: {
        codeTypeArbitrage: 'GES',
        libelleTypeArbitrage: 'Répartition fixe',
        libelleCompartiment: 'Versements volontaires',
      },
      typeReferenceOperation: 'AR',
      referenceOperation: '5250',
      dateTraitementArbitrage: minuit('2024-01-09'),
      codeCanalOperation: 'INTERNET',
      codeStatutDemande: 'TRT',
      listeSupportDesinvestissement: { supports: [{ nomSupport: 'Fonds en euros', montantSupport: 900 }] },
      listeSupportInvestissement: { supports: [{ nomSupport: 'Actions Monde', nbPartsSupport: 10.2366 }] },
    },
  },
];
