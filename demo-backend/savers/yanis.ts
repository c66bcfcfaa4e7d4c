import type { BaseJuridique, PieceFournie } from '../../src/app/core/juridique/juridique.model.ts';
import type { Operation } from '../../src/app/core/operation/operation.model.ts';
import { avoir, dansAnnees } from '../argent/portefeuille.ts';
import { jour, minuit } from '../commun/jours.ts';
import { bilingue } from '../commun/langue.ts';
import type { DemandeTenue, Plan, Saver } from '../commun/saver.ts';
import { DEBLOCAGES, DEBLOCAGES_CONTRAT, piecesAttendues } from '../reglages/referentiel.ts';
import { camille } from './camille.ts';
import { ligne, operation } from './jeanne.ts';
import { contratRetraite, pee, perCol } from './plans.ts';

const RETRAITE = '2100-01-01';
const PEE = {
  idDispositif: '6801',
  typeDispositif: 'PEE',
  libelleDispositifMetier: 'PEE',
} as const satisfies Partial<Plan>;

const casOf = (code: string, liste: readonly BaseJuridique[] = DEBLOCAGES) =>
  liste.find(({ codeSousMotif }) => codeSousMotif === code)!;
const asked = minuit(jour(-9));

/** A withdrawal whose papers are still due, with its request. */
function retrait(numero: number, code: string, changes: Partial<DemandeTenue> = {}): [Operation, DemandeTenue] {
  const idOpeInd = `Y-RACH-JUSTIF-${numero}`;
  const id = `Y-DS-${numero}`;
  const referenceDS = `DS-${3040 + numero}`;
  const { idSousMotif: idSsMotif } = casOf(code);
  return [
    operation(idOpeInd, 9, {
      idEnt: '502',
      type: 'RACH_AE',
      statut: 'FIN_SAISIE',
      casDeGestion: 'TOTAL_INDISPO',
      typeAvoirs: 'INDISPO',
      codeMotifDeblocage: code,
      evenementMotifDto: {},
      idDS: id,
      referenceDS,
      montantNet: undefined,
      montantNetEstime: 300,
      instructions: [ligne(PEE, '103', 300, { type: 'RACH_TIT', dateEcheance: minuit(dansAnnees(2)) })],
    }),
    {
      id,
      statut: 'INIT',
      referenceDS,
      activites: [
        {
          rachat: { idOi: idOpeInd, idSsMotif, codeSsMotif: code, dateDemande: asked },
          piecesJustif: piecesAttendues(code),
        },
      ],
      ...changes,
    },
  ];
}

/** The certificate that came back. */
function certificatRefuse(code: string): PieceFournie {
  const { id: packId, listePiecesJointes } = casOf(code).listePacks.find((pack) => pack.flagAttestationSimplifiee)!;
  const [piece] = listePiecesJointes;
  return { packId, pieceId: piece.id, codePiece: piece.code, statut: 'Rejete', motifRejet: 'ILLISIBLE' };
}

const attendue = retrait(1, 'INVALIDITE');
const parCourrier = retrait(2, 'SURENDETTEMENT');
const refusee = retrait(3, 'TRAVAUX', { statut: 'ATT_PJ' });
refusee[1].activites[0].piecesJustif = [certificatRefuse('TRAVAUX')];

/** Lives abroad, and has asked for much: each request waits for something else. */
export const yanis: Saver = {
  ...camille,
  shows:
    'an address abroad, a second employer that tops up, and requests that wait: for papers, for others, for an answer',
  individu: {
    ...camille.individu,
    id: '1068',
    login: '68024179',
    civilite: 'Monsieur',
    prenom: 'Yanis',
    nom: 'Ferrand',
    idEntreprise: '502',
    codeEntreprise: 'MOREL',
    nomEntreprise: 'Fonderie Morel',
    estSoumisOfac: true,
    flagOfacValide: false,
    individuProfilDto: { ...camille.individu.individuProfilDto, email: 'yanis.ferrand@exemple.fr' },
    adressePrincipaleDto: {
      voie: 'Rue Neuve 18',
      ville: '1000 Bruxelles',
      pays: 'BELGIQUE',
      paysIso3: 'BEL',
      estNPAI: 'Y',
    },
  },
  emplois: [
    { idEntreprise: '502', libelleEntreprise: 'Fonderie Morel', statut: 'PRESENT', flagSalariePrincipal: 'Y' },
    { idEntreprise: '501', libelleEntreprise: 'Ateliers du Lac', statut: 'PRESENT', flagSalariePrincipal: 'N' },
  ],
  parametres: { 'ACTIVATION-ATTESTATION-SIMPLIFIEE': 'N' },
  plans: [
    // No levies on its withdrawals: nothing of it is gain.
    pee('502', [avoir('101', 1800), { ...avoir('103', 2200, dansAnnees(2)), verse: 2200 }], PEE),
    perCol('502', [avoir('102', 3400, RETRAITE)], { idDispositif: '6802', naturePoche: 'VVDF' }),
    contratRetraite('502', [avoir('109', 4100, RETRAITE)], {
      idDispositif: '6803',
      idContratPER: '7006',
      numeroContratPER: 'CR-7006',
      numeroAffilieRetraite: 'A-906',
      naturePoche: 'VVDF',
    }),
    pee('501', [avoir('101', 600)], { idDispositif: '6804' }),
  ],
  operations: [attendue[0], parCourrier[0], refusee[0]],
  demandes: [
    attendue[1],
    parCourrier[1],
    refusee[1],
    {
      id: 'Y-DS-4',
      statut: 'INIT',
      referenceDS: 'DS-3044',
      idContrat: '7006',
      activites: [
        {
          rachat: {
            idOi: '',
            idSsMotif: casOf('PER_SURENDETTEMENT', DEBLOCAGES_CONTRAT).idSousMotif,
            codeSsMotif: 'PER_SURENDETTEMENT',
            dateDemande: asked,
          },
          piecesJustif: piecesAttendues('PER_SURENDETTEMENT'),
        },
      ],
    },
    {
      id: 'Y-DS-5',
      statut: 'INIT',
      flagUpload: true,
      completeLe: jour(),
      referenceDS: 'DS-3045',
      type: 'GED_TRSF_VEK_ES',
      dateCreation: minuit(jour(-12)),
      activites: [{ codeSousMotif: 'GED_TRSF_VEK_ES', piecesJustif: piecesRecues('GED_TRSF_VEK_ES') }],
    },
    {
      id: 'Y-DS-6',
      statut: 'INIT',
      flagUpload: true,
      completeLe: jour(),
      avant: {},
      referenceDS: 'DS-3046',
      activites: [{ fiscalIndividu: { idPco: 'Y-PCO-1' }, piecesJustif: piecesRecues('MFI-PCO-FISC-OFAC') }],
    },
    {
      // What is missing goes by post.
      id: 'Y-DS-7',
      statut: 'ATT_PJ',
      referenceDS: 'DS-3047',
      idContrat: '7006',
      globalComment: bilingue(
        'Envoyez-nous par courrier l’original de votre relevé de situation.',
        'Send us the original of your statement by post.',
      ),
      activites: [
        {
          rachat: {
            idOi: '',
            idSsMotif: casOf('PER_SURENDETTEMENT', DEBLOCAGES_CONTRAT).idSousMotif,
            codeSsMotif: 'PER_SURENDETTEMENT',
            dateDemande: minuit(jour(-30)),
          },
          piecesJustif: piecesAttendues('PER_SURENDETTEMENT')?.map((piece) =>
            piece.flagNoNeedWeb ? piece : { ...piece, statut: 'Recu et Valide' },
          ),
        },
      ],
    },
  ],
};

function piecesRecues(code: string) {
  return piecesAttendues(code)?.map((piece) => ({ ...piece, statut: 'Recu' }));
}
