import type { ProjetDivep } from '../../src/app/core/dispositifs/dispositifs.model.ts';
import type { Entreprise, HabilitationEntreprise } from '../../src/app/core/entreprise/entreprise.model.ts';
import type { SalarieDto } from '../../src/app/core/entreprise/salaries.state.ts';
import type { IbanDto, Individu } from '../../src/app/core/individu/individu.model.ts';
import type { Operation } from '../../src/app/core/operation/operation.model.ts';
import type { RachatProgramme } from '../../src/app/core/rachat/rachat.model.ts';
import type { VersementProgramme } from '../../src/app/core/versement/versement.service.ts';
import { MOIS } from '../../libs/common/periodicite.ts';
import { fondsOf } from '../argent/fonds.ts';
import {
  dansAnnees,
  fondsOuverts,
  isDisponible,
  isPilote,
  prendPrime,
  round,
  somme,
  valeurOf,
} from '../argent/portefeuille.ts';
import { jour, jourDansMois, minuit, ouvrable, prochainDuMois } from '../commun/jours.ts';
import type { Avoir, OperationContrat, Plan, Saver } from '../commun/saver.ts';
import { PROFILS } from '../ordres/divep.ts';
import { isTire, naturesOf } from '../ordres/programmes.ts';
import { camille } from './camille.ts';
import { comptePreleve } from './comptes.ts';
import { bulletin, collective, echeance } from './leo.ts';
import { contratRetraite, pee, perCol, pilote } from './plans.ts';
import type { Tirage } from './tirage.ts';

const EMPLOYEURS = [
  { idEntreprise: '501', codeEntreprise: 'LAC', nomEntreprise: 'Ateliers du Lac' },
  { idEntreprise: '502', codeEntreprise: 'MOREL', nomEntreprise: 'Fonderie Morel' },
  { idEntreprise: '503', codeEntreprise: 'BLANC', nomEntreprise: 'Verrerie Blanc' },
];
type Employeur = (typeof EMPLOYEURS)[number];

const RETRAITE = '2100-01-01';
const FONDS = ['101', '102', '103', '104', '105', '109', '201', '202', '203', '204', '205', '206', '207'];
const FONDS_PILOTES = [
  ['107', '108'],
  ['207', '205'],
  ['204', '202'],
  ['203', '201'],
];
const FONDS_CONTRAT = ['101', '105', '109'];
const POCHES = {
  ES: 'versements de votre entreprise',
  VVDF: 'versements déduits',
  VVNDF: 'versements non déduits',
  CO: 'cotisations obligatoires',
};
const COMPTE = { iban: 'FR7630006000011234567890189', codeBic: 'AGRIFRPP', statut: 'Actif' };
/** Of who lives abroad. */
const COMPTES: Record<string, string> = { BEL: 'BE68539007547034' };
const ENTRANT: IbanDto = { ...COMPTE, id: '1', flux: 'VIR' };
const PRELEVE: IbanDto = { ...COMPTE, id: '2', flux: 'PREL' };
const { mandatDto: MANDAT } = comptePreleve('2', '3', COMPTE.iban);

/** What an employer opens or closes, and how often it differs. */
const DROITS: [keyof HabilitationEntreprise, number][] = [
  ['flagInternetVVCB', 30],
  ['flagInternetVVCHEQUE', 30],
  ['flagInternetRachat', 8],
  ['flagInternetARB', 15],
  ['flagInternetPilotage', 20],
  ['flagRachatProg', 10],
  ['hasPrestationRP', 10],
  ['flagArbitrageEpargneRetraiteWeb', 15],
  ['flagNonAffichagePlafond', 20],
  ['flagSimulateurAbd', 20],
  ['flagCommunicationAbd', 15],
  ['flagInternetPval', 20],
  ['flagInternetDivep', 20],
  ['flagInternetBOVVPasRepartAutoERNonPacte', 30],
  ['flagExclusiviteCcbPerco', 20],
  ['flagBlocageDoddFrank', 20],
];

function tirerRegles(r: Tirage): Partial<Entreprise> {
  const droits = DROITS.filter(([, cas]) => r.parfois(cas)).map(([droit]) => [droit, r.parfois(40)]);
  return {
    habilitationEntreprise: Object.fromEntries(droits),
    ...(r.parfois(30) && { flagVVEInternet: r.un(['Y', 'N'] as const) }),
    ...(r.parfois(30) && { flagVVPInternet: r.un(['Y', 'N'] as const) }),
    ...(r.parfois(20) && { parametreAbondement: { modeAbondement: r.un(['SANS_ABD', 'ENT_CALC', 'REGLES']) } }),
    ...(r.parfois(10) && { parametrageVvp: { payeurVvp: 'Entreprise' } }),
  };
}

/** What a plan opens or closes. */
const tirerOuverture = (r: Tirage): Partial<Plan> => ({
  ...(r.parfois(12) && { flagDispositifVVautoriseC: false }),
  ...(r.parfois(6) && { flagDispositifSousAutorise: false }),
  ...(r.parfois(4) && { flagDispositifActif: false }),
  ...(r.parfois(8) && { flagVVE: false }),
  ...(r.parfois(15) && { flagVVP: false }),
  ...(r.parfois(4) && { dtAccessEntVV: minuit(dansAnnees(1, '03-01')) }),
  ...(r.parfois(12) && { seuilSouscriptionParFonds: r.un([15, 30, 50, 150]) }),
  ...(r.parfois(8) && { flagForcageOrdreFond: 'Y' as const }),
  ...(r.parfois(10) && { flagDispositifINT: false }),
  ...(r.parfois(10) && { flagDispositifRSP: false }),
});

/** Who manages the money, and the funds that take some. */
function tirerGestion(r: Tirage, cas: number): Partial<Plan> & { offre: string[] } {
  if (!r.parfois(cas)) return { offre: r.quelques(FONDS, r.un([3, 1, 2, 5, 7])) };
  const [profil, code] = r.un([
    ['Équilibré', 'EQUILIBRE'],
    ['Prudent', 'PRUDENT'],
    ['Dynamique', 'DYNAMIQUE'],
  ]);
  const horizon = `${dansAnnees(r.entier(2, 30), '09-01')}T00:00:00.000+0100`;
  return {
    ...pilote(profil, code, horizon),
    ...(r.parfois(15) && {
      typePilotage: 'Gestion profilée',
      profilePilotageDto: { profilDeRisque: profil, codeProfilDeRisque: code },
    }),
    offre: r.un(FONDS_PILOTES),
  };
}

/** Each fund on some of its days, from its smallest part up. */
function tirerAvoirs(r: Tirage, fonds: readonly string[], jours: readonly (string | undefined)[]): Avoir[] {
  return r.quelques(fonds, r.un([1, 0, 2, 3, 4])).flatMap((idFonds) =>
    r.quelques(jours, r.un([1, 2, 3])).map((echeance) => {
      const { vl, precisionParts } = fondsOf(idFonds);
      const plusPetite = 10 ** -(precisionParts || 4);
      // A switch may have left no more than that.
      const voulues = r.parfois(4) ? 0 : round(r.euros(0.5, 50_000) / vl, precisionParts || 4);
      const nbParts = Math.max(plusPetite, voulues);
      return { idFonds, nbParts, ...(echeance && { echeance }) };
    }),
  );
}

/** The plans of one card: parts that are managed apart, pockets, or the compartments of a contract. */
function tirerCarte(
  r: Tirage,
  { idEntreprise: id }: Employeur,
  carte: number,
  isRetraite: boolean,
  isContrat: boolean,
): Plan[] {
  const numero = `9${carte}`;
  const liberation = r.un(['06-01', '04-15', '01-01', '12-31']);
  const jours = [undefined, ...[3, 1, 2, 5].map((annees) => dansAnnees(annees, liberation))];
  const retraite = [isRetraite ? undefined : RETRAITE];

  const epargne = () => {
    const [typeDispositif, libelleDispositifMetier] = r.un([
      ['PEE', 'PEE'],
      ['PEI', 'PEE interentreprises'],
      ['PEG', 'PEE Groupe'],
    ] as const);
    const parts = r.parfois(20) ? [tirerGestion(r, 0), tirerGestion(r, 100)] : [tirerGestion(r, 15)];
    const duree = r.parfois(10) && { dureeBlocage: 8 };
    return parts.map((gestion, i) => {
      const autres = isPilote(gestion) ? [] : ['106', 'CCB1'].filter(() => r.parfois(20));
      const avoirs = [
        ...tirerAvoirs(r, gestion.offre, jours),
        ...autres.flatMap((autre) => tirerAvoirs(r, [autre], jours)),
      ];
      return pee(id, avoirs, {
        idDispositif: `${numero}${i}`,
        codeDispositifMetier: `${typeDispositif}${carte}`,
        typeDispositif,
        libelleDispositifMetier,
        libelleDispositif: libelleDispositifMetier,
        ...gestion,
        ...tirerOuverture(r),
        ...duree,
        ...(r.parfois(8) && { fondsSansRetrait: avoirs.slice(0, 1).map(({ idFonds }) => idFonds) }),
      });
    });
  };
  const collectif = () => {
    const isPacte = !r.parfois(15);
    const poches = isPacte ? r.quelques(['VVNDF', 'ES', 'VVDF', 'CO'] as const, r.un([1, 2, 3, 4])) : [undefined];
    const assurance: false | Partial<Plan> = r.parfois(10) && {
      typeGestionnaire: 'ASSURANCE',
      idContratPER: `7${carte}00`,
      numeroContratPER: `CR-7${carte}00`,
      numeroAffilieRetraite: `A-${carte}5`,
    };
    const commune = r.parfois(50) ? tirerGestion(r, 50) : undefined;
    const typeDispositif = r.un(['PERCO', 'PERCO', 'PERCO', 'PERCOI'] as const);
    return poches.map((naturePoche, i) => {
      const gestion = assurance ? { offre: FONDS_CONTRAT, ...assurance } : (commune ?? tirerGestion(r, 40));
      return perCol(id, tirerAvoirs(r, gestion.offre, retraite), {
        idDispositif: `${numero}${i}`,
        codeDispositifMetier: `PERCO${carte}`,
        typeDispositif,
        flagDeployePacte: isPacte,
        pacte: isPacte,
        ...(naturePoche
          ? { naturePoche, libelleDispositif: `PER collectif, ${POCHES[naturePoche]}` }
          : { libelleDispositif: 'PERCO', libelleDispositifMetier: 'PERCO' }),
        ...gestion,
        ...tirerOuverture(r),
      });
    });
  };
  const contrat = () => {
    const commun: Partial<Plan> = {
      idContratPER: `71${carte}`,
      numeroContratPER: `CR-71${carte}`,
      numeroAffilieRetraite: `A-${carte}1`,
      codeDispositifMetier: `CR-71${carte}`,
      flagDeployePacte: r.parfois(60),
    };
    const compartiments = r.quelques(['VVDF', 'VVNDF', 'CO'] as const, r.entier(1, 3));
    return compartiments.map((naturePoche, i) =>
      contratRetraite(id, tirerAvoirs(r, FONDS_CONTRAT, [RETRAITE]), {
        idDispositif: `${numero}${i}`,
        ...commun,
        codePocheEpargneRetraite: `C${i + 1}`,
        naturePoche,
        libelleDispositif: `Contrat, ${POCHES[naturePoche]}`,
        ...(r.parfois(50) && {
          gestion: {
            codeInvestissement: r.un(['LS', 'DR', 'GE'] as const),
            codeProfilInvestissement: r.un(['E', 'P', 'D']),
          },
        }),
        ...(r.parfois(10) && { flagDispositifVVautoriseC: false }),
      }),
    );
  };
  const titres = () => [
    pee(id, tirerAvoirs(r, ['105', '201', '206'], [undefined]), {
      idDispositif: `${numero}0`,
      codeRegroupement: 'HES',
      typeDispositif: 'TITRES',
      codeDispositifMetier: `TITRES${carte}`,
      libelleDispositif: 'Compte-titres',
      libelleDispositifMetier: 'Compte-titres',
      flagDispositifVVautoriseC: false,
      offre: ['105', '201', '206'],
    }),
  ];
  const genres = isContrat ? [contrat] : [epargne, epargne, epargne, collectif, collectif, collectif, contrat, titres];
  return r.un(genres)();
}

/** Plans of one employer have names of their own, but for its contracts, which have numbers. */
const distinguer = (plans: readonly Plan[]): Plan[] =>
  plans.map((plan, i) => {
    const homonymes = plans
      .slice(0, i)
      .filter(
        (autre) =>
          plan.codeRegroupement !== 'RC' &&
          autre.idEntreprise === plan.idEntreprise &&
          autre.libelleDispositifMetier === plan.libelleDispositifMetier &&
          autre.codeDispositifMetier !== plan.codeDispositifMetier,
      );
    const rang = new Set(homonymes.map(({ codeDispositifMetier }) => codeDispositifMetier)).size + 1;
    const nommer = (libelle = '') => (rang > 1 ? `${libelle} ${rang}` : libelle);
    return {
      ...plan,
      libelleDispositif: nommer(plan.libelleDispositif),
      libelleDispositifMetier: nommer(plan.libelleDispositifMetier),
    };
  });

function tirerIndividu(r: Tirage, principal: Employeur, isRetraite: boolean): Individu {
  const [pays, paysIso3] = r.un([...Array(12).fill(['FRANCE', 'FRA']), ['BELGIQUE', 'BEL'], ['ETATS-UNIS', 'USA']]);
  const isSansAdresse = r.parfois(6);
  const entrant = { ...ENTRANT, iban: COMPTES[paysIso3] ?? ENTRANT.iban };
  return {
    ...camille.individu,
    id: '1099',
    ...principal,
    codeLangue: r.un(['FRA', 'FRA', 'FRA', 'ENG']),
    ibanDto: r.un([
      [entrant, { ...PRELEVE, mandatDto: MANDAT }],
      [entrant, { ...PRELEVE, mandatDto: MANDAT }],
      [entrant],
      [{ ...PRELEVE, mandatDto: MANDAT }],
      [entrant, PRELEVE],
      [{ ...entrant, iban: '' }, PRELEVE],
      [],
    ]),
    ...(isSansAdresse
      ? { adressePrincipaleDto: undefined, idAdressePrincipale: undefined }
      : {
          adressePrincipaleDto: {
            ...camille.individu.adressePrincipaleDto,
            pays,
            paysIso3,
            // Mail came back.
            ...(r.parfois(8) && { estNPAI: 'Y' as const }),
          },
        }),
    ...(isRetraite && { flagRetraiteJustifiee: true, rachatProgrammeAgeLegal: true }),
    // How much risk suits the saver.
    ...(r.parfois(30) && {
      statutPcoMif: 'INTEG',
      individuProfilDto: {
        ...camille.individu.individuProfilDto,
        codeQuestionnaire: r.un(PROFILS),
        dateQuestionnaire: minuit(jour(-r.un([10, 300, 800]))),
      },
    }),
    ...(r.parfois(8) && { estSoumisOfac: true, flagOfacValide: r.parfois(50) }),
    ...(r.parfois(4) && {
      oppositionIndividu: 'Saisie',
      oppositionVVAutorise: r.parfois(50),
      oppositionRachatAutorise: r.parfois(50),
      oppositionArbitrageAutorise: r.parfois(50),
    }),
  };
}

/** The letters of an employer about the plans that there are. */
function tirerLettres(r: Tirage, plans: readonly Plan[], { idEntreprise, codeEntreprise, nomEntreprise }: Employeur) {
  const ouverts = plans.filter(
    (plan) =>
      plan.idEntreprise === idEntreprise &&
      plan.codeRegroupement !== 'RC' &&
      plan.flagDispositifActif &&
      prendPrime(plan) &&
      fondsOuverts(plan).length,
  );
  const lettre = (id: string, genre: 'INT' | 'RSP' | 'VVENT', limite: number, details: Partial<Operation>) =>
    bulletin(
      id,
      genre,
      collective(limite, { idEntreprise, nomEntreprise, cadre: genre === 'VVENT' ? 'CET' : 'NORMAL' }),
      { idInd: '1099', idEnt: idEntreprise, codeEnt: codeEntreprise, ...details },
    );
  const prime = () => {
    const montantNet = r.euros(4, 12_000);
    const montantBrut = round(montantNet * 1.107);
    return { montantNet, montantBrut, prelevementSociaux: round(montantBrut - montantNet) };
  };
  const lettres: Operation[] = [];
  if (ouverts.length && r.parfois(50)) lettres.push(lettre('H-INT', 'INT', 20, prime()));
  if (ouverts.length && r.parfois(30)) lettres.push(lettre('H-RSP', 'RSP', 25, prime()));
  if (ouverts.some(({ codeRegroupement }) => codeRegroupement === 'ER') && r.parfois(50)) {
    const jours = r.un([10, 7.5, 15, 0.5]);
    lettres.push(
      lettre('H-CET', 'VVENT', 15, {
        cetNbJoursCumules: jours + 2.5,
        cetNbJoursTransferables: jours,
        cetNbJoursTransferablesAbd: r.un([0, 2, 1.5]),
        cetTauxJournalier: 181.33,
      }),
    );
  }
  const source = ouverts.find((plan) => plan.codeRegroupement === 'ES' && !isPilote(plan) && getEchu(plan));
  if (source && r.parfois(50))
    lettres.push(toEcheance(source, getEchu(source)!, ouverts, r.un(['MAINT_DISPO', 'REMB'])));
  return lettres;
}

const getEchu = ({ avoirs }: Plan) =>
  avoirs.find((avoir) => isDisponible(avoir) && valeurOf([avoir]) > 0 && !['106', 'CCB1'].includes(avoir.idFonds));

/** Money of a fund that has fallen due. */
function toEcheance(plan: Plan, echu: Avoir, ouverts: readonly Plan[], sansReponse: 'MAINT_DISPO' | 'REMB'): Operation {
  const cible = ouverts.find(({ codeRegroupement }) => codeRegroupement === 'ER');
  return { ...echeance('H-ECH', echu, { plan, cible }, sansReponse), idInd: '1099' };
}

/** Payments that were set up before: their next debit comes in the next weeks. */
const tirerVersements = (
  r: Tirage,
  plans: readonly Plan[],
  { ibanDto = [] }: Individu,
  cas: number,
): VersementProgramme[] =>
  plans
    .filter(
      (plan) =>
        plan.codeRegroupement !== 'RC' &&
        plan.flagVVP &&
        plan.flagDispositifVVautoriseC &&
        fondsOuverts(plan).length &&
        ibanDto.some(({ mandatDto }) => mandatDto),
    )
    .filter(() => r.parfois(cas))
    .map(({ idDispositif, idEntreprise }) => ({
      idOperation: `H-VVP${idDispositif}`,
      idDispositif,
      idEntreprise,
      montantNet: r.euros(15, 400),
      codeFrequence: r.un(['Mensuelle', 'Trimestrielle'] as const),
      dateProchainInvestissement: minuit(ouvrable(jour(r.entier(2, 30)))),
    }));

/** The same into a contract, which knows them by the last one. */
const tirerVersementsContrat = (r: Tirage, plans: readonly Plan[]): OperationContrat[] =>
  plans
    .filter(({ codeRegroupement, naturePoche }) => codeRegroupement === 'RC' && naturePoche === 'VVDF')
    .filter(() => r.parfois(25))
    .map((plan) => {
      const echeancier = { codePeriodicite: 'Mensuelle' as const, jourPrelevement: r.un([5, 15, 25]) };
      const versement = { montantVersement: r.euros(30, 500), codeTypeVersement: 'VVP' as const, echeancier };
      return {
        idContrat: plan.idContratPER!,
        numAffilie: plan.numeroAffilieRetraite!,
        idDispositif: plan.idDispositif,
        demandeLe: jour(-40),
        prochain: {
          jour: prochainDuMois(echeancier.jourPrelevement),
          versement: { ...versement, typeReglement: 'PRELEV' },
        },
        infoContrat: {
          raisonSociale: plan.nomEntreprise,
          libelleProduit: plan.libelleDispositifMetier ?? '',
          numeroContrat: plan.numeroContratPER ?? '',
        },
        versement: {
          codeTypeVersement: 'VVP',
          libelleTypeVersement: 'Versement régulier',
          typeReferenceOperation: 'DEMANDE',
          referenceOperation: `H-VVP${plan.idDispositif}`,
          dateDemandeVersement: minuit(jour(-40)),
          codeCanalOperation: 'INTERNET',
          codeStatutDemande: 'CPTA',
          codeModePaiement: 'PRELEV',
          echeancier,
          montantVersementBrut: versement.montantVersement,
          montantVersementNet: versement.montantVersement,
          tauxFraisVersement: 0,
        },
      };
    });

/** Withdrawals that were set up before, for some payments or until nothing is left. They may draw on the same money. */
function tirerRetraits(r: Tirage, plans: readonly Plan[]): RachatProgramme[] {
  const getLibre = ({ avoirs }: Plan) => valeurOf(avoirs.filter(isDisponible));
  const tenus = plans.filter((plan) => plan.codeRegroupement !== 'RC' && getLibre(plan) >= 100);
  if (!tenus.length) return [];
  return Array.from({ length: r.un([0, 1, 1, 2]) }, (_, i) => {
    const plan = r.un(tenus);
    const { idEntreprise: idEnt, naturePoche } = plan;
    const [nature] = naturesOf(plan);
    const poche = naturePoche === 'VVDF' ? 'RETRAITE_VVDF' : 'RETRAITE_HVVDF';
    const natureFiscale = nature === 'RETRAITE' ? r.un([nature, poche]) : nature;
    const tires = plans.filter((autre) => autre.idEntreprise === idEnt && isTire(natureFiscale, autre));
    const epargne = somme(tires.map(getLibre));
    const frequence = r.un(['Mensuelle', 'Mensuelle', 'Mensuelle', 'Trimestrielle', 'Annuelle'] as const);
    // It is over in a few years.
    const montant = Math.floor(r.euros(Math.max(50, (epargne * MOIS[frequence]) / 30), epargne));
    const faits = r.un([3, 0, 11]);
    const fois = r.entier(1, Math.floor(epargne / montant));
    const compte = r.parfois(50) && { nombreOccurrencesDemande: faits + fois };
    const premier = prochainDuMois(15);
    return {
      id: `H-RP${i + 1}`,
      statut: 'VALIDE',
      idEnt,
      frequence,
      natureFiscale,
      montant,
      montantRestant: compte ? somme([montant * fois]) : epargne,
      ...compte,
      nombreRachatsGeneres: faits,
      dateProchaineExecution: minuit(premier),
      dateMiseEnPlace: minuit(jourDansMois(-MOIS[frequence] * (faits + 1))),
      instructionsProgramme: [...new Set(tires.map(({ libelleDispositifMetier = '' }) => libelleDispositifMetier))].map(
        (libelleDispositifMetier) => ({ libelleDispositifMetier }),
      ),
    };
  });
}

/** A saver by chance, within what a back end can send: employers, plans, holdings, switches that open or close something. */
export function tirerSaver(r: Tirage): Saver {
  const isRetraite = r.parfois(20);
  const autres = r.quelques(EMPLOYEURS.slice(1), r.un([0, 0, 1, 1, 2]));
  const employeurs = r.parfois(30) ? [...autres, EMPLOYEURS[0]] : [EMPLOYEURS[0], ...autres];
  const [principal] = employeurs;
  const emplois = employeurs.map(({ idEntreprise, nomEntreprise }, i): SalarieDto => ({
    idEntreprise,
    libelleEntreprise: nomEntreprise,
    statut: i ? (r.parfois(15) ? 'PRESENT' : 'SORTI') : isRetraite ? 'RETRAITE' : r.parfois(15) ? 'SORTI' : 'PRESENT',
    flagSalariePrincipal: i ? 'N' : 'Y',
    ...(r.parfois(5) && { dtAccessVV: minuit(dansAnnees(1, '02-01')) }),
    ...(r.parfois(4) && { sousStatut: 'EXPATRIE' }),
    ...(r.parfois(4) && { etablissementDto: { flagVvNonAutorise: true } }),
  }));
  // Who holds contracts alone gives all orders there.
  const isContrats = r.parfois(15);
  const cartes = Array.from({ length: r.un(isContrats ? [1, 1, 2] : [1, 2, 1, 3, 4, 5]) }, (_, carte) =>
    tirerCarte(r, r.un(employeurs), carte + 1, isRetraite, isContrats),
  );
  const plans = distinguer(cartes.flat());
  const percu = r.un([0, 360, 812.37, 1000]);
  const conseille =
    r.parfois(25) &&
    plans.find((plan) => plan.codeRegroupement === 'ES' && !isPilote(plan) && plan.flagDispositifSousAutorise);
  // Advice chooses among all funds.
  if (conseille) conseille.offre = FONDS;
  // Advice that has begun.
  const projet: false | undefined | Partial<ProjetDivep> = r.parfois(30) &&
    conseille &&
    valeurOf(conseille.avoirs) > 0 && {
      statutProjet: 'EN_COURS',
      codeProjet: r.un(['ES_RET', 'ES_RES_PRC']),
      profilProjet: r.un(PROFILS),
      dtEcheanceProjet: minuit(dansAnnees(r.un([5, 2, 12]), '09-01')),
      dureeProjet: 80,
      dtPremiereCompta: minuit(dansAnnees(-1, '03-01')),
      isMtTotalGeree: true,
    };
  const individu = tirerIndividu(r, principal, isRetraite);
  const rachatsProgrammes = isRetraite ? tirerRetraits(r, plans) : [];
  const mandatPer = r.parfois(50) && {
    iban: COMPTE.iban,
    bic: COMPTE.codeBic,
    rum: 'CR-1',
    libelleStatutMandat: 'Actif',
    codeStatutMandat: 'ACT',
  };
  return {
    ...camille,
    shows: 'by chance',
    vecuLe: jour(),
    individu: {
      ...individu,
      estIndividuVEK: plans.some(({ codeRegroupement }) => codeRegroupement !== 'RC'),
    },
    emplois,
    entreprises: Object.fromEntries(
      employeurs.filter(() => r.parfois(50)).map(({ idEntreprise }) => [idEntreprise, tirerRegles(r)]),
    ),
    plans,
    abondement: r.parfois(70) ? { percu, restant: round(1000 - percu) } : undefined,
    dettes: r.parfois(15) ? [{ nomCreancier: 'Trésor public', montant: r.euros(10, 5000) }] : [],
    // Changes that are still being checked.
    demandes: [
      { activite: { ibanVirement: {} }, avant: { ibanDto: [] } },
      { activite: { ibanPrelevement: {} }, avant: { ibanDto: [] } },
      { activite: { adresseIndividu: {} }, avant: {} },
    ]
      .filter(() => r.parfois(6))
      .map(({ activite, avant }, i) => ({
        id: `H-DS${i}`,
        referenceDS: `DS-900${i}`,
        statut: 'A_TRAITER',
        completeLe: jour(),
        activites: [activite],
        avant,
      })),
    parametres: {
      ...(r.parfois(10) && { 'ACTIVATION-VV-NONDEFISC-PER': 'N' }),
      ...(r.parfois(8) && { 'ACTIVATION-VERSEMENT-PER': 'N' }),
      ...(r.parfois(10) && { PLAFOND_VVIND_WEBSAL_AUTORISE_SAISIE: '3000' }),
    },
    ...(mandatPer && { mandatPer, operationsPer: tirerVersementsContrat(r, plans) }),
    ...(conseille && { projetsDivep: [{ idDispositif: conseille.idDispositif, statutDivep: 'OUVERT', ...projet }] }),
    ...(conseille && r.parfois(40) && { tarifDivep: '12.5' }),
    // What a letter brings changes what the next regular withdrawal finds: nobody tells that before.
    operations: (r.parfois(40) ? tirerLettres(r, plans, principal) : []).filter(
      ({ type }) => !rachatsProgrammes.length || type !== 'SOUS',
    ),
    rachatsProgrammes,
    // Some pay regularly into what is taken out regularly.
    versementsProgrammes: tirerVersements(r, plans, individu, rachatsProgrammes.length ? 40 : 12),
  };
}
