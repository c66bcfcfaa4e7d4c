import { type Page } from '@playwright/test';
import { avoir, dansAnnees } from '../demo-backend/argent/portefeuille.ts';
import {
  dernierOuvre,
  jour,
  jourDansMois,
  joursOuvresApres,
  minuit,
  ouvrable,
  prochainDuMois,
  veille,
} from '../demo-backend/commun/jours.ts';
import type { Saver } from '../demo-backend/commun/saver.ts';
import { conseil } from '../demo-backend/ordres/divep.ts';
import { DEBLOCAGES, DEBLOCAGES_CONTRAT, REFERENTIELS } from '../demo-backend/reglages/referentiel.ts';
import { SAVERS } from '../demo-backend/savers/index.ts';
import { contratRetraite, pee, perCol, pilote } from '../demo-backend/savers/plans.ts';
import { type Individu } from '../src/app/core/individu/individu.model.ts';
import { type Operation } from '../src/app/core/operation/operation.model.ts';
import { getOperationCode } from './operation-code.ts';
import { type Demo, enLettres, expect, expectReadable, it, logIn, logInTo, read, test } from './support.ts';

/** Has the employer's letters too. */
const LEO = '92345678';
const PLAN = { idDispositif: '9101', idEnt: '501' };
const AUTRE = { idDispositif: '9103', idEnt: '502' };
const RETRAITE = '2100-01-01';
const CONTRAT = { idContratPER: '7002', numeroContratPER: 'CR-7002', numeroAffilieRetraite: 'A-902' };
const POCHES = ['VVDF', 'VVNDF', 'CO'];
const COMPTE = { iban: 'FR7630006000011234567890189', codeBic: 'AGRIFRPP', statut: 'Actif' };
const VIREMENT = { id: '1', flux: 'VIR' as const, ...COMPTE };
const PRELEVEMENT = {
  id: '2',
  flux: 'PREL' as const,
  ...COMPTE,
  mandatDto: { rum: '1', libelleStatutMandat: 'Actif', codeStatutMandat: 'ACT' },
};

const TRANSFERT = REFERENTIELS.find(({ codeSousMotif }) => codeSousMotif === 'GED_TRSF_VEK_ES')!;

/** No certificate stands for the notary's account. */
const RIB_NOTAIRE = DEBLOCAGES.flatMap(({ listePacks }) => listePacks).find(({ listePiecesJointes }) =>
  listePiecesJointes.some(({ code }) => code === 'RIB_NOTAIRE'),
)!.id;

const DETTE = "Paiement retenu : ce que vous devez est payé d'abord avec cet argent.";
const SANS_COMPTE =
  'Paiement en attente : ajoutez votre compte bancaire dans votre profil. Ajouter mon compte bancaire';

/** Money that falls due, and some of another fund that does too. */
const ECHEANCE = SAVERS[LEO].operations!.find(({ idOpeInd }) => idOpeInd === 'L-ECH')!;
const AUTRE_ECHEANCE: Operation = {
  ...ECHEANCE,
  idOpeInd: 'L-ECH-2',
  montantBrut: 243.18,
  operationCollective: { ...ECHEANCE.operationCollective!, libelleFonds1: 'Monétaire' },
  specifiqueEcheanceLegale: { ...ECHEANCE.specifiqueEcheanceLegale!, nbPartsSource: 10, montantSource: 243.18 },
};
const moitie = (usage: string) => ({
  idInstruction: ECHEANCE.instructions!.find(({ type }) => type === usage)!.idInstruction,
  pourcentage: 50,
});

interface Ordre {
  url: string;
  data: object;
}

const retirer = (fonds: [idFonds: string, nbParts: number, montant: number, reste?: object][], reste = {}): Ordre => ({
  url: '/api/individu/rachats',
  data: {
    type: 'PARTIEL',
    avoirs: 'DISPO',
    instructions: fonds.map(([idFonds, nbParts, montant, ligne]) => ({
      ...PLAN,
      idFonds,
      nbParts,
      montant,
      avoirs: 'DISPO',
      ...ligne,
    })),
    ...reste,
  },
});
/** An event frees what is locked: its papers come with the request. */
const debloquer = (nbParts: number, montant: number, cas: string, reste = {}) =>
  retirer([['109', nbParts, montant, { avoirs: 'INDISPO' }]], {
    avoirs: 'INDISPO',
    idSousMotif: DEBLOCAGES.find(({ codeSousMotif }) => codeSousMotif === cas)?.idSousMotif,
    dateMotif: enChiffres(jour(-10)),
    idLotUpload: 'papiers',
    ...reste,
  });
const verser = (typeReglement: string, montant: number, codeFrequence?: string): Ordre => ({
  url: `/api/individu/versements/versementVolontaire${codeFrequence ? 'Programme' : 'Exceptionnel'}`,
  data: {
    idEnt: '501',
    valType: 'montant',
    typeReglement,
    montant,
    codeFrequence,
    instructions: [{ ...PLAN, idFonds: '101', valeur: montant }],
  },
});
const changer = (nbParts: number, reste = {}, idSource = '9101', fonds = '104'): Ordre => ({
  url: '/api/individu/arbitragesEtendus',
  data: {
    dispositifs: [{ idSource, idCible: '9101', fonds: [{ idSource: fonds, idCible: '103', nbParts }] }],
    ...reste,
  },
});
const quand = (seuil: number, fin?: string) => ({
  seuil: { seuil, sensPlancher: true, idInstrumentDeclenchement: 'VPP-104', type: 'VPP', fin },
});
const verserContrat = (typeReglement: string, montantVersement: number): Ordre => ({
  url: `/api/individu/per/versement/7002/A-902${typeReglement === 'PRELEV' ? '?statutRib=RIB_DEJA_ENREGISTRE' : ''}`,
  data: { typeReglement, montantVersement, codeTypeVersement: 'VVL' },
});
const changerContrat = (codeCompartiment: string, reste: object): Ordre => ({
  url: '/api/individu/per/arbitrage/7002/A-902',
  data: {
    codeCompartiment,
    listeSupportDesinvestissement: { supports: [] },
    listeSupportInvestissement: { supports: [] },
    ...reste,
  },
});
const tout = (codeSupport: string) => ({ supports: [{ codeSupport, pourcentageSupport: 100 }] });

/** Days are counted in open days from the request, or from another day that is named: "le25+2". */
const REPERES: Record<string, (debut: string) => string> = {
  '': (debut) => debut,
  'le15+': (debut) => prochainDuMois(15, debut),
  // The employer pays once the rest has left.
  'le25+': (debut) => prochainDuMois(25, joursOuvresApres(debut, 3)),
  // What is placed each month is asked for the day before.
  'mois+': (debut) => dernierOuvre(veille(ouvrable(jourDansMois(1, joursOuvresApres(debut, 1))))),
};
function enJour(nom: string, debut: string): string {
  const [, repere, jours] = /^(\D*\d*\+)?(\d+)$/.exec(nom)!;
  return joursOuvresApres(REPERES[repere ?? ''](debut), Number(jours));
}

interface Vie extends Partial<Ordre> {
  /**
   * What the home and the journal say of it, from the day on that is named: `{2}` is the second open day after the request.
   * Nothing once it is over.
   */
  lignes: Record<string, string>;
  /** What the saver does later, by such a day. */
  gestes?: Record<string, (page: Page, demo: Demo) => Promise<unknown>>;
}

/** A row for each kind of order, then for each of the employer's letters: their last day is the second. */
const VIES: Vie[] = [
  {
    // Creditors get all of it.
    ...retirer([['109', 100, 100]]),
    lignes: {
      0: `Retrait Demande enregistrée ${DETTE}`,
      1: `Retrait Demande acceptée ${DETTE}`,
      3: 'Retrait Demande acceptée Payé le {3} à Trésor public',
      6: '',
    },
  },
  {
    // A part was lent to an employer who does not pay it itself: one payment.
    ...retirer([
      ['CCB1', 100, 100, AUTRE],
      ['109', 50, 50, AUTRE],
    ]),
    lignes: {
      0: 'Retrait environ 149,44 € Demande enregistrée Arrive le {5} au plus tard',
      1: 'Retrait environ 149,44 € Demande acceptée Arrive le {5} au plus tard',
      2: 'Retrait 149,44 € Demande acceptée Arrive le {5} au plus tard',
      3: 'Retrait 149,44 € Demande acceptée Payé le {3}, arrive le {5} au plus tard',
      6: '',
    },
  },
  {
    ...retirer([['101', 10, 243.18]]),
    lignes: {
      0: 'Retrait environ 242,72 € Demande enregistrée Arrive le {5} au plus tard',
      1: 'Retrait environ 242,72 € Demande acceptée Arrive le {5} au plus tard',
      2: 'Retrait 24?,?? € Demande acceptée Arrive le {5} au plus tard',
      3: 'Retrait 24?,?? € Demande acceptée Payé le {3}, arrive le {5} au plus tard',
      6: '',
    },
  },
  {
    // A cheque, which costs something, and whose arrival nobody can promise.
    ...retirer([['109', 60, 60]], { typePaiement: 'CHQOUT' }),
    lignes: {
      0: 'Retrait environ 56,24 € Demande enregistrée Envoi du chèque prévu le {3}',
      1: 'Retrait environ 56,24 € Demande acceptée Envoi du chèque prévu le {3}',
      2: 'Retrait 56,24 € Demande acceptée Envoi du chèque prévu le {3}',
      3: 'Retrait 56,24 € Demande acceptée Chèque envoyé le {3}',
      6: '',
    },
  },
  {
    // Two employers: two withdrawals.
    ...retirer([
      ['109', 100, 100],
      ['109', 200, 200, AUTRE],
    ]),
    lignes: {
      0: 'Retrait environ 99,57 € Demande enregistrée Arrive le {5} au plus tard',
      1: 'Retrait environ 99,57 € Demande acceptée Arrive le {5} au plus tard',
      2: 'Retrait 99,57 € Demande acceptée Arrive le {5} au plus tard',
      3: 'Retrait 99,57 € Demande acceptée Payé le {3}, arrive le {5} au plus tard',
      6: '',
    },
  },
  {
    lignes: {
      0: 'Retrait environ 199,14 € Demande enregistrée Arrive le {5} au plus tard',
      1: 'Retrait environ 199,14 € Demande acceptée Arrive le {5} au plus tard',
      2: 'Retrait 199,14 € Demande acceptée Arrive le {5} au plus tard',
      3: 'Retrait 199,14 € Demande acceptée Payé le {3}, arrive le {5} au plus tard',
      6: '',
    },
  },
  {
    // A part is lent to the employer, who pays it back.
    ...retirer([
      ['CCB1', 100, 100],
      ['109', 50, 50],
    ]),
    lignes: {
      0: 'Retrait environ 149,44 € Demande enregistrée Une partie arrive le {5} au plus tard, votre entreprise paie le reste le {le25+0}',
      1: 'Retrait environ 149,44 € Demande acceptée Une partie arrive le {5} au plus tard, votre entreprise paie le reste le {le25+0}',
      2: 'Retrait 149,44 € Demande acceptée 49,44 € arrivent le {5} au plus tard, votre entreprise paie 100,00 € le {le25+0}',
      3: 'Retrait 149,44 € Demande acceptée 49,44 € payés le {3}, votre entreprise paie 100,00 € le {le25+0}',
      // The other one may be on its way too.
      'le25+0':
        'Retrait 149,44 € Demande acceptée (|49,44 € payés le {3}, arrivent le {5} au plus tard )100,00 € payés par votre entreprise le {le25+0}',
      'le25+3': '',
    },
  },
  {
    ...debloquer(300, 300, 'TRAVAUX'),
    lignes: {
      0: "Retrait environ 298,71 € En cours d'étude Arrive en général une à deux semaines après vos justificatifs",
      3: 'Retrait environ 298,71 € Demande acceptée Arrive le {8} au plus tard',
      5: 'Retrait 298,71 € Demande acceptée Arrive le {8} au plus tard',
      6: 'Retrait 298,71 € Demande acceptée Payé le {6}, arrive le {8} au plus tard',
      9: '',
    },
  },
  {
    ...debloquer(400, 400, 'HA_RESIDENCE_PRINCIPALE', { modeReglement: 'NOTAIRE' }),
    lignes: {
      0: "Retrait environ 398,28 € En cours d'étude Arrive en général une à deux semaines après vos justificatifs",
      3: 'Retrait environ 398,28 € Demande acceptée Arrive le {8} au plus tard',
      5: 'Retrait 398,28 € Demande acceptée Arrive le {8} au plus tard',
      6: 'Retrait 398,28 € Demande acceptée Payé le {6}, arrive le {8} au plus tard',
      9: '',
    },
  },
  {
    // A large one is checked before it is paid.
    ...retirer([['109', 12_000, 12_000]]),
    gestes: { 2: envoyerPapiers },
    lignes: {
      0: 'Retrait environ 11 948,40 € Attend vos justificatifs Envoyer mes justificatifs',
      2: "Retrait 11 948,40 € En cours d'étude Les retraits de ce montant sont vérifiés avant d'être payés.",
      5: 'Retrait 11 948,40 € Demande acceptée Payé le {5}, arrive le {7} au plus tard',
      8: '',
    },
  },
  {
    ...verser('PRELEV', 100),
    lignes: {
      0: 'Versement 100,00 € Demande enregistrée Prélèvement et placement prévus le {2}',
      1: 'Versement 100,00 € Demande acceptée Prélèvement et placement prévus le {2}',
      2: '',
    },
  },
  {
    ...verser('CHQIN', 50),
    lignes: {
      0: 'Versement 50,00 € Demande enregistrée Nous attendons votre chèque',
      5: 'Versement 50,00 € Demande acceptée Placement prévu le {7}',
      7: '',
    },
  },
  {
    // It is cancelled once its cheque has come.
    ...verser('CHQIN', 70),
    gestes: { 5: (page) => annulerVersement(page, 70) },
    lignes: {
      0: 'Versement 70,00 € Demande enregistrée Nous attendons votre chèque',
      5: 'Versement 70,00 € Annulée, remboursement en cours Envoi du chèque prévu le {7}',
      7: 'Versement 70,00 € Annulée, remboursement en cours Chèque envoyé le {7}',
      10: '',
    },
  },
  {
    ...verser('CBQIN', 40),
    lignes: { 0: 'Versement 40,00 € Demande enregistrée Paiement par carte à confirmer', 1: '' },
  },
  {
    ...verser('PRELEV', 60, 'Mensuelle'),
    lignes: {
      0: 'Versement 60,00 € Demande enregistrée Prélèvement et placement prévus le {2}',
      1: 'Versement 60,00 € Demande acceptée Prélèvement et placement prévus le {2}',
      2: '',
      'mois+0': 'Versement régulier 60,00 € Demande enregistrée Prélèvement et placement prévus le {mois+2}',
      'mois+1': 'Versement régulier 60,00 € Demande acceptée Prélèvement et placement prévus le {mois+2}',
      'mois+2': '',
    },
  },
  {
    url: '/api/individu/rachatsProgrammes/programmes',
    data: {
      idEnt: '502',
      frequence: 'Trimestrielle',
      natureFiscale: 'COURT_TERME',
      montant: 450,
      nombreOccurrences: 12,
    },
    // There is no account to pay to, until some days later.
    gestes: {
      0: (_, demo) => changerComptes(demo, PRELEVEMENT),
      'le15+4': (_, demo) => changerComptes(demo, VIREMENT),
    },
    lignes: {
      0: 'Retrait régulier 450,00 € Demande enregistrée Premier retrait demandé le {le15+0}',
      'le15+0': `Retrait régulier environ 44?,?? € Demande enregistrée ${SANS_COMPTE}`,
      'le15+1': `Retrait régulier environ 44?,?? € Demande acceptée ${SANS_COMPTE}`,
      'le15+2': `Retrait régulier 44?,?? € Demande acceptée ${SANS_COMPTE}`,
      'le15+4': 'Retrait régulier 44?,?? € Demande acceptée',
      'le15+5': 'Retrait régulier 44?,?? € Demande acceptée Payé le {le15+5}, arrive le {le15+7} au plus tard',
      'le15+8': '',
    },
  },
  {
    ...changer(5),
    lignes: {
      0: 'Changement de fonds environ 439,60 € Demande enregistrée Vente de vos parts au prix du {1}',
      1: 'Changement de fonds environ 439,60 € Demande acceptée Vente de vos parts au prix du {1}',
      2: 'Changement de fonds 4??,?? € Demande acceptée Achat des nouveaux fonds au prix du {4}',
      5: '',
    },
  },
  {
    // A piloted plan.
    ...changer(10, {}, '9105', '107'),
    lignes: {
      0: 'Changement de fonds environ 182,03 € Demande enregistrée Vente de vos parts au prix du {1}',
      1: 'Changement de fonds environ 182,03 € Demande acceptée Vente de vos parts au prix du {1}',
      2: 'Changement de fonds 18?,?? € Demande acceptée Achat des nouveaux fonds au prix du {4}',
      5: '',
    },
  },
  {
    // The price is there: it sells at the next one.
    ...changer(3, quand(1)),
    lignes: {
      0: 'Changement de fonds environ 263,76 € Demande acceptée Vente de vos parts au prix du {1}',
      2: 'Changement de fonds 2??,?? € Demande acceptée Achat des nouveaux fonds au prix du {4}',
      5: '',
    },
  },
  {
    ...changer(1, quand(900, joursOuvresApres(jour(), 4))),
    lignes: {
      0: "Changement de fonds environ 8?,?? € Demande enregistrée Attend le prix que vous avez choisi, jusqu'au {4}",
      5: '',
    },
  },
  {
    ...verserContrat('PRELEV', 130),
    lignes: { 0: 'Versement 130,00 € Demande enregistrée', 1: 'Versement 130,00 € Demande acceptée', 2: '' },
  },
  {
    ...verserContrat('CHQIN', 140),
    lignes: {
      0: 'Versement 140,00 € Demande enregistrée Nous attendons votre chèque',
      5: 'Versement 140,00 € Demande acceptée',
      7: '',
    },
  },
  {
    ...changerContrat('C1', {
      codeInvestissement: 'LS',
      codeTypeArbitrage: 'ARB',
      listeSupportDesinvestissement: tout('S109'),
      listeSupportInvestissement: tout('S105'),
    }),
    lignes: {
      0: 'Changement de fonds 1 000,00 € Demande enregistrée',
      1: "Changement de fonds 1 000,00 € Demande acceptée Votre argent passe d'un fonds à l'autre",
      5: '',
    },
  },
  {
    ...changerContrat('C2', { codeInvestissement: 'DR', codeProfilInvestissement: 'P' }),
    lignes: {
      0: 'Changement de gestion 1 000,00 € Demande enregistrée',
      1: "Changement de gestion 1 000,00 € Demande acceptée Votre argent passe d'un fonds à l'autre",
      5: '',
    },
  },
  {
    ...changerContrat('C3', {
      codeInvestissement: 'LS',
      codeTypeArbitrage: 'PAR',
      listeSupportInvestissement: tout('S105'),
    }),
    lignes: { 0: 'Changement pour vos prochains versements Demande enregistrée', 1: '' },
  },
  {
    url: '/api/individu/per/7002/A-902/rachat',
    data: {
      idCasDeblocage: DEBLOCAGES_CONTRAT[0].idSousMotif,
      dateMotif: enChiffres(jour(-10)),
      idLotUpload: 'papiers',
    },
    lignes: { 0: "Votre retrait d'un contrat de retraite En cours d'étude", 10: '' },
  },
  {
    url: '/api/demande/dateRetraite',
    data: { dateRetraite: minuit(jour(-10)), idLotUpload: 'papiers' },
    lignes: { 0: "Votre date de retraite En cours d'étude", 10: '' },
  },
  {
    // Of another contract: each is paid out in one way.
    url: '/api/individu/per/7003/A-903/rente',
    data: { canal: 'INTERNET', idLotUpload: 'papiers' },
    lignes: { 0: "Votre demande de rente En cours d'étude", 10: '' },
  },
  {
    url: `/api/individu/transfert/${TRANSFERT.idSousMotif}?idLotUpload=papiers`,
    data: {},
    lignes: { 0: "Votre transfert depuis un plan d'une autre entreprise En cours d'étude", 10: '' },
  },
  {
    url: '/api/individu/divep',
    data: {
      codeProjet: 'ES_RET',
      idDispositif: '9104',
      profil: 'DIVEP-EQUILIBRE',
      dateEcheance: enChiffres(dansAnnees(9)),
      idLigneGrille: conseil('DIVEP-EQUILIBRE', 9)[0].idLigne,
      context: 'INIT',
    },
    lignes: {
      0: 'Changement de fonds environ 1 600,00 € Demande enregistrée Vente de vos parts au prix du {1}',
      1: 'Changement de fonds environ 1 600,00 € Demande acceptée Vente de vos parts au prix du {1}',
      2: 'Changement de fonds 1 ???,?? € Demande acceptée Achat des nouveaux fonds au prix du {4}',
      5: '',
    },
  },
  {
    // A part is placed, the rest is paid out.
    url: '/api/operation/bulletinOptions/L-INT',
    data: {
      reglement: { type: 'VIROUT', montant: 400 },
      instructions: [{ idDispositif: '8201', idFonds: '101', valeur: 600 }],
    },
    lignes: {
      0: "Prime d'intéressement 1 000,00 € Demande enregistrée 400,00 € arrivent le {8} au plus tard",
      3: "Prime d'intéressement 1 000,00 € Demande acceptée 400,00 € arrivent le {8} au plus tard",
      5: "Prime d'intéressement 1 000,00 € Demande acceptée 400,00 € arrivent le {8} au plus tard",
      6: "Prime d'intéressement 1 000,00 € Demande acceptée 400,00 € payés le {6}, arrivent le {8} au plus tard",
      9: '',
    },
  },
  {
    lignes: {
      0: "Prime de participation 600,00 € Attend votre choix À décider jusqu'au {2}",
      2: "Prime de participation 600,00 € Attend votre choix À décider aujourd'hui, avant minuit",
      3: 'Prime de participation 600,00 € Sans réponse de votre part Placement prévu le {5}',
      5: '',
    },
  },
  {
    // A part is paid out, before the rest is placed.
    url: '/api/operation/echeanceLegale/L-ECH-2',
    data: { instructions: ['ARB', 'RACH_TIT'].map(moitie), pourcentageDefaut: 0 },
    lignes: {
      0: 'Fin de blocage environ 243,18 € Demande enregistrée Environ 121,59 € arrivent le {8} au plus tard',
      3: 'Fin de blocage environ 243,18 € Demande acceptée Environ 121,59 € arrivent le {8} au plus tard',
      5: 'Fin de blocage environ 24?,?? € Demande acceptée Environ 12?,?? € arrivent le {8} au plus tard',
      6: 'Fin de blocage 24?,?? € Demande acceptée 12?,?? € payés le {6}, arrivent le {8} au plus tard',
      9: '',
    },
  },
  {
    lignes: {
      0: "Jours à placer 10 jours Attend votre choix À décider jusqu'au {2}",
      2: "Jours à placer 10 jours Attend votre choix À décider aujourd'hui, avant minuit",
      3: '',
    },
  },
  {
    // By then there is no account.
    lignes: {
      0: "Fin de blocage ?.*,?? € Attend votre choix À décider jusqu'au {2}",
      2: "Fin de blocage ?.*,?? € Attend votre choix À décider aujourd'hui, avant minuit",
      3: 'Fin de blocage environ ?.*,?? € Sans réponse de votre part Envoi du chèque prévu le {6}',
      5: "Fin de blocage ?.*,?? € Sans réponse de votre part Envoi d'un chèque de ?.*,?? € prévu le {6}",
      6: 'Fin de blocage ?.*,?? € Sans réponse de votre part Chèque de ?.*,?? € envoyé le {6}',
      9: '',
    },
  },
];

function getSaver(): object {
  const { individu, plans, operations = [] } = SAVERS[LEO];
  const limite = minuit(joursOuvresApres(jour(), 2));
  return {
    individu: {
      ibanDto: [VIREMENT, PRELEVEMENT],
      statutPcoMif: 'INTEG',
      individuProfilDto: { ...individu.individuProfilDto, codeQuestionnaire: 'DIVEP-EQUILIBRE' },
      rachatProgrammeAgeLegal: true,
    },
    parametres: { SEUIL_RETENTION_RACHAT_COMMUNICATION: '10000' },
    lots: { papiers: ['attestation', RIB_NOTAIRE].map((packId) => ({ name: `${packId}.pdf`, size: 1000, packId })) },
    plans: [
      ...plans,
      pee(
        '501',
        [
          avoir('101', 3000),
          avoir('104', 2000),
          avoir('109', 20_000),
          avoir('109', 2000, dansAnnees(2)),
          avoir('CCB1', 500),
        ],
        PLAN,
      ),
      pee('502', [avoir('109', 6000), avoir('CCB1', 100)], { idDispositif: '9103' }),
      pee('501', [avoir('101', 2000)], { idDispositif: '9104' }),
      pee('501', [avoir('107', 1000)], {
        idDispositif: '9105',
        ...pilote('Prudent', 'PRUDENT', minuit(dansAnnees(9))),
      }),
      ...POCHES.map((naturePoche, i) =>
        contratRetraite('501', [avoir('109', 1000, RETRAITE)], {
          ...CONTRAT,
          idDispositif: `920${i}`,
          naturePoche,
          libelleDispositif: naturePoche,
          codePocheEpargneRetraite: `C${i + 1}`,
        }),
      ),
      contratRetraite('501', [avoir('109', 1000, RETRAITE)], {
        idDispositif: '9210',
        idContratPER: '7003',
        numeroContratPER: 'CR-7003',
        numeroAffilieRetraite: 'A-903',
        naturePoche: 'CO',
        codePocheEpargneRetraite: 'C1',
      }),
    ],
    projetsDivep: [{ idDispositif: '9104', statutDivep: 'OUVERT' }],
    mandatPer: { ...COMPTE, bic: COMPTE.codeBic, codeStatutMandat: 'ACT', libelleStatutMandat: 'Actif', rum: '1' },
    operations: [...operations, AUTRE_ECHEANCE].map(({ datePrevComptaFCP: _prevu, ...lettre }) => ({
      ...lettre,
      operationCollective: {
        ...lettre.operationCollective,
        dateLimiteRetourBO: limite,
        dateLimiteSaisieInternet: limite,
        optionDefautEcheanceLegale: 'REMB',
      },
    })),
    dettes: [{ nomCreancier: 'Trésor public', montant: 99.57 }],
    versementsProgrammes: [],
    rachatsProgrammes: [],
  } satisfies Partial<Record<keyof Saver, unknown>>;
}

async function ouvrirSession({ request }: Page) {
  const data = { username: LEO, password: '049527' };
  const session = await request.post('/public/login/virtualKeyboard', { data });
  return { 'x-quor-authorization': (await session.json()).token };
}

/** Gives an order as the application does, without its pages. */
async function commander(page: Page, demo: Demo, url: string, data: object) {
  const headers = await ouvrirSession(page);
  const demande = { headers, data: { listOperations: [getOperationCode(url)] } };
  const { idEvenement } = await (await page.request.post('/api/individu/confirmOperation', demande)).json();
  const { code } = (await demo.messages()).at(-1)!;
  const preuve = { numeroOperation: 1, securityType: 'sms', code, codeVerify: idEvenement };
  const answer = await page.request.post(url, { headers, data: { ...data, ...preuve } });
  expect(answer.ok(), await answer.text()).toBe(true);
}

/** Asks for what a wedding frees, with one employer or with all. */
async function marier(page: Page, entreprise = '') {
  await page.goto('/#/rachat');
  await page.getByRole('button', { name: /^Je me marie/ }).click();
  if (entreprise) await page.getByRole('combobox').selectOption(entreprise);
  await page.getByLabel('Date').fill(jour(-10));
  await page.getByRole('button', { name: 'Voir ce que je peux retirer' }).click();
}

/** What a large withdrawal waits for. */
async function envoyerPapiers(page: Page) {
  const headers = await ouvrirSession(page);
  const { demandes } = await (await page.request.get('/api/demandes', { headers })).json();
  const { id } = demandes.find(({ type }: { type?: string }) => type === 'RETENTION_DISPO');
  await page.request.put(`/api/demande/${id}/attacherLotUpload?idLotUpload=papiers`, { headers });
}

async function annulerVersement(page: Page, montant: number) {
  const headers = await ouvrirSession(page);
  const { operationsIndividuelles } = await (await page.request.get('/api/individu/operations', { headers })).json();
  const { idOpeInd } = operationsIndividuelles.find((une: Operation) => une.montantBrut === montant);
  await page.request.delete(`/api/operation/${idOpeInd}`, { headers });
}

const changerComptes = (demo: Demo, ...ibanDto: object[]) =>
  demo.putSaver(LEO, { individu: { ibanDto: ibanDto as Individu['ibanDto'] } });

function enChiffres(date: string) {
  return date.split('-').reverse().join('/');
}

/** The lines under way, on the home or in the journal, without what tells those of one name apart: their place, day and reference. */
async function lire(page: Page): Promise<string[]> {
  const autres = page.getByRole('button', { name: /^Voir (l'autre|les \d+ autres) demande/ });
  if (await autres.isVisible()) await autres.click();
  const lignes = await page
    .locator('app-en-cours app-ligne-suivi')
    .evaluateAll((lignes) =>
      lignes.map((ligne) =>
        [...ligne.querySelectorAll<HTMLElement>('.nom .doux, .sr')].reduce(
          (texte, { innerText }) => texte.replace(innerText, ''),
          (ligne as HTMLElement).innerText,
        ),
      ),
    );
  return lignes.map((texte) =>
    texte
      .replace(/\s+/g, ' ')
      .replace(/ Demandé le \S+ \S+ \d{4}( Référence \S+)?/, '')
      .trim()
      .replace(/ \+ [\d ,]+ € de votre entreprise/, ''),
  );
}

/** Each expected line is there once, and no other. */
function comparer(dites: string[], attendues: string[]) {
  const enTrop = [...dites];
  const manquent = attendues.filter((ligne) => {
    const motif = new RegExp(`^${ligne.replaceAll('?', '.')}$`);
    const trouvee = enTrop.findIndex((dite) => motif.test(dite));
    if (trouvee >= 0) enTrop.splice(trouvee, 1);
    return trouvee < 0;
  });
  return { manquent, enTrop };
}

/** Members that a record may lack. */
const TROUS =
  /^(datePrev|dateVlExecution|dateDenouement|dateNumerisation|montantNetEstime|derniereVl|frais|canalValidation|nomDispositif|casDeGestion)/;
async function trouer(page: Page) {
  await page.route(/individu\/operations\?/, async (route) => {
    const response = await route.fetch();
    const json = JSON.parse(await response.text(), (nom, valeur) => (TROUS.test(nom) ? undefined : valeur));
    await route.fulfill({ response, json });
  });
}

for (const isTroue of [false, true]) {
  test(`each order is told as it is on each of its days${isTroue ? ', as far as its record tells' : ''}`, async ({
    page,
    demo,
  }) => {
    test.slow();
    await demo.putSaver(LEO, getSaver());
    const { id } = SAVERS[LEO].individu;
    for (const { url, data } of VIES) {
      if (url) await commander(page, demo, url, { idInd: id, idUser: id, ...data });
    }
    if (isTroue) await trouer(page);

    const debut = jour();
    const dater = <T>(valeurs: Record<string, T>) =>
      Object.entries(valeurs).map(([nom, valeur]) => ({ jour: enJour(nom, debut), valeur }));
    const vies = VIES.map(({ lignes }) => dater(lignes));
    const gestes = VIES.flatMap((vie) => dater(vie.gestes ?? {}));
    // A price is known on the next open day: until then its day is told, also on a Sunday.
    const veilles = [2, 5].map((ouvres) => veille(joursOuvresApres(debut, ouvres)));
    const jours = [...new Set([...[...vies.flat(), ...gestes].map(({ jour }) => jour), ...veilles])].sort();
    // What lacks its days is followed for a week.
    for (const [n, jour] of jours.slice(0, isTroue ? 8 : undefined).entries()) {
      if (n) await demo.jour({ jour });
      for (const geste of gestes) if (geste.jour === jour) await geste.valeur(page, demo);
      await logIn(page, LEO);
      const attendues = vies
        .map((lignes) => lignes.filter((ligne) => ligne.jour <= jour).at(-1)!.valeur)
        .filter(Boolean)
        .map((ligne) => ligne.replace(/\{(.+?)\}/g, (_, nom) => enLettres(enJour(nom, debut))));
      for (const lieu of ['accueil', 'journal']) {
        if (lieu === 'journal') {
          await page.goto('/#/operations');
          await expect(page.getByRole('heading', { level: 1 })).toHaveText('Mes opérations');
        }
        const ecarts = async () => comparer(await lire(page), attendues);
        if (isTroue) await expect.poll(() => lire(page), `${lieu}, on ${jour}`).toHaveLength(attendues.length);
        else await expect.poll(ecarts, `${lieu}, on ${jour}`).toEqual({ manquent: [], enTrop: [] });
        // Lines of one name say whose money it is.
        if (n < 4) await expect(page.getByRole('button', { name: /^Retrait .*Fonderie Morel/ }).first()).toBeVisible();
      }
      for (const passe of jours.slice(0, n)) {
        if (isTroue) expect((await lire(page)).join()).not.toContain(`prévu le ${enLettres(passe)}`);
      }
    }
    await expectReadable(page);
  });
}

test('money that changes funds stays the saver’s on each page, and an event that is used once waits for it', async ({
  page,
  demo,
}) => {
  const plans = [
    pee('501', [avoir('101', 1000), avoir('104', 9200, dansAnnees(2)), avoir('103', 500, dansAnnees(2))], {
      idDispositif: '9101',
    }),
  ];
  await demo.putSaver(LEO, { ...getSaver(), plans, operations: [], dettes: [] });
  const { id } = SAVERS[LEO].individu;
  const { url = '', data } = changer(plans[0].avoirs[1].nbParts);
  await commander(page, demo, url, { idInd: id, idUser: id, ...data });
  const [vente, placement] = [2, 5].map((ouvres) => joursOuvresApres(jour(), ouvres));
  const dernier = enLettres(placement).replace(/ \d{4}$/, '');

  await logIn(page, LEO);
  await marier(page);
  const enMouvement = page.locator('app-en-mouvement p').filter({ hasText: `jusqu'au ${dernier}.` });
  await expect(enMouvement).toContainText('annulez ce changement, ou attendez ce jour');

  // It is sold while the saver is there: the plans are asked for anew, and nothing counts twice.
  const lus = async () => (await demo.requests(/individu\/dispositifs\?/)).length;
  const avant = await lus();
  await page.route(/individu\/operations\?/, async (route) => {
    const response = await route.fetch();
    const texte = (await response.text()).replace(/"indicateurArbitrage":"Source"/g, `$&,"dateVlReel":"${jour()}"`);
    await route.fulfill({ response, body: texte });
  });
  const sansPlans = /individu\/dispositifs\?/;
  await page.route(sansPlans, (route) => route.fulfill({ status: 500 }));
  await page.goto('/#/dashboard');
  await expect(page.getByText("Sans l'argent en cours de placement")).toBeVisible();
  await page.unroute(sansPlans);
  await page.goto('/#/rachat');
  await page.goto('/#/dashboard');
  await expect.poll(lus).toBeGreaterThan(avant);
  await page.unrouteAll({ behavior: 'ignoreErrors' });

  await demo.jour({ jour: vente });
  await logIn(page, LEO);
  const enRoute = /Dont 9\s\d{3},\d\d\s€ en cours de placement, au prix du/;
  await expect(page.getByText(enRoute)).toHaveCount(2);
  await expect(page.locator('.total .montant--total')).toHaveText(/^10\s\d{3}/);
  await expect(page.getByText('En cours de placement', { exact: true })).toBeVisible();
  await expectReadable(page);
  await page.goto('/#/dispositif/PEE501');
  await expect(page.getByText(enRoute)).toBeVisible();
  const soldes = page.getByRole('table', { name: 'Évolution de votre épargne' }).getByRole('row');
  await expect(soldes.last()).toContainText(/10\s\d{3},\d\d/);
  await expect(soldes.nth(-2)).toContainText(/10\s\d{3},\d\d/);
  // The gain is that of what the plan still holds.
  await expect(page.getByText('de gain depuis vos versements')).toHaveCount(0);
  await expectReadable(page);
  await marier(page);
  await expect(enMouvement).toContainText(
    "Cet événement ne sert qu'une fois : attendez ce jour pour les retirer aussi. Demandez ce retrait au plus tard le",
  );
  await expectReadable(page);

  // The partner of the retirement estimate counts it too.
  await page.goto('/#/simuler-retraite');
  await page.getByRole('button', { name: 'Estimer ma retraite' }).click();
  await page.getByRole('checkbox').check();
  const partenaire = page.waitForEvent('popup');
  await page.getByRole('button', { name: 'Continuer' }).click();
  await expect((await partenaire).getByText(/en rente ou en capital : 10\d{3}/)).toBeVisible();
});

it('money that changes funds beside an advised plan is not told as advised', async ({ page, demo }) => {
  const plans = [
    pee('501', [avoir('101', 2000)], { idDispositif: '9104' }),
    pee('501', [avoir('104', 1000)], { idDispositif: '9101' }),
  ];
  const projet = { codeProjet: 'ES_RES_PRC', profilProjet: 'DIVEP-EQUILIBRE', dtEcheanceProjet: minuit(dansAnnees(9)) };
  const projetsDivep = [{ idDispositif: '9104', statutDivep: 'OUVERT', statutProjet: 'EN_COURS', ...projet }];
  await demo.putSaver(LEO, { ...getSaver(), plans, projetsDivep, operations: [], dettes: [] });
  const { id } = SAVERS[LEO].individu;
  const { url = '', data } = changer(plans[1].avoirs[0].nbParts);
  await commander(page, demo, url, { idInd: id, idUser: id, ...data });
  await demo.jour({ jour: joursOuvresApres(jour(), 2) });
  await logIn(page, LEO);
  await expect.poll(() => read(page)).toContain('en cours de placement, au prix du');
  await expect.poll(() => read(page)).toMatch(/Suivi par notre conseil (1 99|2 00)\d,/);
  await page.goto('/#/dispositif/PEE501');
  await expect.poll(() => read(page)).toMatch(/Suivi par notre conseil (1 99|2 00)\d,/);
  await page.getByRole('link', { name: 'Suivi par notre conseil' }).click();
  await expect.poll(() => read(page)).toMatch(/Montant concerné (1 99|2 00)\d,/);
});

it('where all of a pocket changes funds, its origin and its part of the plan tell what is being placed', async ({
  page,
  demo,
}) => {
  const plans = [
    perCol('501', [avoir('104', 1000, RETRAITE)], { idDispositif: '9101', naturePoche: 'ES' }),
    perCol('501', [avoir('101', 500, RETRAITE)], { idDispositif: '9102', naturePoche: 'VVDF' }),
  ];
  await demo.putSaver(LEO, { ...getSaver(), plans, projetsDivep: [], operations: [], dettes: [] });
  const { id } = SAVERS[LEO].individu;
  const { url = '', data } = changer(plans[0].avoirs[0].nbParts);
  await commander(page, demo, url, { idInd: id, idUser: id, ...data });
  await demo.jour({ jour: joursOuvresApres(jour(), 2) });
  await logIn(page, LEO);
  for (const adresse of ['nonPilotee', 'detail-origine']) {
    await page.goto(`/#/dispositif/PERCO501/${adresse}`);
    await expect(page.locator('app-en-placement li')).toContainText(/En cours de placement\s*(9|1\s0)\d\d,\d\d/);
  }
  await expect(page.getByRole('heading', { name: 'Vient de votre épargne salariale' })).toBeVisible();
  await expectReadable(page);
});

it('of money that changes plans an event frees what its own plans get: who chooses one reads to wait for that', async ({
  page,
  demo,
}) => {
  const plans = [
    pee('501', [avoir('104', 1000, dansAnnees(2)), avoir('103', 500, dansAnnees(2))], { idDispositif: '9101' }),
    perCol('501', [], { idDispositif: '9102' }),
  ];
  await demo.putSaver(LEO, { ...getSaver(), plans, operations: [], dettes: [] });
  const { id } = SAVERS[LEO].individu;
  const { nbParts } = plans[0].avoirs[0];
  const dispositifs = ['9101', '9102'].map((idCible) => ({
    idSource: '9101',
    idCible,
    fonds: [{ idSource: '104', idCible: '103', nbParts: Math.floor(nbParts / 2) }],
  }));
  await commander(page, demo, '/api/individu/arbitragesEtendus', { idInd: id, idUser: id, dispositifs });
  const enMouvement = page.locator('app-en-mouvement p');
  const debut = jour();
  for (const [ouvres, attendu] of [
    [0, /^8\d\d,\d\d\s€ changent de fonds .*\s: annulez ce changement pour les retirer aussi/],
    // From now on it can't be taken back: half of it will be in a plan that a wedding does not free.
    [1, /^4\d\d,\d\d\s€ changent de fonds .*\s: attendez ce jour/],
    [2, /^4\d\d,\d\d\s€ changent de fonds .*\s: attendez ce jour/],
  ] as const) {
    if (ouvres) await demo.jour({ jour: joursOuvresApres(debut, ouvres) });
    await logIn(page, LEO);
    await marier(page);
    await expect(enMouvement).toHaveText(attendu);
  }
});

it('events free locked money also while all of it changes funds: who chooses one reads to wait, or that nobody knows', async ({
  page,
  demo,
}) => {
  const plans = [
    pee('501', [avoir('109', 1000), avoir('104', 9200, dansAnnees(2))], { idDispositif: '9101' }),
    contratRetraite('501', [avoir('104', 1000, RETRAITE)], {
      ...CONTRAT,
      idDispositif: '9200',
      naturePoche: 'CO',
      codePocheEpargneRetraite: 'C1',
    }),
  ];
  await demo.putSaver(LEO, { ...getSaver(), plans, operations: [], dettes: [] });
  const { id } = SAVERS[LEO].individu;
  const contrat = changerContrat('C1', {
    codeInvestissement: 'LS',
    codeTypeArbitrage: 'ARB',
    listeSupportDesinvestissement: tout('S104'),
    listeSupportInvestissement: tout('S105'),
  });
  for (const { url, data } of [changer(plans[0].avoirs[1].nbParts), contrat]) {
    await commander(page, demo, url, { idInd: id, idUser: id, ...data });
  }
  await demo.jour({ jour: joursOuvresApres(jour(), 2) });
  await logInTo(page, '/rachat', LEO);
  await expect(page.getByRole('heading', { name: /^9\s\d{3},\d\d\s€ sont bloqués/ })).toBeVisible();
  await expect(page.getByRole('heading', { name: /^Votre contrat .* change de fonds/ })).toBeVisible();
  const evenements = page.getByRole('button', { name: /^Un (autre )?événement de la vie/ });
  await expect(evenements).toHaveCount(2);
  await expectReadable(page);
  await evenements.last().click();
  await page.getByRole('radio', { name: 'Invalidité' }).check();
  await page.getByLabel('Date').fill(jour(-10));
  await page.getByRole('button', { name: "Voir ce qu'il faut envoyer" }).click();
  await expect(page.getByText('Nous attendrons la fin de ce changement')).toBeVisible();
  await expectReadable(page);

  await page.goto('/#/dashboard');
  await demo.fault({ path: '/individu/operations\\?', status: 500 });
  await page.goto('/#/rachat');
  const inconnu = page.getByRole('heading', { name: 'Une partie de votre épargne est peut-être bloquée' });
  await expect(inconnu).toBeVisible();
  await marier(page);
  const enMouvement = page.locator('app-cas-rachat app-en-mouvement');
  await expect(enMouvement).toContainText('change peut-être de fonds');
  await expectReadable(page);
  await demo.repair();
  await enMouvement.getByRole('button', { name: 'Réessayer' }).click();
  await expect(enMouvement).toContainText("Cet événement ne sert qu'une fois : attendez ce jour");

  await page.goto('/#/dashboard');
  await demo.fault({ path: '/individu/operations\\?', status: 500 });
  await page.goto('/#/rachat');
  await expect(inconnu).toBeVisible();
  await demo.repair();
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await expect(page.getByRole('heading', { name: /^9\s\d{3},\d\d\s€ sont bloqués/ })).toBeVisible();
});

it("what moves from a former employer's plan is told on each of its days, and is never taken for nothing", async ({
  page,
  demo,
}) => {
  const plans = [
    pee('501', [], { idDispositif: '9101' }),
    pee('502', [avoir('102', 700), avoir('104', 900, dansAnnees(2))], { idDispositif: '9103' }),
  ];
  const type = 'GED_TRSF_VEK_INTRA_TC';
  const demande = {
    id: 'T',
    type,
    statut: 'INIT' as const,
    activites: [{ codeSousMotif: type }],
    completeLe: jour(-20),
  };
  await demo.putSaver(LEO, { ...getSaver(), plans, operations: [], dettes: [], demandes: [demande] });
  await demo.jour({ jour: joursOuvresApres(jour(), 1) });
  await logIn(page, LEO);
  const ligne = page.getByRole('listitem').filter({ hasText: "Transfert d'épargne" });
  await expect(ligne).toContainText('Vente de vos parts au prix du');
  await expect(page.getByText(/dont 700,00\s€ déjà demandés/).first()).toBeVisible();
  await page.goto('/#/rachat');
  await expect(page.getByText(/^700,00\s€ sont en cours de placement jusqu'au/)).toBeVisible();

  await demo.jour({ jour: joursOuvresApres(jour(), 3) });
  await logIn(page, LEO);
  await expect(ligne).toContainText('Achat des nouveaux fonds au prix du');
  await page.goto('/#/rachat');
  await expect(page.getByText('Votre argent est en cours de placement.')).toBeVisible();
  await expectReadable(page);
});

it('an event of one employer is not needed for what another holds available, or for what changes funds', async ({
  page,
  demo,
}) => {
  const plans = [
    pee('501', [avoir('109', 8000), avoir('103', 500, dansAnnees(2))], { idDispositif: '9101' }),
    pee('502', [avoir('102', 700)], { idDispositif: '9103' }),
  ];
  await demo.putSaver(LEO, { ...getSaver(), plans, operations: [], dettes: [] });
  const { id } = SAVERS[LEO].individu;
  const { url = '', data } = changer(plans[0].avoirs[0].nbParts, {}, '9101', '109');
  await commander(page, demo, url, { idInd: id, idUser: id, ...data });
  await demo.jour({ jour: joursOuvresApres(jour(), 2) });
  await logIn(page, LEO);
  await marier(page, '501');
  await expect(page.getByText(/^Vous avez aussi \d{3},\d\d\s€ disponibles, à retirer à part/)).toBeVisible();
  await expect(page.locator('app-en-mouvement')).toHaveText(
    /8\s\d{3},\d\d\s€ changent de fonds jusqu'au .* vous pourrez les retirer sans cet événement\./,
  );
  await expectReadable(page);
});

it('an event that was used frees no money that changes funds either: that is said beside it', async ({
  page,
  demo,
}) => {
  const plans = [pee('501', [avoir('109', 9000, dansAnnees(2))], { idDispositif: '9101' })];
  await demo.putSaver(LEO, { ...getSaver(), plans, operations: [], dettes: [] });
  const { id } = SAVERS[LEO].individu;
  for (const { url, data } of [debloquer(300, 300, 'MARIAGE'), changer(8000, {}, '9101', '109')])
    await commander(page, demo, url, { idInd: id, idUser: id, ...data });
  await logIn(page, LEO);
  await marier(page);
  await expect(page.getByText("Si vous l'avez déjà utilisé, il ne servira plus.")).toBeVisible();
  await expect(page.getByRole('alert')).toContainText(/8\s000,00\s€ changent de fonds/);
  await expectReadable(page);
});

test('a closed plan is there while all of its money changes funds', async ({ page, demo }) => {
  const plans = [
    pee('501', [avoir('104', 9200, dansAnnees(2))], { idDispositif: '9101' }),
    pee('502', [avoir('109', 700)], { idDispositif: '9103' }),
  ];
  await demo.putSaver(LEO, { ...getSaver(), plans, operations: [], dettes: [] });
  const { id } = SAVERS[LEO].individu;
  const { url = '', data } = changer(plans[0].avoirs[0].nbParts);
  await commander(page, demo, url, { idInd: id, idUser: id, ...data });
  await demo.jour({ jour: joursOuvresApres(jour(), 2) });
  await page.route(/individu\/dispositifs\?/, async (route) => {
    const response = await route.fetch();
    const texte = await response.text();
    await route.fulfill({
      response,
      body: texte.replaceAll('"flagDispositifSousAutorise":true', '"flagDispositifSousAutorise":false'),
    });
  });
  await logIn(page, LEO);
  const enRoute = page.getByText(/^Dont 9\s\d{3},\d\d\s€ en cours de placement/);
  await page.getByRole('link', { name: /PEE Ateliers du Lac/ }).click();
  await expect(page).toHaveURL(/dispositif\/PEE501$/);
  await expect(enRoute).toBeVisible();
  await page.goto('/#/dashboard/echeances?dispositif=PEE501');
  await expect(page.locator('app-disponibilites')).toContainText('En cours de placement');

  await demo.fault({ path: '/individu/operations\\?', status: 500 });
  await page.goto('/#/dispositif/PEE501');
  await page.reload();
  const reessayer = page.getByRole('button', { name: 'Réessayer' });
  await expect(reessayer).toBeVisible();
  await expect(page.getByText('Ce plan ne contient rien')).toHaveCount(0);
  await demo.repair();
  await reessayer.click();
  await expect(enRoute).toBeVisible();
});

test('a regular withdrawal promises no day while all of its money waits for a price', async ({ page, demo }) => {
  const plans = [pee('501', [avoir('104', 9000)], { idDispositif: '9101' })];
  await demo.putSaver(LEO, { ...getSaver(), plans, operations: [] });
  const { id } = SAVERS[LEO].individu;
  const programme = { idEnt: '501', frequence: 'Mensuelle', natureFiscale: 'COURT_TERME', montant: 450 };
  const ordres = [
    { url: '/api/individu/rachatsProgrammes/programmes', data: programme },
    changer(plans[0].avoirs[0].nbParts, quand(900)),
  ];
  for (const { url, data } of ordres) await commander(page, demo, url, { idInd: id, idUser: id, ...data });
  await logIn(page, LEO);
  const ligne = 'Retrait régulier 450,00 € Demande enregistrée Attend la fin de votre changement de fonds';
  await expect.poll(() => lire(page)).toContain(ligne);
  await page.goto('/#/profil/operations');
  await expect(page.getByText('Après votre changement de fonds')).toBeVisible();
  await expect(page.getByText('Fin prévue')).toHaveCount(0);
  await expectReadable(page);
});

it('who moves all of it to another fund has not asked to take it out: an event leads to what can be done', async ({
  page,
  demo,
}) => {
  const plans = [pee('501', [avoir('104', 9000, dansAnnees(2))], { idDispositif: '9101' })];
  await demo.putSaver(LEO, { ...getSaver(), plans, operations: [], dettes: [] });
  const { id } = SAVERS[LEO].individu;
  const { url = '', data } = changer(plans[0].avoirs[0].nbParts);
  await commander(page, demo, url, { idInd: id, idUser: id, ...data });
  await logIn(page, LEO);
  await marier(page);
  const alerte = page.getByRole('alert').filter({ hasText: 'annulez ce changement' });
  await expect(alerte).toContainText(/9\s000,\d\d\s€ changent de fonds/);
  await expectReadable(page);

  await page.getByRole('button', { name: /^Changement de fonds/ }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Annuler cette opération' }).click();
  await page.getByRole('button', { name: "Oui, annuler l'opération" }).click();
  await expect(alerte).toHaveCount(0);
  await page.getByRole('button', { name: 'Voir ce que je peux retirer' }).click();
  await expect(page).toHaveURL(/avoirs-eligibles$/);
  await expect(page.getByText('changent de fonds')).toHaveCount(0);
});

it('from the day of its price on, an order says that it can be taken back no more', async ({ page, demo }) => {
  const plans = [pee('501', [avoir('104', 9000, dansAnnees(2))], { idDispositif: '9101' })];
  await demo.putSaver(LEO, { ...getSaver(), plans, operations: [], dettes: [] });
  const { id } = SAVERS[LEO].individu;
  const { url = '', data } = changer(plans[0].avoirs[0].nbParts);
  await commander(page, demo, url, { idInd: id, idUser: id, ...data });
  const dialog = page.getByRole('dialog');
  const tropTard = dialog.getByText('Vous ne pouvez plus annuler cette demande.');
  const ouvrir = async () => {
    await logIn(page, LEO);
    await page.getByRole('button', { name: /^Changement de fonds/ }).click();
  };
  await ouvrir();
  await expect(dialog.getByRole('button', { name: 'Annuler cette opération' })).toBeVisible();
  await expect(tropTard).toHaveCount(0);
  await demo.jour({ jour: joursOuvresApres(jour(), 1) });
  await ouvrir();
  await expect(tropTard).toBeVisible();
});
