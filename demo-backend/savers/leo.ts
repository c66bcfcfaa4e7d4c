import type { Instruction, Operation, OperationCollective } from '../../src/app/core/operation/operation.model.ts';
import { fondsOf } from '../argent/fonds.ts';
import { avoir, dansAnnees, fondsOuverts, ligneReguliere, montantOf } from '../argent/portefeuille.ts';
import { jour, joursOuvresApres, minuit, ouvrable, prochainDuMois } from '../commun/jours.ts';
import { bilingue } from '../commun/langue.ts';
import type { Avoir, Plan, Saver } from '../commun/saver.ts';
import { camille } from './camille.ts';
import { comptePreleve } from './comptes.ts';
import { pee, perCol, pilote } from './plans.ts';

const IBAN = 'FR7630006000011234567890189';

/** Money that falls due is available, and waits for the saver's choice. */
const ECHUES: Avoir = { idFonds: '102', nbParts: 31.7763 };

const PEE = pee('501', [ECHUES, avoir('101', 2400), avoir('104', 3200, dansAnnees(2))], { idDispositif: '8201' });
const PER = perCol('501', [avoir('107', 1320, '2100-01-01'), avoir('108', 180, '2100-01-01')], {
  idDispositif: '8202',
  naturePoche: 'ES',
  ...pilote('Équilibré', 'EQUILIBRE', `${dansAnnees(4, '12-01')}T00:00:00.000+0100`),
});

const lettre = (francais: string, anglais: string) =>
  bilingue(
    `<p>Bonjour Léo,</p><p>${francais}</p><p>Merci pour le travail accompli cette année.</p><p>Claire Aubin,<br>directrice des ressources humaines</p>`,
    `<p>Hello Léo,</p><p>${anglais}</p><p>Thank you for your work this year.</p><p>Claire Aubin,<br>Human Resources Director</p>`,
  );

export const collective = (limite: number, changes: Partial<OperationCollective>): OperationCollective => ({
  idEntreprise: '501',
  nomEntreprise: 'Ateliers du Lac',
  dateLimiteRetourBO: minuit(jour(limite)),
  dateDebutExercice: minuit(dansAnnees(-1, '01-01')),
  dateFinExercice: minuit(dansAnnees(-1, '12-31')),
  ...changes,
});

/** An answer is carried out once the deadline has passed: this is the day on which it is booked. */
export const comptaApres = (limite: number) => minuit(joursOuvresApres(jour(limite), 3));

/** A form that the employer sent some days ago. */
export const bulletin = (
  idOpeInd: string,
  casDeGestion: NonNullable<Operation['casDeGestion']>,
  operationCollective: OperationCollective,
  changes: Partial<Operation>,
): Operation => ({
  idOpeInd,
  idEnt: '501',
  codeEnt: 'LAC',
  idInd: '1009',
  idOpeCol: `OC-${idOpeInd}`,
  type: 'SOUS',
  statut: 'EN_COURS',
  casDeGestion,
  codeLibelleComm: casDeGestion,
  dateDeLaDemande: jour(-5),
  operationCollective,
  instructions: [],
  ...changes,
});

/** A way out that a legal maturity offers. */
const offre = (idOpeInd: string, idInstruction: string, type: string, plan: Plan, idFonds?: string): Instruction => ({
  idInstruction,
  idOpeInd,
  type,
  indicateurArbitrage: type === 'RACH_TIT' ? undefined : 'Cible',
  statut: 'EN_COURS',
  idDispositif: plan.idDispositif,
  nomDispositif: plan.libelleDispositif,
  typeDispositif: plan.typeDispositif,
  libelleDispositifMetier: plan.libelleDispositifMetier ?? plan.libelleDispositif,
  modeDeGestion: plan.modeGestionDispositif === 'PILOTE' ? 'Piloté' : 'Libre',
  naturePoche: plan.naturePoche,
  idFonds,
  nomFonds: idFonds && fondsOf(idFonds).libelle,
  fondsRisque: idFonds ? fondsOf(idFonds).SRRI : undefined,
});

/** Money of a plan that falls due: it can be locked again there, moved into another plan, or paid out. */
export const echeance = (
  idOpeInd: string,
  { idFonds, nbParts }: Avoir,
  { plan, cible }: { plan: Plan; cible?: Plan },
  optionDefautEcheanceLegale: OperationCollective['optionDefautEcheanceLegale'],
): Operation => {
  const montantSource = montantOf({ idFonds, nbParts });
  const offres: [type: string, plan: Plan, idFonds?: string][] = [
    ...fondsOuverts(plan).map((id): [string, Plan, string] => ['REINV', plan, id]),
    ...(cible ? fondsOuverts(cible).map((id): [string, Plan, string] => ['ARB', cible, id]) : []),
    ['RACH_TIT', plan],
  ];
  return bulletin(
    idOpeInd,
    'ECHLEG',
    collective(0, {
      idEntreprise: plan.idEntreprise,
      nomEntreprise: plan.nomEntreprise,
      dateLimiteRetourBO: undefined,
      dateLimiteSaisieInternet: minuit(jour(40)),
      idDispositif1: plan.idDispositif,
      titreDispositif1: plan.libelleDispositif,
      typeDispositif1: plan.typeDispositif,
      libelleFonds1: fondsOf(idFonds).libelle,
      dateAttente: minuit(jour(-5)),
      optionDefautEcheanceLegale,
    }),
    {
      idEnt: plan.idEntreprise,
      type: 'ECHLEG',
      montantBrut: montantSource,
      specifiqueEcheanceLegale: {
        montantSource,
        nbPartsSource: nbParts,
        asRachat: true,
        asReblocage: true,
        asArbitrage: !!cible,
      },
      instructions: offres.map(([type, ...vers], i) => offre(idOpeInd, String(i + 1), type, ...vers)),
    },
  );
};

const operations: Operation[] = [
  bulletin(
    'L-INT',
    'INT',
    collective(20, {
      cadre: 'NORMAL',
      motEntreprise: lettre(
        'Votre intéressement est arrivé. Vous pouvez le placer, le recevoir, ou faire les deux.',
        'Your incentive bonus has arrived. You can invest it, receive it, or do both.',
      ),
      encarts: [{ id: 'guide-interessement', titre: bilingue('Bien choisir', 'How to choose') }],
      enveloppeGlobale: 480_000,
      montantMoyen: 1120,
    }),
    { montantBrut: 1107.42, prelevementSociaux: 107.42, montantNet: 1000, datePrevComptaFCP: comptaApres(20) },
  ),
  bulletin(
    'L-RSP',
    'RSP',
    collective(25, {
      cadre: 'NORMAL',
      motEntreprise: lettre(
        'Voici votre part des bénéfices de l’an dernier.',
        'Here is your share of last year’s profits.',
      ),
      tauxInvestissementMinimumRSP: 50,
    }),
    {
      montantBrut: 664.45,
      prelevementSociaux: 64.45,
      montantNet: 600,
      datePrevComptaFCP: comptaApres(25),
    },
  ),
  bulletin(
    'L-CET',
    'VVENT',
    collective(15, {
      cadre: 'CET',
      motEntreprise: lettre(
        'Vos jours épargnés peuvent préparer votre retraite.',
        'The days you have saved can help you prepare for retirement.',
      ),
    }),
    {
      cetNbJoursCumules: 12.5,
      cetNbJoursTransferables: 10,
      cetNbJoursTransferablesAbd: 2,
      cetTauxJournalier: 180,
      cetMontantGlobalValorise: 2250,
    },
  ),
  echeance('L-ECH', ECHUES, { plan: PEE, cible: PER }, 'MAINT_DISPO'),
];

export const leo: Saver = {
  ...camille,
  shows: "the employer's letters: two bonuses, days to place, money that falls due",
  individu: {
    ...camille.individu,
    id: '1009',
    login: '92345678',
    civilite: 'Monsieur',
    prenom: 'Léo',
    nom: 'Marchal',
    dtNaissance: minuit(dansAnnees(-63, '01-01')),
    rachatProgrammeAgeLegal: true,
    individuProfilDto: { ...camille.individu.individuProfilDto, email: 'leo.marchal@exemple.fr' },
    ibanDto: [
      { id: '6009', flux: 'VIR', iban: IBAN, codeBic: 'AGRIFRPP', statut: 'Actif' },
      comptePreleve('6301', '6302', IBAN),
    ],
  },
  plans: [PEE, PER],
  operations,
  versementsProgrammes: [
    {
      idOperation: 'L-VVP',
      idDispositif: PEE.idDispositif,
      idEntreprise: PEE.idEntreprise,
      montantNet: 50,
      codeFrequence: 'Mensuelle',
      dateProchainInvestissement: minuit(ouvrable(jour(12))),
      vvpInstruction: [ligneReguliere(PEE, '101', 50)],
    },
  ],
  rachatsProgrammes: [
    {
      id: 'L-PROG',
      statut: 'EN_COURS',
      idEnt: '501',
      frequence: 'Mensuelle',
      natureFiscale: 'COURT_TERME',
      montant: 100,
      montantRestant: 700,
      nombreOccurrencesDemande: 10,
      nombreRachatsGeneres: 3,
      dateProchaineExecution: minuit(prochainDuMois(15)),
      dateMiseEnPlace: minuit(jour(-90)),
      instructionsProgramme: [{ libelleDispositifMetier: 'PEE' }],
    },
  ],
};
