import type {
  Evenement,
  Instruction,
  Operation,
  OperationCollective,
  Reglement,
} from '../../src/app/core/operation/operation.model.ts';
import { net } from '../argent/abondement.ts';
import { fondsOf, prixAu } from '../argent/fonds.ts';
import { avoir, dansAnnees, ligneReguliere, round, somme } from '../argent/portefeuille.ts';
import { dernierOuvre, jour, joursOuvresApres, minuit, ouvrable } from '../commun/jours.ts';
import { bilingue } from '../commun/langue.ts';
import type { OperationContrat, Plan, Saver } from '../commun/saver.ts';
import { BORDEREAU } from '../courrier/demandes.ts';
import { executionOf, planifier } from '../ordres/jours-ordre.ts';
import { DEBLOCAGES, piecesAttendues } from '../reglages/referentiel.ts';
import { camille } from './camille.ts';
import { comptePreleve } from './comptes.ts';
import { evenementOf, GENRES, GENRES_PER, PEE } from './genres.ts';
import { contratRetraite, pee, perCol } from './plans.ts';

const PER = {
  idDispositif: '8102',
  typeDispositif: 'PERCO',
  libelleDispositifMetier: 'PER collectif',
  naturePoche: 'ES',
} as const satisfies Partial<Plan>;
/** The case of early release of the withdrawal that waits for papers. */
const [ACHAT] = DEBLOCAGES;
const IBAN = { iso: 'FR76', bban: '30006000011234567890189' };

const il_y_a = (jours: number) => minuit(dernierOuvre(jour(-jours)));
const collective: OperationCollective = { idEntreprise: '501', nomEntreprise: 'Ateliers du Lac' };

type PlanVise = Pick<Instruction, 'idDispositif' | 'typeDispositif' | 'libelleDispositifMetier'>;

/** Money that enters or leaves a fund. */
export function ligne(plan: PlanVise, idFonds: string, montantNet: number, changes: Partial<Instruction> = {}) {
  const { libelle, vl, periodiciteVl } = fondsOf(idFonds);
  return {
    ...plan,
    idInstruction: '',
    idOpeInd: '',
    type: 'SOUS',
    statut: 'VALIDE',
    nomDispositif: plan.libelleDispositifMetier,
    modeDeGestion: 'Libre',
    idFonds,
    codeFonds: `F${idFonds}`,
    nomFonds: libelle,
    montantNet,
    nombreDeParts: round(montantNet / vl, 4),
    derniereVl: vl,
    periodVLFonds: periodiciteVl,
    ...changes,
  } satisfies Instruction;
}

/** An instruction that was carried out some days ago, at the price of that day. */
function faite(jours: number, instruction: ReturnType<typeof ligne>): Instruction {
  const prix = il_y_a(jours);
  const vlReel = prixAu(instruction.idFonds, prix.slice(0, 10));
  const nombreDeParts = round(instruction.montantNet / vlReel, 4);
  return { ...instruction, statut: 'CPTA', dateVlExecution: prix, dateVlReel: prix, vlReel, nombreDeParts };
}

export function operation(
  idOpeInd: string,
  jours: number,
  changes: Partial<Operation> & Pick<Operation, 'type'>,
): Operation {
  const { instructions = [], statut = 'VALIDE', frais = [] } = changes;
  const sorties = instructions.filter(({ indicateurArbitrage }) => indicateurArbitrage !== 'Cible');
  const isFaite = statut === 'CPTA';
  const brut = somme(sorties.map(({ montantNet = 0 }) => montantNet));
  return {
    idOpeInd,
    idEnt: '501',
    statut,
    codeLibelleComm: changes.type,
    canalValidation: 'INTERNET',
    dateDeLaDemande: jour(-jours),
    ...(isFaite && { dateComptabilisation: il_y_a(Math.max(jours - 3, 0)) }),
    operationAnnulable: !isFaite && statut !== 'ANNULE',
    ...(brut && { montantBrut: brut, montantNet: somme([brut, ...frais.map(({ montantTTC }) => -montantTTC)]) }),
    ...changes,
    instructions: instructions.map((instruction, i) => ({
      ...instruction,
      idInstruction: String(i + 1),
      idOpeInd,
    })),
  };
}

const versCompte = (montant: number): Reglement[] => [
  { type: 'VIROUT', particularite: 'INDIV', nomBeneficiaire: 'Jeanne Caron', montant, ...IBAN },
];
/** Available since then. */
const dateEcheance = minuit(jour(-1));
const source: Partial<Instruction> = { type: 'ARB', indicateurArbitrage: 'Source', dateEcheance };
const cible: Partial<Instruction> = { type: 'ARB', indicateurArbitrage: 'Cible' };
const retrait: Partial<Instruction> = { type: 'RACH_TIT', dateEcheance };

/** What her employer will add to a bonus. */
const PROMIS = 221.48;

const operations: Operation[] = [
  operation('J-ARB-1', 1, {
    type: 'ARB',
    instructions: [ligne(PEE, '101', 500, source), ligne(PEE, '104', 300, cible), ligne(PEE, '103', 200, cible)],
  }),
  operation('J-ARB-SEUIL', 6, {
    type: 'ARB',
    statut: 'FIN_SAISIE',
    instructions: [
      ligne(PEE, '104', 1000, {
        ...source,
        sensDeclenchement: 'PLANCHER',
        coursLimite: 95,
        datePeremption: minuit(jour(80)),
        idSousJacent: '104',
        libelleSousJacent: 'Actions Monde',
      }),
      ligne(PEE, '101', 1000, cible),
    ],
  }),
  operation('J-RACH-1', 2, {
    type: 'RACH_AE',
    casDeGestion: 'PARTIEL',
    typeAvoirs: 'DISPO',
    montantNet: undefined,
    montantNetEstime: 1165.6,
    frais: [{ nomProduit: 'PS', type: 'TAXES', montantTTC: 34.4 }],
    reglements: versCompte(1165.6),
    instructions: [ligne(PEE, '101', 1200, retrait)],
  }),
  operation('J-RACH-JUSTIF', 9, {
    type: 'RACH_AE',
    statut: 'FIN_SAISIE',
    casDeGestion: 'TOTAL_INDISPO',
    typeAvoirs: 'INDISPO',
    codeMotifDeblocage: 'HA_RESIDENCE_PRINCIPALE',
    evenementMotifDto: { flagReglementTiers: true },
    idDS: 'J-DS-1',
    referenceDS: 'DS-2041',
    montantNetEstime: 2500,
    montantNet: undefined,
    reglements: [{ type: 'VIROUT', particularite: 'INDIV', nomBeneficiaire: '', montant: 2500 }],
    instructions: [ligne(PEE, '103', 2500, { ...retrait, dateEcheance: minuit(dansAnnees(2)) })],
  }),
  operation('J-RACH-PAYE', 12, {
    type: 'RACH_AE',
    statut: 'CPTA',
    casDeGestion: 'PARTIEL',
    typeAvoirs: 'DISPO',
    frais: [{ nomProduit: 'PS', type: 'TAXES', montantTTC: 17.2 }],
    reglements: versCompte(382.8).map((reglement) => ({ ...reglement, id: 'V-77120', dateEmission: il_y_a(8) })),
    relevesUnitaires: [{ id: 'J-AVIS-1', flagDocumentArchive: 'Y' }],
    instructions: [faite(9, ligne(PEE, '101', 400, retrait))],
  }),
  operation('J-VERS-CHQ', 4, {
    type: 'SOUS',
    codeLibelleComm: 'VV',
    casDeGestion: 'VVIND',
    statut: 'FIN_SAISIE',
    idDS: 'J-DS-2',
    reglements: [{ type: 'CHQIN', nomBeneficiaire: 'Jeanne Caron', montant: 250 }],
    instructions: [ligne(PEE, '103', 250, { origineAvoirs: 'VV' })],
  }),
  operation('J-VERS-1', 40, {
    type: 'SOUS',
    codeLibelleComm: 'VV',
    casDeGestion: 'VVIND',
    statut: 'CPTA',
    montantBrut: 600,
    montantNet: 594,
    montantBrutAbondement: 300,
    montantNetAbondement: 270.9,
    frais: [
      { nomProduit: 'FRAIS_ENTREE', type: 'FRAIS', montantTTC: 6 },
      { nomProduit: 'CSG', type: 'TAXES', montantTTC: 29.1 },
    ],
    reglements: [{ type: 'PRELEV', particularite: 'INDIV', nomBeneficiaire: 'Jeanne Caron', montant: 600, ...IBAN }],
    relevesUnitaires: [{ id: 'J-AVIS-2', flagDocumentArchive: 'Y' }],
    instructions: [
      ligne(PEE, '103', 394, { origineAvoirs: 'VV' }),
      ligne(PEE, '103', 270.9, { origineAvoirs: 'ABD', idOpeIndInstLiee: 'J-TRSF' }),
      ligne(PER, '107', 200, { origineAvoirs: 'VV' }),
    ].map((instruction) => faite(37, instruction)),
  }),
  operation('J-INT', 20, {
    type: 'SOUS',
    codeLibelleComm: 'INT',
    casDeGestion: 'INT',
    statut: 'FIN_SAISIE',
    montantBrut: 800,
    montantNet: 800,
    montantBrutAbondement: PROMIS,
    montantNetAbondement: net(PROMIS),
    datePrevComptaFCP: minuit(joursOuvresApres(jour(10), 3)),
    operationCollective: { ...collective, dateLimiteRetourBO: minuit(jour(10)) },
    instructions: [ligne(PEE, '101', 800), ligne(PEE, '101', 200, { origineAvoirs: 'ABD' })],
  }),
  operation('J-CET', 90, {
    type: 'SOUS',
    codeLibelleComm: 'VVENT',
    casDeGestion: 'VVENT',
    statut: 'CPTA',
    operationCollective: { ...collective, cadre: 'CET' },
    cetNbJoursCumules: 12.5,
    cetNbJoursTransferables: 10,
    cetNbJoursSaisi: 5,
    cetMontantGlobalValorise: 900,
    instructions: [faite(87, ligne(PER, '107', 900, { origineAvoirs: 'VV' }))],
  }),
  operation('J-ARB-2', 130, {
    type: 'ARB',
    statut: 'CPTA',
    frais: [{ nomProduit: 'FRAIS_ARB', type: 'FRAIS', montantTTC: 3.75 }],
    instructions: [faite(128, ligne(PEE, '102', 750, source)), faite(127, ligne(PEE, '104', 746.25, cible))],
  }),
  operation('J-ECH', 200, {
    type: 'ECHLEG',
    casDeGestion: 'ECHLEG',
    statut: 'CPTA',
    operationCollective: {
      ...collective,
      titreDispositif1: 'PEE',
      typeDispositif1: 'PEE',
      libelleFonds1: 'Obligations Europe',
      dateAttente: il_y_a(230),
    },
    specifiqueEcheanceLegale: {
      montantSource: 1000,
      nbPartsSource: 31.7763,
      asRachat: true,
      asReblocage: true,
      asArbitrage: true,
      dateSaisieOptionDefautEchLeg: il_y_a(200),
    },
    montantBrut: 1000,
    montantNet: 1000,
    nombrePartsReinvesties: 19.0658,
    montantBrutReinvesti: 600,
    nombrePartsArbitres: 12.7105,
    montantBrutArbitre: 400,
    instructions: [
      ligne(PEE, '102', 600, { type: 'REINV', indicateurArbitrage: 'Cible', pourcentage: 60 }),
      ligne(PEE, '103', 400, { ...cible, pourcentage: 40 }),
    ],
  }),
  operation('J-OST', 300, {
    type: 'OST',
    statut: 'CPTA',
    operationCollective: {
      ...collective,
      libelleFonds1: 'Actions Europe Durables',
      libelleFonds2: bilingue('Actions Europe', 'European shares'),
      vlAvant: 58.12,
      vlApres: 60.4,
    },
    instructions: [faite(298, ligne(PEE, '105', 1250))],
  }),
  operation('J-TRSF', 420, {
    type: 'TRSF',
    statut: 'CPTA',
    operationCollective: collective,
    instructions: [faite(418, ligne(PEE, '101', 2000, source)), faite(418, ligne(PER, '107', 2000, cible))],
  }),
  operation('J-RACH-ANNULE', 500, {
    type: 'RACH_AE',
    statut: 'ANNULE',
    casDeGestion: 'PARTIEL',
    typeAvoirs: 'DISPO',
    instructions: [ligne(PEE, '101', 100, { ...retrait, statut: 'ANNULE' })],
  }),
];

// They have the days that any order has.
for (const operation of operations) {
  if (operation.statut === 'VALIDE' && !operation.operationCollective)
    planifier({ plans: [] as Saver['plans'] } as Saver, operation);
}

const evenement = (id: string, jours: number, changes: Partial<Evenement>): Evenement => ({
  id,
  categoriePortail: 'OPERATION',
  creDate: `${jour(-jours)}T09:30:00.000+0100`,
  codeProduit: 'EVT-IND-MAJ-ADRESSE',
  ...changes,
});

/** The journal tells of each operation, and of all else that happened. */
const evenements: Evenement[] = [
  ...operations.map((operation) => ({
    ...evenementOf(operation),
    codeAlerteActive: operation.idOpeInd === 'J-INT' ? ('BO-A-MODIFIER' as const) : undefined,
  })),
  evenement('E-VVP', 15, {
    codeProduit: 'EVT-IND-VVP-MISE-EN-PLACE',
    entiteRattachement: 'OPERATION_PROG',
    idEntiteRattachement: 'J-VVP',
    natureEntite: 'VVP',
    data: '{"MT_NET":50}',
  }),
  evenement('E-ADRESSE', 30, { categoriePortail: 'MISE_A_JOUR' }),
  evenement('E-NOTIF', 33, { categoriePortail: 'NOTIFICATION', codeProduit: 'EVT-IND-NOUVEAU-FONDS' }),
  ...camille.evenements!,
  evenement('E-IFU', 250, {
    categoriePortail: 'DOC_FISC',
    codeProduit: 'EVT-EDITIQUE-ARCHIVE-DOCINT_IFU',
    idRU: 'J-IFU',
    urlRU: 'imprime-fiscal.pdf',
  }),
  // Older ones fill further pages.
  ...Array.from({ length: 30 }, (_, i) => evenement(`E-VISITE-${i}`, 600 + 9 * i, { categoriePortail: 'MISE_A_JOUR' })),
].sort((a, b) => b.creDate.localeCompare(a.creDate));

const contrat = { idContrat: '7002', numAffilie: 'A-902' };
const infoContrat = {
  raisonSociale: 'Ateliers du Lac',
  libelleProduit: 'Contrat de retraite',
  numeroContrat: 'CR-7002',
};
const operationsPer: OperationContrat[] = [
  {
    ...contrat,
    demandeLe: dernierOuvre(jour(-5)),
    infoContrat,
    versement: {
      codeTypeVersement: 'VVL',
      libelleTypeVersement: 'Versement libre',
      typeReferenceOperation: 'VV',
      referenceOperation: '5512',
      gestionFinanciere: { libelleCompartiment: 'Versements volontaires' },
      dateDemandeVersement: il_y_a(5),
      codeCanalOperation: 'INTERNET',
      codeStatutDemande: 'FIN_SAISIE',
      codeModePaiement: 'CHQ',
      montantVersementBrut: 300,
      montantVersementNet: 294,
      tauxFraisVersement: 2,
    },
    repartitionVersement: { listeSupport: { supports: [{ nomSupport: 'Fonds en euros', montantNetSupport: 294 }] } },
  },
  {
    ...contrat,
    infoContrat,
    arbitrage: {
      gestionFinanciere: {
        codeTypeArbitrage: 'ARB',
        libelleTypeArbitrage: 'Changement de fonds',
        libelleCompartiment: 'Versements volontaires',
      },
      typeReferenceOperation: 'AR',
      referenceOperation: '5490',
      dateTraitementArbitrage: il_y_a(70),
      codeCanalOperation: 'INTERNET',
      codeStatutDemande: 'CPTA',
      listeSupportDesinvestissement: { supports: [{ nomSupport: 'Fonds en euros', montantSupport: 400 }] },
      listeSupportInvestissement: { supports: [{ nomSupport: 'Actions Monde', pourcentageSupport: 100 }] },
    },
  },
];

export const jeanne: Saver = {
  ...camille,
  shows: 'operations of each kind: asked, waiting, done, cancelled',
  individu: {
    ...camille.individu,
    id: '1018',
    login: '83456712',
    prenom: 'Jeanne',
    nom: 'Caron',
    individuProfilDto: { ...camille.individu.individuProfilDto, email: 'jeanne.caron@exemple.fr' },
    ibanDto: [
      { id: '6008', flux: 'VIR', iban: IBAN.iso + IBAN.bban, codeBic: 'AGRIFRPP', statut: 'Actif' },
      comptePreleve('6401', '6402', IBAN.iso + IBAN.bban),
    ],
  },
  plans: [
    pee(
      '501',
      [
        // The levies on its withdrawals tell what of it is gain: a sixth here, nothing below.
        { ...avoir('101', 6200), verse: round((6200 * 5) / 6) },
        avoir('104', 3100),
        { ...avoir('103', 2500, dansAnnees(2)), verse: 2500 },
      ],
      PEE,
    ),
    perCol('501', [avoir('107', 4800, '2100-01-01')], PER),
    contratRetraite('501', [avoir('109', 5200, '2100-01-01')], {
      idDispositif: '8103',
      naturePoche: 'VVDF',
      idContratPER: contrat.idContrat,
      numeroContratPER: infoContrat.numeroContrat,
      numeroAffilieRetraite: contrat.numAffilie,
    }),
  ],
  operations: [...operations, ...GENRES],
  operationsPer: [...operationsPer, ...GENRES_PER],
  abondement: { percu: camille.abondement!.percu + PROMIS, restant: camille.abondement!.restant - PROMIS },
  ordres: {
    'J-INT': executionOf(
      {} as Saver,
      operations.find(({ idOpeInd }) => idOpeInd === 'J-INT')!,
    ),
    5512: {
      mouvements: [
        { idDispositif: '8103', idFonds: '109', nbParts: 294, montant: 294, echeance: '2100-01-01', isNeuf: true },
      ],
    },
  },
  evenements,
  documents: {
    ...camille.documents,
    'J-AVIS-1': bilingue('Avis de retrait', 'Withdrawal notice'),
    'J-AVIS-2': bilingue('Avis de versement', 'Payment notice'),
    'J-IFU': bilingue('Imprimé fiscal unique', 'Yearly tax statement'),
  },
  versementsProgrammes: [
    {
      idOperation: 'J-VVP',
      idDispositif: PEE.idDispositif,
      idEntreprise: '501',
      montantNet: 50,
      codeFrequence: 'Mensuelle',
      dateProchainInvestissement: minuit(ouvrable(jour(12))),
      vvpInstruction: [ligneReguliere({ ...PEE, libelleDispositif: 'PEE' }, '101', 50)],
    },
  ],
  demandes: [
    {
      id: 'J-DS-1',
      statut: 'ATT_PJ',
      referenceDS: 'DS-2041',
      activites: [
        {
          rachat: {
            idOi: 'J-RACH-JUSTIF',
            idSsMotif: ACHAT.idSousMotif,
            codeSsMotif: ACHAT.codeSousMotif,
            dateDemande: minuit(jour(-9)),
          },
          piecesJustif: piecesAttendues(ACHAT.codeSousMotif),
        },
      ],
    },
    { id: 'J-DS-2', statut: 'INIT', codeProduit: BORDEREAU, activites: [] },
  ],
};
