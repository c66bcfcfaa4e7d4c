import { afterEach, expect, test, vi } from 'vitest';
import type { Operation, Reglement } from '../src/app/core/operation/operation.model.ts';
import type { DemandeRachat } from '../src/app/core/rachat/rachat.model.ts';
import type { ModeReglement } from '../src/app/core/versement/versement.service.ts';
import { blocageOf } from './argent/blocage.ts';
import { FONDS, prochaineVl } from './argent/fonds.ts';
import { getAttente } from './argent/moyens-paiement.ts';
import { avoir, montantOf, somme, valeurOf } from './argent/portefeuille.ts';
import {
  jour,
  jourDansMois,
  jourReel,
  joursOuvresApres,
  minuit,
  ouvrable,
  prochainDuMois,
  setAvance,
} from './commun/jours.ts';
import type { Plan, Saver } from './commun/saver.ts';
import { repondreBulletin, repondreEcheance } from './lettres/reponses-bulletins.ts';
import { partir } from './ordres/jours-ordre.ts';
import { annuler, avecVendu, operationOf, Ordre } from './ordres/ordres.ts';
import { racheter } from './ordres/rachats.ts';
import { enregistrerVersementPer, initier } from './ordres/versements-per.ts';
import { enregistrerVersement } from './ordres/versements.ts';
import { DEBLOCAGES } from './reglages/referentiel.ts';
import { SAVERS } from './savers/index.ts';
import { echeance } from './savers/leo.ts';
import { attendre, passer, passerJusqua } from './vie.testing.ts';

/** What January adds has tests of its own. */
vi.mock('./ordres/fin-annee.ts', async (load) => ({ ...(await load<object>()), arreterComptes: () => undefined }));

const LEO = '92345678';

afterEach(() => setAvance(0));

test.each(Object.keys(SAVERS))('half a year passes for %s, and all that was asked for comes to its end', (login) => {
  const saver = structuredClone(SAVERS[login]);
  const { operations = [] } = saver;
  passer(saver, 183);
  const restantes = operations.filter(({ statut }) => !['CPTA', 'OK', 'ANNULE'].includes(statut));
  // Its papers never come.
  expect(restantes.filter(({ idOpeInd }) => !idOpeInd.includes('RACH-JUSTIF'))).toEqual([]);
  const etudiees = saver.demandes?.filter(({ flagUpload, statut }) => flagUpload || statut === 'A_TRAITER');
  expect(etudiees ?? []).toEqual([]);
  expect(saver.plans.flatMap(({ avoirs }) => avoirs).filter(({ nbParts }) => !(nbParts > 0))).toEqual([]);
});

test('a message is answered with a way to book a call, which is over the day after it; a day takes its own questionnaires', () => {
  const saver = structuredClone(SAVERS[LEO]);
  saver.individu.nbPcoMifDateDuJour = 5;
  saver.courrier = [
    {
      activityid: '1',
      boite: 'SMB_VEK',
      dossier: 'sent',
      createdate: `${jour()} 10:00:00`,
      isRead: true,
      fromemailaddress: '',
      toemailaddress: '',
    },
  ];
  passerJusqua(saver, () => saver.courrier!.length > 1);
  expect(saver.individu.nbPcoMifDateDuJour).toBe(0);
  const [, id] = /#\/rendez-vous\/([\w-]+)/.exec(saver.courrier[0].htmlcontent!)!;
  const rendezVous = saver.rendezVous![id];
  expect(rendezVous.sousStatut).toBe('LIEN_ENVOYE');
  Object.assign(rendezVous, { sousStatut: 'EN_ATTENTE', jourRdv: minuit(jour(1)) });
  passer(saver);
  expect(rendezVous.sousStatut).toBe('EN_ATTENTE');
  passer(saver);
  expect(rendezVous.sousStatut).toBe('TERMINE');
});

test('a subscription is paid for another year, and ends where it was stopped or paid by card', () => {
  const saver = structuredClone(SAVERS[LEO]);
  const fin = jour(1);
  const paye = { statut: true, dateFinPeriode: minuit(fin) };
  const arretee = { ...paye, nomProduit: 'ABONNEMENT-BRI-ANALYSE', libelleStatut: 'DESABONNE' } as const;
  const debitee = { ...arretee, libelleStatut: 'ABONNE' } as const;
  const parCarte = { ...debitee, nomProduit: 'ABONNEMENT-BRI-VERIFICATION' } as const;
  saver.abonnements = [{ ...arretee }, { ...debitee }, { ...parCarte }];
  passer(saver);
  expect(saver.abonnements).toEqual([arretee, debitee, parCarte]);
  passer(saver);
  expect(saver.abonnements).toEqual([
    { ...arretee, statut: false },
    { ...debitee, dateFinPeriode: minuit(jourDansMois(12, fin)) },
    { ...parCarte, statut: false, libelleStatut: 'DESABONNE' },
  ]);
});

test.each([
  [{ fiscalIndividu: { idPco: '1' } }, true],
  [{ etatCivil: {} }, false],
])('%j is checked: only birth data let held money go, on a day on which banks are open', (activite, isParti) => {
  for (let avance = 0; avance < 7; avance++) {
    setAvance(avance);
    const saver = structuredClone(SAVERS['71234568']);
    const reglement: Reglement = { type: 'VIROUT', iso: 'FR76', bban: '30006', nomBeneficiaire: '' };
    const du = { idOpeInd: 'R', type: 'RACH_AE', statut: 'CPTA', datePrevReglementFCP: minuit(jour()) } as Operation;
    saver.operations = [{ ...du, reglements: [reglement] }];
    saver.demandes = [{ id: 'N', statut: 'INIT', activites: [activite], avant: {}, completeLe: jour() }];
    for (let passes = 0; passes < 10; passes++) {
      passer(saver, 1);
      // Between the two it would be told as received.
      expect(!!reglement.dateEmission).toBe(!!saver.individu.flagOfacValide);
    }
    expect(saver.demandes).toEqual([]);
    const paye = reglement.dateEmission?.slice(0, 10);
    expect(!!paye).toBe(isParti);
    if (paye) expect(paye).toBe(ouvrable(paye));
  }
});

test.each([true, false])(
  'who has retired can take it out, also what is being moved (open from the beginning: %s)',
  (isTenu) => {
    const saver = structuredClone(SAVERS[LEO]);
    const plan = saver.plans.find(({ codeRegroupement }) => codeRegroupement === 'ER')!;
    const { idDispositif } = plan;
    const [{ idFonds, nbParts }] = plan.avoirs;
    plan.modeGestionDispositif = 'LIBRE';
    plan.avoirs = [avoir(idFonds, 100), { idFonds, nbParts, echeance: '2100-01-01' }];
    const ordre = new Ordre(saver);
    const vendus = ordre.vendre({ idDispositif, idFonds, nbParts: 5, avoirs: 'INDISPO' });
    ordre.replacer(idDispositif, vendus, { '101': 1 });
    const operation = ordre.enregistrer({ type: 'ARB', codeLibelleComm: 'ARB' });
    if (isTenu) delete saver.ordres;
    saver.demandes = [{ id: 'R', statut: 'INIT', activites: [{ dateRetraite: {} }], completeLe: jour(-30) }];
    const avant = valeurOf(plan.avoirs);
    attendre(saver, operation, 'CPTA');
    expect([saver.individu.flagRetraiteJustifiee, saver.demandes]).toEqual([true, []]);
    expect(saver.evenements?.map(({ codeProduit }) => codeProduit)).toContain('EVT-IND-MAJ-RETRAITE');
    expect(plan.avoirs.map((tenu) => [tenu.idFonds, tenu.echeance])).toEqual([
      [idFonds, undefined],
      ['101', undefined],
    ]);
    expect(valeurOf(plan.avoirs) / avant).toBeCloseTo(1, 1);
    const [{ dateEcheance = '' }] = operation.instructions!;
    expect(dateEcheance < operation.dateDeLaDemande!).toBe(true);
  },
);

test('a contract that is paid out as an income stays, empty, and takes no order: what was to come ends', () => {
  const saver = structuredClone(SAVERS['83456712']);
  const contrat = saver.plans.find(({ idContratPER }) => idContratPER)!;
  const echeancier = { codePeriodicite: 'Mensuelle', jourPrelevement: 15 } as const;
  const versement = { montantVersement: 100, codeTypeVersement: 'VVP', typeReglement: 'PRELEV', echeancier } as const;
  saver.operationsPer = [];
  enregistrerVersementPer(saver, contrat, versement);
  const activites = [{ codeSousMotif: 'RENT' }];
  const rente = { periodicite: 'T', isReversible: false };
  const avant = valeurOf(contrat.avoirs);
  saver.demandes = [
    { id: 'R', statut: 'INIT', activites, idContrat: contrat.idContratPER, rente, completeLe: jour(-30) },
  ];
  const idsTenus = () => saver.plans.filter(({ avoirs }) => avoirs.length).map(({ idDispositif }) => idDispositif);
  const restent = idsTenus().filter((id) => id !== contrat.idDispositif);
  passer(saver, 5);
  // The home tells the amount, and how to refuse it, until the day before the first one.
  expect(saver.alertes?.map(({ title }) => title)).toEqual([expect.stringMatching(/^Votre rente : .*€ par trimestre/)]);
  passerJusqua(saver, () => jour() === contrat.dateRente);
  expect(saver.alertes).toEqual([]);
  passer(saver, 30);
  expect([idsTenus(), saver.demandes]).toEqual([restent, []]);
  expect(saver.operationsPer.map((operation) => operation.versement?.codeStatutDemande)).toEqual(['ANNULE']);
  expect([saver.plans.includes(contrat), saver.individu.estIndividuRentier]).toEqual([true, true]);
  const cle = { contrat: contrat.idContratPER!, affilie: contrat.numeroAffilieRetraite! };
  expect(() => initier(saver, cle)).toThrow('Contrat inconnu');
  // A letter says how much, and from when on.
  const lettre = saver.evenements!.find(({ codeProduit }) => codeProduit === 'EVT-PER-RENTE-TRIMESTRIELLE')!;
  const { MT_RENTE, DT_RENTE } = JSON.parse(lettre.data!);
  expect(MT_RENTE / avant).toBeCloseTo(0.01, 3);
  expect([DT_RENTE, DT_RENTE > lettre.creDate.slice(0, 10)]).toEqual([contrat.dateRente, true]);
  expect(saver.documents![lettre.idRU!]).toContain(contrat.numeroContratPER);
});

test.each([
  ['PER_INVALIDITE', ['CO', 'VVDF'], false],
  ['PER_RESIDENCE_PRINCIPALE', ['VVDF'], true],
  // Its gains are taxed.
  ['PER_RESIDENCE_PRINCIPALE', ['VVNDF'], true],
])('%s frees the pockets %j of a contract: a letter tells it, less levies', (codeSsMotif, liberees, isImpose) => {
  const saver = structuredClone(SAVERS['23456781']);
  saver.plans.find(({ naturePoche }) => naturePoche === 'VVDF')!.naturePoche = liberees.at(-1);
  const activites = [{ rachat: { idOi: '', idSsMotif: '1', codeSsMotif, dateDemande: minuit(jour()) } }];
  saver.demandes = [{ id: 'R', statut: 'INIT', activites, idContrat: '7001', completeLe: jour(-30) }];
  const brut = valeurOf(
    saver.plans.filter(({ naturePoche }) => liberees.includes(naturePoche!)).flatMap(({ avoirs }) => avoirs),
  );
  passer(saver, 7);
  const vides = saver.plans.filter(({ avoirs }) => !avoirs.length).map(({ naturePoche }) => naturePoche);
  expect([vides, saver.demandes]).toEqual([liberees, []]);
  const lettre = saver.evenements!.find(({ codeProduit }) => codeProduit === 'EVT-PER-RACHAT-ACCEPTE')!;
  const { MT_NET } = JSON.parse(lettre.data!);
  expect(MT_NET).toBeLessThan(brut * 1.02);
  expect(MT_NET).toBeGreaterThan(brut * 0.9);
  // News on the home, until the money has arrived.
  passer(saver, 14);
  expect(saver.alertes ?? []).toEqual([]);
  // What is taxed with the income has its statement.
  passer(saver, 370);
  expect(Object.keys(saver.documents!).some((id) => id.startsWith('IFU'))).toBe(isImpose);
});

test('a later debit of a regular payment places what was told, and names itself: nobody has sent it in', () => {
  const saver = structuredClone(SAVERS['71234568']);
  const { vvpInstruction = [] } = saver.versementsProgrammes![0];
  const { iban } = saver.individu.ibanDto!.find(({ flux }) => flux === 'PREL')!;
  Object.assign(saver, { operations: [], rachatsProgrammes: [] });
  passer(saver, 16);
  const [{ codeLibelleComm, canalValidation, reglements, instructions = [] }] = saver.operations!;
  expect([codeLibelleComm, canalValidation]).toEqual(['VV_PROG', undefined]);
  const places = instructions.map(({ montantNet }) => montantNet);
  expect(places).toEqual(vvpInstruction.map(({ montantNet }) => montantNet));
  expect(reglements).toMatchObject([{ particularite: 'INDIV', iso: iban.slice(0, 4), bban: iban.slice(4) }]);
});

test('regular payments that were there from the beginning keep their day of the month', () => {
  const saver = structuredClone(SAVERS['71234568']);
  Object.assign(saver, { operations: [], rachatsProgrammes: [] });
  const [programme] = saver.versementsProgrammes!;
  const lire = () => programme.dateProchainInvestissement.slice(0, 10);
  const premier = lire();
  for (let mois = 1; mois <= 12; mois++) {
    expect(lire()).toBe(ouvrable(jourDansMois(mois - 1, premier)));
    const avant = lire();
    passerJusqua(saver, () => lire() !== avant);
  }
});

test('customer service answers a message after two working days, and once', () => {
  const saver = structuredClone(SAVERS[LEO]);
  const message = { activityid: 'M', boite: 'SMB_VEK', subject: 'Mon retrait', createdate: jour() } as const;
  saver.courrier = [{ ...message, dossier: 'sent', isRead: true, fromemailaddress: '', toemailaddress: '' }];
  const reponses = () => saver.courrier!.filter(({ dossier, subject }) => dossier === 'received' && subject);
  const attendu = joursOuvresApres(jour(), 2);
  passerJusqua(saver, () => !!reponses().length);
  expect(jour()).toBe(attendu);
  passer(saver, 7);
  expect(reponses()).toMatchObject([{ subject: 'Mon retrait', isRead: false }]);
});

test('a regular withdrawal waits while the account is under opposition', () => {
  const saver = structuredClone(SAVERS['92345678']);
  saver.individu.oppositionIndividu = 'O';
  passer(saver, 60);
  expect(saver.operations?.filter(({ type }) => type.startsWith('RACH')) ?? []).toEqual([]);
  saver.individu.oppositionIndividu = undefined;
  // Each week has a day on which banks are open.
  passer(saver, 7);
  expect(saver.operations?.some(({ type }) => type.startsWith('RACH'))).toBe(true);
});

test('savings that fall due are paid out once no opposition holds the account', () => {
  const saver = structuredClone(SAVERS[LEO]);
  saver.individu.oppositionIndividu = 'O';
  const echeance = saver.operations!.find(({ idOpeInd }) => idOpeInd === 'L-ECH')!;
  echeance.operationCollective!.optionDefautEcheanceLegale = 'REMB';
  const isParti = () => !!echeance.reglements?.some(({ dateEmission }) => dateEmission);
  attendre(saver, echeance, 'CPTA');
  passer(saver, 14);
  expect(isParti()).toBe(false);
  saver.individu.oppositionRachatAutorise = true;
  passer(saver, 7);
  expect(isParti()).toBe(true);
});

/** Some 242 € after levies, until the price moves. */
function retirer(saver: Saver, demande: Partial<DemandeRachat> = {}): Operation {
  const vente = { idFonds: '101', nbParts: 10 };
  const fonds = { ...vente, idDispositif: '8201', idEnt: '501', montant: montantOf(vente) };
  const instructions = [{ ...fonds, avoirs: 'DISPO' as const }];
  return racheter(saver, { type: 'PARTIEL', avoirs: 'DISPO', instructions, ...demande })[0];
}
const devoir = (montant: number) => [{ nomCreancier: 'Trésor public', montant }];

test.each([240, 242.7, 242.72, 500])(
  'a debt of %d € takes what a withdrawal brings once the price has moved, and the saver the rest',
  (du) => {
    for (const avance of [0, 4, 8]) {
      setAvance(avance);
      // A regular withdrawal would pay some of it.
      const saver = { ...structuredClone(SAVERS[LEO]), dettes: devoir(du), rachatsProgrammes: [] };
      const { montantNet = 0, reglements = [] } = attendre(saver, retirer(saver), 'CPTA');
      const paye = Math.min(du, montantNet);
      expect(reglements.map(({ type, montant }) => [type, montant])).toEqual([
        ['CREANCE', paye],
        ...(paye < montantNet ? [['VIROUT', somme([montantNet, -paye])]] : []),
      ]);
      expect(somme(saver.dettes.map(({ montant }) => montant))).toBe(somme([du, -paye]));
    }
  },
);

test.each([
  [0.0406, 0],
  [1, 82.7],
  [1, 500],
])(
  '%d parts, of which creditors get %d €: whatever the price does, a cheque is charged only where one is sent',
  (nbParts, du) => {
    for (let avance = 0; avance < 10; avance++) {
      setAvance(avance);
      const saver = { ...structuredClone(SAVERS[LEO]), dettes: du ? devoir(du) : [], rachatsProgrammes: [] };
      saver.plans[0].avoirs = [{ idFonds: '104', nbParts }];
      const vente = { idDispositif: '8201', idEnt: '501', idFonds: '104', nbParts, avoirs: 'DISPO' as const };
      const instructions = [{ ...vente, montant: montantOf(vente) }];
      const [{ idOpeInd }] = racheter(saver, { type: 'TOTAL', avoirs: 'DISPO', instructions, typePaiement: 'CHQOUT' });
      passerJusqua(saver, () => {
        const { statut, montantNet, montantNetEstime, frais = [], reglements = [] } = operationOf(saver, idOpeInd);
        const montants = reglements.map(({ montant = 0 }) => montant);
        expect(montants.filter((montant) => montant <= 0)).toEqual([]);
        expect(somme(montants)).toBe(montantNet ?? montantNetEstime);
        if (frais.some(({ nomProduit }) => nomProduit === 'CHEQUE')) expect(reglements.at(-1)?.type).toBe('CHQOUT');
        return statut === 'CPTA';
      });
    }
  },
);

test.each([
  [500, true],
  [40, false],
])("for a home, of which a debt of %d € comes first, it is paid without the notary's account: %s", (du, isPaye) => {
  const saver = { ...structuredClone(SAVERS[LEO]), dettes: devoir(du), rachatsProgrammes: [] };
  const { idSousMotif } = DEBLOCAGES.find((cas) => cas.codeSousMotif === 'HA_RESIDENCE_PRINCIPALE')!;
  const date = jour().split('-').reverse().join('/');
  const operation = retirer(saver, { avoirs: 'INDISPO', idSousMotif, dateMotif: date, modeReglement: 'NOTAIRE' });
  attendre(saver, operation, 'CPTA');
  passer(saver, 10);
  const { reglements = [] } = operationOf(saver, operation.idOpeInd);
  expect(reglements.map(({ dateEmission }) => !!dateEmission)).toEqual(isPaye ? [true] : [false, false]);
});

test('a withdrawal that is cancelled is told with what would have arrived, and its debt is owed again', () => {
  const saver = { ...structuredClone(SAVERS[LEO]), dettes: devoir(40) };
  const operation = retirer(saver);
  annuler(saver, operation);
  expect(JSON.parse(saver.evenements![0].data!)).toEqual({ MT_NET: somme([operation.montantNetEstime!, -40]) });
  expect(saver.dettes).toEqual(devoir(40));
});

const verser = (saver: Saver, typeReglement: ModeReglement) => {
  const { idDispositif, idEntreprise: idEnt } = saver.plans[0];
  const instructions = [{ idDispositif, idEnt, idFonds: '101', valeur: 100 }];
  return enregistrerVersement(saver, { montant: 100, instructions, idEnt, typeReglement }, false);
};

test.each<[string, (saver: Saver) => Operation]>([
  ['a withdrawal', (saver) => retirer(saver)],
  ['a payment by cheque', (saver) => verser(saver, 'CHQIN')],
  ['a payment by direct debit', (saver) => verser(saver, 'PRELEV')],
])('%s can be taken back until the eve of its first price', (_, ordonner) => {
  const saver = structuredClone(SAVERS[LEO]);
  const { idOpeInd } = ordonner(saver);
  passerJusqua(saver, () => !operationOf(saver, idOpeInd).operationAnnulable);
  const prix = operationOf(saver, idOpeInd).instructions!.map(({ dateVlExecution = '' }) =>
    dateVlExecution.slice(0, 10),
  );
  expect(prix.sort()[0]).toBe(jour());
});

test.each([
  ['its cheque that has come is sent back', 'CHQIN', 'VALIDE', ['CHQIN', 'CHQOUT'], { MT_NET: 100 }],
  ['its cheque that is awaited is not', 'CHQIN', 'FIN_SAISIE', ['CHQIN'], undefined],
  ['the card that has paid gets it back', 'CBQIN', 'VALIDE', ['CBQIN', 'CBQOUT'], { MT_NET: 100 }],
] as const)('a payment is cancelled: %s', (_, moyen, statut, types, raconte) => {
  const saver = structuredClone(SAVERS[LEO]);
  const ordre = verser(saver, moyen);
  if (statut === 'VALIDE' && getAttente(moyen)?.isEnLigne) partir(saver, ordre);
  const operation = attendre(saver, ordre, statut);
  annuler(saver, operation);
  passer(saver, 10);
  const { reglements = [] } = operationOf(saver, operation.idOpeInd);
  expect(reglements.map(({ type }) => type)).toEqual(types);
  expect(reglements.filter(({ dateEmission }) => dateEmission)).toHaveLength(types.length - 1);
  const rendu = saver.evenements!.find(({ codeProduit }) => codeProduit === 'EVT-OPE-SOUS-REMBOURSEMENT');
  expect(rendu && JSON.parse(rendu.data!)).toEqual(raconte);
});

const compte = (iban: string) => [{ id: 'V', flux: 'VIR' as const, iban, codeBic: '', statut: 'Actif' }];

test.each([
  ['is done', 'FR76NOUVEAU'],
  ['goes on', 'FR76ANCIEN'],
  ['goes on, and it is the first one', undefined],
])('money goes to the account that is valid on the day of the transfer: its change %s', (_, attendu) => {
  const saver = structuredClone(SAVERS[LEO]);
  saver.individu.ibanDto = compte('FR76NOUVEAU');
  const avant = { ibanDto: attendu === 'FR76ANCIEN' ? compte(attendu) : [] };
  saver.demandes = [{ id: 'N', statut: 'ATT_PJ', activites: [{ ibanVirement: {} }], avant }];
  const operation = retirer(saver);
  if (attendu === 'FR76NOUVEAU') saver.demandes = [];
  const [{ iso, bban }] = attendre(saver, operation, 'CPTA').reglements!;
  passer(saver, 10);
  const [paye] = saver.operations!.find(({ idOpeInd }) => idOpeInd === operation.idOpeInd)!.reglements!;
  expect([iso, bban, paye.iso && `${paye.iso}${paye.bban}`]).toEqual([undefined, undefined, attendu]);
  expect(!!paye.dateEmission).toBe(!!attendu);
});

test('the journal tells of a change of the record once its papers are read', () => {
  const saver = structuredClone(SAVERS[LEO]);
  const activites = [{ piecesJustif: [], ibanVirement: {} }];
  saver.demandes = [{ id: 'N', statut: 'A_TRAITER', avant: {}, completeLe: jour(), activites }];
  saver.individu.ibanDto = compte('FR142004101005M02606');
  const racontes = () =>
    saver.evenements!.flatMap(({ codeProduit, data = '{}' }) =>
      codeProduit === 'EVT-IND-MAJ-COMPTE-VIR-IBAN' ? JSON.parse(data).IBAN : [],
    );
  passer(saver, 1);
  expect(racontes()).toEqual([]);
  passer(saver, 10);
  expect(racontes()).toEqual(['FR14\u00a0••••\u00a02606']);
});

test.each(['RETRAITE', 'RETRAITE_VVDF', 'RETRAITE_HVVDF', 'COURT_TERME'])(
  'a regular withdrawal of %s sells nothing else',
  (natureFiscale) => {
    const saver = structuredClone(SAVERS['81234567']);
    const poches = [undefined, 'VVDF', 'VVNDF'].map((naturePoche, i) => ({
      ...saver.plans[0],
      idDispositif: `P${i}`,
      naturePoche,
      typeDispositif: naturePoche ? 'PERCO' : 'PEE',
      avoirs: [{ idFonds: '101', nbParts: 100 }],
    }));
    const programme = { idEnt: saver.plans[0].idEntreprise, montant: 300, montantRestant: 900, frequence: 'Mensuelle' };
    const du = { ...programme, id: 'R', natureFiscale, dateProchaineExecution: minuit(jour()) };
    Object.assign(saver, { plans: poches, operations: [], rachatsProgrammes: [du] });
    passer(saver, 5);
    const vendus = saver.operations!.flatMap(({ instructions = [] }) => instructions.map((i) => i.idDispositif));
    // Its name says where it comes from: nobody has sent it in.
    expect(saver.operations![0].codeLibelleComm).toBe('RACH_PROG');
    expect(saver.operations![0].canalValidation).toBeUndefined();
    const attendus = { RETRAITE: ['P1', 'P2'], RETRAITE_VVDF: ['P1'], RETRAITE_HVVDF: ['P2'], COURT_TERME: ['P0'] };
    expect([...new Set(vendus)]).toEqual(attendus[natureFiscale as keyof typeof attendus]);
  },
);

test('a withdrawal that is worth less than a cent ends in the journal too', () => {
  const saver = structuredClone(SAVERS['81234567']);
  const [plan] = saver.plans;
  const vente = { idFonds: '101', nbParts: 0.0001 };
  Object.assign(saver, { plans: [{ ...plan, avoirs: [vente] }], rachatsProgrammes: [] });
  const instruction = { ...vente, idDispositif: plan.idDispositif, idEnt: plan.idEntreprise, montant: 0 };
  const { idOpeInd } = retirer(saver, { instructions: [{ ...instruction, avoirs: 'DISPO' }] });
  passer(saver, 10);
  const racontes = saver.evenements?.filter((evenement) => evenement.idEntiteDeclenchement === idOpeInd);
  expect(racontes?.map(({ codeProduit }) => codeProduit)).toEqual([
    'EVT-OPE-RACH_AE-COMPTA',
    'EVT-OPE-RACH_AE-DEMANDE',
  ]);
});

test('a regular withdrawal asks no fund for more than it holds', () => {
  const saver = structuredClone(SAVERS['81234567']);
  const avoirs = [...['101', '102', '103', '104', '105'].map((id) => avoir(id, 10)), { idFonds: '109', nbParts: 0.01 }];
  const programme = { id: 'R', idEnt: saver.plans[0].idEntreprise, natureFiscale: 'COURT_TERME', montant: 10.02 };
  const du = { ...programme, montantRestant: 50, frequence: 'Mensuelle', dateProchaineExecution: minuit(jour()) };
  Object.assign(saver, { plans: [{ ...saver.plans[0], avoirs }], operations: [], rachatsProgrammes: [du] });
  passer(saver, 5);
  expect(saver.operations![0].montantBrut).toBeCloseTo(10, 0);
});

test.each([
  [100, 'goes on after a month in which all of that changes funds', [900, 600]],
  [0.001, 'ends, though these cents change funds', [undefined]],
])('a regular withdrawal from %s parts %s', (nbParts, _, attendus) => {
  const saver = structuredClone(SAVERS['81234567']);
  const [plan] = saver.plans;
  Object.assign(saver, { plans: [{ ...plan, typeDispositif: 'PEE', avoirs: [{ idFonds: '101', nbParts }] }] });
  saver.operations = [];
  const { idDispositif, idEntreprise: idEnt } = plan;
  const ordre = new Ordre(saver);
  const vendus = ordre.vendre({ idDispositif, idFonds: '101', nbParts });
  ordre.replacer(idDispositif, vendus, { '102': 1 });
  ordre.enregistrer({ type: 'ARB', codeLibelleComm: 'ARB' });
  const programme = { id: 'R', idEnt, montant: 300, montantRestant: 900, frequence: 'Mensuelle' as const };
  const du = {
    ...programme,
    nombreOccurrencesDemande: 3,
    natureFiscale: 'COURT_TERME',
    dateProchaineExecution: minuit(joursOuvresApres(jour(), 3)),
  };
  Object.assign(saver, { rachatsProgrammes: [du] });
  const restants = attendus.map(() => {
    const jourSuivant = () => saver.rachatsProgrammes?.at(0)?.dateProchaineExecution;
    const avant = jourSuivant();
    passerJusqua(saver, () => jourSuivant() !== avant);
    return saver.rachatsProgrammes?.at(0)?.montantRestant;
  });
  expect(restants).toEqual(attendus);
});

test.each(['101', '105'])(
  'until nothing is left of fund %s: prices leave neither a part, nor a payment of cents',
  (idFonds) => {
    const saver = structuredClone(SAVERS['81234567']);
    const [plan] = saver.plans;
    const programme = { id: 'R', idEnt: plan.idEntreprise, montant: 300, montantRestant: 1200, frequence: 'Mensuelle' };
    const du = { ...programme, natureFiscale: 'COURT_TERME', dateProchaineExecution: minuit(jour()) };
    Object.assign(saver, {
      plans: [{ ...plan, avoirs: [avoir(idFonds, 1200.08)] }],
      operations: [],
      evenements: [],
      rachatsProgrammes: [du],
    });
    passer(saver, 200);
    expect(saver.plans[0].avoirs).toEqual([]);
    expect(saver.rachatsProgrammes).toEqual([]);
    const payes = saver.operations!.map(({ montantBrut = 0 }) => montantBrut);
    expect(Math.min(...payes)).toBeGreaterThan(5);
    expect(saver.evenements!.filter(({ codeProduit }) => codeProduit === 'EVT-IND-RACH-PROG-FIN')).toHaveLength(1);
  },
);

test('of money that falls due, what is paid out leaves on the day that was told with the answer', () => {
  const saver = structuredClone(SAVERS[LEO]);
  const lettre = operationOf(saver, 'L-ECH');
  const idOf = (usage: string) => lettre.instructions!.find(({ type }) => type === usage)!.idInstruction;
  const instructions = ['ARB', 'RACH_TIT'].map((usage) => ({ idInstruction: idOf(usage), pourcentage: 50 }));
  repondreEcheance(saver, 'L-ECH', { instructions, pourcentageDefaut: 0 });
  const { datePrevReglementFCP, datePrevComptaFCP } = lettre;
  const { dateComptabilisation = '', reglements } = attendre(saver, lettre, 'CPTA');
  expect(reglements![0].dateEmission).toBe(datePrevReglementFCP);
  expect(datePrevReglementFCP! < dateComptabilisation).toBe(true);
  expect(dateComptabilisation).toBe(datePrevComptaFCP);
  const { nombrePartsArbitres, nombrePartsReglees, specifiqueEcheanceLegale } = lettre;
  const moitie = specifiqueEcheanceLegale!.nbPartsSource / 2;
  for (const parts of [nombrePartsArbitres, nombrePartsReglees]) expect(parts).toBeCloseTo(moitie, 1);
});

test('savings that fall due and are locked again stay in the past of their plan', () => {
  const saver = structuredClone(SAVERS[LEO]);
  const lettre = operationOf(saver, 'L-ECH');
  saver.operations = [lettre];
  saver.versementsProgrammes = [];
  const { idInstruction } = lettre.instructions!.find(({ type }) => type === 'REINV')!;
  repondreEcheance(saver, 'L-ECH', { instructions: [{ idInstruction, pourcentage: 100 }], pourcentageDefaut: 0 });
  const valeur = (plans: readonly Plan[]) => somme(plans.map(({ avoirs }) => valeurOf(avoirs)));
  const avant = valeur(saver.plans);
  const parts: number[] = [];
  while (lettre.statut !== 'CPTA') {
    passer(saver);
    parts.push(valeur(saver.plans) / avant);
    expect(valeur(saver.plans.map((plan) => avecVendu(saver, plan))) / avant).toBeCloseTo(1, 1);
  }
  expect(Math.min(...parts)).toBeLessThan(0.9);
});

test.each([0, 1, 2])('what is sold first is worth nothing, and the rest is still placed (in %i days)', (dans) => {
  setAvance(dans);
  const saver = structuredClone(SAVERS['12345678']);
  const [plan] = saver.plans;
  const { idDispositif } = plan;
  // The second one has a price on Fridays only.
  plan.avoirs = [{ idFonds: '101', nbParts: 0.0001 }, avoir('106', 900)];
  const ordre = new Ordre(saver);
  const vendus = plan.avoirs.flatMap((un) => ordre.vendre({ idDispositif, ...un }));
  ordre.replacer(idDispositif, vendus, { 102: 1 });
  attendre(saver, ordre.enregistrer({ type: 'ARB', codeLibelleComm: 'ARB' }), 'CPTA');
  expect(valeurOf(plan.avoirs)).toBeGreaterThan(800);
});

test('money that falls due and is left where it is has no days, and is over after the deadline', () => {
  const saver = structuredClone(SAVERS[LEO]);
  const plans = structuredClone(saver.plans);
  const lettre = operationOf(saver, 'L-ECH');
  Object.assign(saver, { operations: [lettre], rachatsProgrammes: [], versementsProgrammes: [] });
  repondreEcheance(saver, 'L-ECH', { instructions: [], pourcentageDefaut: 100 });
  expect(lettre.datePrevComptaFCP).toBeUndefined();
  attendre(saver, lettre, 'OK');
  expect(saver.plans).toEqual(plans);
});

test.each([
  ['another one', 300],
  ['no other one', undefined],
])(
  'a bonus counts in the year in which it is placed, what is paid out of it once that has left: after %s',
  (_, avant) => {
    const saver = structuredClone(SAVERS[LEO]);
    saver.emplois[0].contributionsEntrepriseModel = avant
      ? { montantNetInvesti: avant, montantNetPercu: 0 }
      : undefined;
    const lettre = operationOf(saver, 'L-INT');
    repondreBulletin(saver, 'L-INT', {
      reglement: { type: 'VIROUT', montant: 400 },
      instructions: [{ idDispositif: '8201', idFonds: '101', valeur: 600 }],
    });
    const { dateComptabilisation = '' } = attendre(saver, lettre, 'CPTA');
    const employeur = saver.emplois[0].contributionsEntrepriseModel!;
    const isMemeAnnee = dateComptabilisation.slice(0, 4) === jourReel().slice(0, 4);
    expect(employeur).toEqual({ montantNetInvesti: somme([isMemeAnnee ? avant : 0, 600]), montantNetPercu: 0 });
    passerJusqua(saver, () => !!lettre.reglements![0].dateEmission);
    expect(employeur.montantNetPercu).toBe(400);
  },
);

test('new money is locked from the day of its price on, also where that is in the next year', () => {
  const reel = new Date(jour()).getTime();
  const dernier = `${jour().slice(0, 4)}-12-31`;
  setAvance(Math.round((Date.parse(dernier) - reel) / 86_400_000));
  const saver = structuredClone(SAVERS[LEO]);
  saver.versementsProgrammes = [];
  const instructions = [{ idDispositif: '8201', idFonds: '105', valeur: 100 }];
  const operation = enregistrerVersement(
    saver,
    { montant: 100, instructions, idEnt: '501', typeReglement: 'CHQIN' },
    true,
  );
  // The order tells it from then on, and keeps to it, whatever its plan holds when the money comes.
  const dit = attendre(saver, operation, 'VALIDE').instructions![0].dateEcheance;
  saver.plans[0].avoirs = [];
  const { instructions: faites = [] } = attendre(saver, operation, 'CPTA');
  const place = saver.plans[0].avoirs.find(({ idFonds }) => idFonds === '105');
  expect(place?.echeance).toBe(`${Number(faites[0].dateVlReel!.slice(0, 4)) + 5}-06-01`);
  expect([dit, faites[0].dateEcheance]).toEqual([minuit(place!.echeance!), dit]);
  expect(faites[0].dateVlReel! > dernier).toBe(true);
});

test('money from another plan, which keeps its own day, changes nothing about the day on which new money is free', () => {
  const saver = structuredClone(SAVERS[LEO]);
  const [plan] = saver.plans;
  plan.avoirs = [avoir('105', 100, '2097-06-01'), avoir('101', 100, '2098-12-31')];
  expect(blocageOf(saver, plan, '2090-03-27')).toBe('2095-06-01');
});

test('a regular payment into a contract goes on, each time on its day', () => {
  const saver = structuredClone(SAVERS['83456712']);
  saver.operationsPer = [];
  saver.evenements = [];
  const plan = saver.plans.find(({ idContratPER }) => idContratPER)!;
  const echeancier = { codePeriodicite: 'Mensuelle', jourPrelevement: 15 } as const;
  const versement = { montantVersement: 100, codeTypeVersement: 'VVP', typeReglement: 'PRELEV', echeancier } as const;
  const { dateProchainInvestissement = '' } = enregistrerVersementPer(saver, plan, versement);
  const tenu = somme(plan.avoirs.map(montantOf));
  passer(saver, 100);
  const { operationsPer } = saver;
  expect(operationsPer.length).toBeGreaterThanOrEqual(3);
  const faites = operationsPer.filter((un) => un.versement?.codeStatutDemande === 'CPTA');
  expect(operationsPer.length - faites.length).toBeLessThanOrEqual(1);
  expect(somme(plan.avoirs.map(montantOf)) - tenu).toBeGreaterThan(95 * faites.length);
  // Only the first one has set them up.
  const dits = saver.evenements!.filter(({ codeProduit }) => codeProduit === 'EVT-PER-VVP-DEMANDE');
  expect(dits).toHaveLength(1);
  // Each of the later ones is asked for on the open day before its debit.
  const premier = dateProchainInvestissement.slice(0, 10);
  const debits = operationsPer.slice(0, -1).map(({ demandeLe = '' }) => joursOuvresApres(demandeLe, 1));
  expect(debits.reverse()).toEqual(debits.map((_, i) => prochainDuMois(15, jourDansMois(i, premier))));
});

test.each(Object.keys(SAVERS))('the first records of %s tell nothing that has still to happen', (login) => {
  const { operations = [], evenements = [] } = SAVERS[login];
  const jours = [
    ...operations.flatMap(({ dateDeLaDemande, dateComptabilisation }) => [dateDeLaDemande, dateComptabilisation]),
    ...evenements.map(({ creDate }) => creDate),
  ];
  expect(jours.filter((date) => date && date.slice(0, 10) > jour())).toEqual([]);
});

test.each(['83456712', LEO])('the first records of %s tell days on which prices are made, and keep them', (login) => {
  const saver = structuredClone(SAVERS[login]);
  const joursOf = ({ operations = [] }: Pick<Saver, 'operations'>) =>
    operations
      .filter(({ statut }) => statut !== 'ANNULE')
      .flatMap(({ idOpeInd, datePrevComptaFCP, datePrevReglementFCP, instructions = [] }) =>
        [
          datePrevComptaFCP,
          datePrevReglementFCP,
          ...instructions.flatMap(({ dateVlExecution, dateVlReel }) => [dateVlExecution, dateVlReel]),
        ].flatMap((date) => (date ? `${idOpeInd} ${date.slice(0, 10)}` : [])),
      );
  const dits = joursOf(saver);
  expect(dits.filter((dit) => ouvrable(dit.slice(-10)) !== dit.slice(-10))).toEqual([]);
  passer(saver, 40);
  expect(joursOf(saver)).toEqual(expect.arrayContaining(dits));
});

test('while only some funds are sold, a withdrawal is worth what its lines say', () => {
  const saver = structuredClone(SAVERS['65432178']);
  const [plan] = saver.plans;
  const { idDispositif, idEntreprise: idEnt } = plan;
  // One has a price each day, the other each week.
  plan.avoirs = [avoir('101', 1000), avoir('106', 1000)];
  passerJusqua(saver, () => prochaineVl('101').execution < prochaineVl('106').execution);
  const instructions = plan.avoirs.map(({ idFonds, nbParts }) => {
    const montant = montantOf({ idFonds, nbParts });
    return { idDispositif, idFonds, idEnt, nbParts, montant, avoirs: 'DISPO' as const };
  });
  const [operation] = racheter(saver, { type: 'PARTIEL', avoirs: 'DISPO', instructions });
  passerJusqua(saver, () => operation.instructions!.filter(({ dateVlReel }) => dateVlReel).length === 1);
  const { montantBrut, montantNetEstime, frais = [], reglements = [] } = operation;
  expect(montantBrut).toBe(somme(operation.instructions!.map(({ montantNet = 0 }) => montantNet)));
  expect(montantNetEstime).toBe(somme([montantBrut!, ...frais.map(({ montantTTC }) => -montantTTC)]));
  expect(somme(reglements.map(({ montant = 0 }) => montant))).toBe(montantNetEstime);
});

test('35791246: money waits until the account that he has just given is checked', () => {
  const saver = structuredClone(SAVERS['35791246']);
  const [{ idDispositif, idEntreprise: idEnt }] = saver.plans;
  const vente = { idDispositif, idEnt, idFonds: '101', nbParts: 10, avoirs: 'DISPO' as const };
  const operation = retirer(saver, { instructions: [{ ...vente, montant: montantOf(vente) }] });
  const estVerifie = () => !saver.demandes?.length;
  const paiements = Array.from({ length: 20 }, () => {
    passer(saver);
    const [{ dateEmission }] = operationOf(saver, operation.idOpeInd).reglements!;
    return [estVerifie(), !!dateEmission];
  });
  expect(paiements).not.toContainEqual([false, true]);
  expect(paiements.at(-1)).toEqual([true, true]);
});

test('a price that has passed the limit of an alert is told once, and the alert ends', () => {
  const saver = structuredClone(SAVERS[LEO]);
  const alerte = { idFonds: '101', type: 'VL', valeur: '20' } as const;
  saver.alertesFonds = [
    { ...alerte, sens: 'PLAFOND' },
    { ...alerte, sens: 'PLANCHER' },
    { idFonds: '101', type: 'REPORT' },
  ];
  passer(saver, 4);
  expect(saver.alertesFonds.map(({ sens, type }) => sens ?? type)).toEqual(['PLANCHER', 'REPORT']);
  const nouvelles = saver.alertes?.filter(({ body }) => body?.includes('au-dessus de 20,00'));
  expect(nouvelles).toMatchObject([{ title: expect.stringContaining('Monétaire') }]);
});

test('a letter that nobody answers pays out what is left of its fund, to the smallest part', () => {
  const actions = FONDS.get('104')!;
  const { precisionParts } = actions;
  actions.precisionParts = 9;
  const saver = structuredClone(SAVERS[LEO]);
  const plan = { ...saver.plans[0], avoirs: [{ idFonds: '104', nbParts: 43.428258613 }] };
  const lettre = echeance('E', { idFonds: '104', nbParts: 50 }, { plan }, 'REMB');
  Object.assign(saver, { plans: [plan], operations: [lettre], ordres: {} });
  passerJusqua(saver, () => saver.operations!.some(({ idOpeInd, statut }) => idOpeInd === 'E' && statut === 'CPTA'));
  actions.precisionParts = precisionParts;
  expect(saver.plans[0].avoirs.filter(({ idFonds }) => idFonds === '104')).toEqual([]);
});
