import type { Evenement, Instruction, Operation } from '../../src/app/core/operation/operation.model.ts';
import { avoir, dansAnnees, ligneReguliere } from '../argent/portefeuille.ts';
import { getAnnee, jour, minuit, ouvrable, prochainDuMois } from '../commun/jours.ts';
import { bilingue } from '../commun/langue.ts';
import type { Saver } from '../commun/saver.ts';
import { getJourReleve } from '../courrier/releves.ts';
import { camille } from './camille.ts';
import { comptePreleve } from './comptes.ts';
import { contratRetraite, pee, perCol } from './plans.ts';

const IBAN = 'FR7630006000011234567890189';
const annee = getAnnee();

const PEE = pee('501', [avoir('101', 4200), avoir('104', 1800, dansAnnees(1))], { idDispositif: '8401' });
const PER = perCol('501', [avoir('107', 6100, '2100-01-01')], { idDispositif: '8402', naturePoche: 'VVDF' });
const CONTRAT = contratRetraite('501', [avoir('109', 5200, '2100-01-01')], {
  idDispositif: '8403',
  naturePoche: 'VVDF',
  idContratPER: '7004',
  numeroContratPER: 'CR-7004',
  numeroAffilieRetraite: 'A-904',
  codePocheEpargneRetraite: 'C1',
});

/** A payment into savings in a year, as the tax return counts it. */
const versee = (id: string, an: number, instruction: Partial<Instruction>, cadre = 'NORMAL'): Operation => ({
  idOpeInd: id,
  idEnt: '501',
  type: 'SOUS',
  codeLibelleComm: 'VV',
  statut: 'CPTA',
  dateDeLaDemande: `${an}-03-04`,
  dateComptabilisation: minuit(ouvrable(`${an}-03-08`)),
  montantNet: instruction.montantNet,
  operationCollective: { idEntreprise: '501', nomEntreprise: 'Ateliers du Lac', cadre },
  instructions: [
    {
      idInstruction: '1',
      idOpeInd: id,
      type: 'SOUS',
      statut: 'CPTA',
      idDispositif: PER.idDispositif,
      nomDispositif: 'PER collectif',
      typeDispositif: 'PERCO',
      libelleDispositifMetier: 'PER collectif',
      modeDeGestion: 'Libre',
      ...instruction,
    },
  ],
});

const releve = (id: string, codeProduit: string, type: string): Evenement => ({
  id: `E-${id}`,
  categoriePortail: 'DOC_FISC',
  creDate: minuit(getJourReleve()),
  codeProduit: `EVT-EDITIQUE-ARCHIVE-${codeProduit}`,
  entiteDeclenchement: 'RELEVE_UNITAIRE',
  idEntiteDeclenchement: id,
  data: JSON.stringify({ EDI_TYPE_RELEVE: type }),
});

/** Has left her employer, and has something to put right on each page of the profile. */
export const sofia: Saver = {
  ...camille,
  shows: 'a profile with something to put right on each page; scheduled payments and withdrawals',
  individu: {
    ...camille.individu,
    id: '1011',
    login: '71234568',
    prenom: 'Sofia',
    nom: 'Renaud',
    dtNaissance: minuit(dansAnnees(-64, '05-17')),
    estSoumisOfac: true,
    priseEnChargeNiv2: 'SALARIE',
    flagOfacValide: false,
    rachatProgrammeAgeLegal: true,
    estNPAIIndividu: 'Y',
    estVisionAgregeeActiveeEnt: true,
    loginVisionAgregee: '12345678',
    individuProfilDto: {
      ...camille.individu.individuProfilDto,
      email: 'sofia.renaud@exemple.fr',
      telDomicile: '0450123456',
    },
    adressePrincipaleDto: { ...camille.individu.adressePrincipaleDto, voie: '4 rue des Tilleuls', estNPAI: 'Y' },
    ibanDto: [
      { id: '6201', flux: 'VIR', iban: IBAN, codeBic: 'AGRIFRPP', statut: 'Actif' },
      comptePreleve('6202', '6203', IBAN),
    ],
  },
  emplois: [
    { idEntreprise: '501', libelleEntreprise: 'Ateliers du Lac', statut: 'SORTI', flagSalariePrincipal: 'Y' },
    {
      idEntreprise: '502',
      libelleEntreprise: 'Fonderie Morel',
      statut: 'SORTI',
      sousStatut: 'EXPATRIE',
      flagSalariePrincipal: 'N',
    },
  ],
  plans: [PEE, PER, CONTRAT],
  // The year may not be so far as the last one.
  operations: [
    versee('S-1', annee - 1, { origineAvoirs: 'ABD', montantNet: 100.1 }),
    versee('S-2', annee - 1, { origineAvoirs: 'ABD', montantNet: 200.2, typeDispositif: 'PERCOI' }),
    versee('S-3', annee - 1, { origineAvoirs: 'ABD', montantNet: 50, statut: 'ANNULE' }),
    versee('S-4', annee - 1, { origineAvoirs: 'ABD', montantNet: 70, typeDispositif: 'PEE' }),
    versee('S-5', annee - 1, { origineAvoirs: 'VV', naturePoche: 'VVDF', montantNet: 0.1 }),
    versee('S-6', annee - 1, { origineAvoirs: 'VV', naturePoche: 'VVDF', montantNet: 0.2 }),
    versee('S-7', annee - 1, { origineAvoirs: 'VV', montantNet: 45.55 }, 'CET'),
    versee('S-8', annee, { origineAvoirs: 'VV', naturePoche: 'VVDF', montantNet: 120.4 }),
  ].filter(({ dateComptabilisation = '' }) => dateComptabilisation <= minuit(jour())),
  evenements: [releve('S-IFU', 'DOCINT_IFU', 'IFU'), releve('S-PAS', 'DOCINT_RDC_PAS', 'PRELEVEMENT_SOURCE')],
  documents: {
    'S-IFU': bilingue('Imprimé fiscal unique', 'Yearly tax statement'),
    'S-PAS': bilingue('Relevé du prélèvement à la source', 'Withholding-tax statement'),
  },
  abonnements: [
    {
      nomProduit: 'ABONNEMENT-BRI-ANALYSE',
      statut: true,
      libelleStatut: 'ABONNE',
      dateFinPeriode: `${annee + 1}-06-30T00:00:00.000+0200`,
      prestation: { montantAbonnement: 29 },
    },
  ],
  terminaux: [
    {
      id: 'T-1',
      uuid: 'ancien-telephone',
      nomDuTerminal: 'Mon ancien téléphone',
      navigateur: 'Chrome',
      terminalDeConfiance: true,
      lastSuccessDate: `${annee - 1}-11-02T18:00:00.000+0100`,
    },
    { id: 'T-2', uuid: 'inconnu', navigateur: 'Firefox', lastSuccessDate: `${annee - 2}-06-10T08:00:00.000+0200` },
  ],
  versementsProgrammes: [
    {
      idOperation: 'S-VVP',
      idDispositif: PEE.idDispositif,
      idEntreprise: '501',
      montantNet: 150,
      codeFrequence: 'Mensuelle',
      dateProchainInvestissement: minuit(jour(12)),
      vvpInstruction: [
        ligneReguliere(PEE, '101', 50.1),
        ligneReguliere(PER, '103', 59.4),
        ligneReguliere(PEE, '104', 39.9),
      ],
    },
  ],
  rachatsProgrammes: [
    {
      id: 'S-PROG',
      statut: 'EN_COURS',
      idEnt: '501',
      frequence: 'Mensuelle',
      natureFiscale: 'COURT_TERME',
      montant: 100,
      montantRestant: 300,
      nombreOccurrencesDemande: 6,
      nombreRachatsGeneres: 3,
      dateProchaineExecution: minuit(prochainDuMois(15)),
      dateMiseEnPlace: minuit(jour(-90)),
      instructionsProgramme: [{ libelleDispositifMetier: 'PEE' }],
    },
  ],
};
