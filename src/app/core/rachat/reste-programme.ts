import { CENTS_PERDUS, isPeriodicite, retirerUneFois } from '@vek/common';
import { type Plan } from '../dispositifs/dispositifs.model';
import { isRetraite } from '../dispositifs/echeances';
import { isDeduite } from '../dispositifs/poches';
import { type Blocage } from '../flux/effet';
import { isPayeSansReponse } from '../operation/lettres';
import { type Mouvement } from '../operation/mouvement';
import { type Operation } from '../operation/operation.model';
import { getCotes, isPaiementAttendu } from '../operation/reglements';
import { addWorkingDaysToDate, getAujourdhui, getJour } from '../utils/dates';
import { getReste, getSomme } from '../utils/money';
import { getBlocageVersement, isBloque, type Retraite } from '../versement/plans';
import { getPlansVerses, isSuspendu, type VersementProgramme } from '../versement/versement.service';
import { getEcheance } from './echeancier';
import { getEpargneRetirable, getJourLibre, getMouvement, type Lot } from './epargne-retirable';
import { type ProgrammeLimite, type RachatProgramme } from './rachat.model';

/** "RETRAITE_VVDF" says "VVDF"; employee savings have none. */
export function getNatureProgramme(nature = ''): string | undefined {
  if (!nature.includes('RETRAITE')) return undefined;
  return nature.includes('_') ? nature.slice(nature.indexOf('_') + 1) : 'RETRAITE';
}

type Tirage = Pick<RachatProgramme, 'idEnt' | 'natureFiscale' | 'instructionsProgramme'>;

type PlanTire = Pick<
  Plan,
  'idDispositif' | 'idEntreprise' | 'libelleDispositifMetier' | 'naturePoche' | 'idContratPER'
>;

/** The plans that a regular withdrawal draws on. */
export function getTires<P extends PlanTire>(
  { idEnt, natureFiscale, instructionsProgramme }: Tirage,
  plans: readonly P[],
): P[] {
  const noms = instructionsProgramme?.map(({ libelleDispositifMetier }) => libelleDispositifMetier);
  const nature = getNatureProgramme(natureFiscale) ?? '';
  return plans.filter(
    (plan) =>
      plan.idEntreprise === idEnt &&
      noms?.includes(plan.libelleDispositifMetier) &&
      (!['VVDF', 'HVVDF'].includes(nature) || isDeduite(plan) === (nature === 'VVDF')),
  );
}

/** An insured one, which an annuity may empty. */
export const isContratTire = (programme: Tirage, plans: readonly Plan[]) =>
  getTires(programme, plans).some(({ idContratPER }) => idContratPER);

/** Payments that come back regularly, into what it draws on: not where they come, or are free, once it has ended. */
export const isVerse = (
  programme: Tirage & Pick<ProgrammeLimite, 'fin'>,
  plans: readonly Plan[],
  versements: readonly VersementProgramme[],
  epargnant?: Retraite,
) => {
  const { fin } = programme;
  const verses = versements
    .filter((versement) => !isSuspendu(versement, plans))
    .filter(({ dateProchainInvestissement: prix }) => !fin || !prix || getJour(addWorkingDaysToDate(prix, 1)) < fin)
    .flatMap(getPlansVerses);
  return getTires(programme, plans).some(
    (plan) =>
      verses.includes(plan.idDispositif) &&
      isLibreAvant(getBlocageVersement(plan, plans, epargnant, getAujourdhui()), fin),
  );
};

/** Where nobody knows how long it is locked, it may be free. */
const isLibreAvant = (blocage: Blocage | undefined, jour = '') => !isBloque(blocage) || getJourLibre(blocage) <= jour;

/** Closed plans that hold nothing are in no list, though they may get money that changes funds. */
const getVides = (operations: readonly Operation[], plans: readonly Plan[]): PlanTire[] =>
  operations.flatMap(({ idEnt: idEntreprise, instructions }) =>
    getCotes(instructions)
      .achats.filter((ligne) => !plans.some(({ idDispositif }) => idDispositif === ligne.idDispositif))
      .map((ligne) => ({ ...ligne, idEntreprise })),
  );

/** What is known of a regular withdrawal, one that goes on or a new one. */
type Regulier = Omit<RachatProgramme, 'id' | 'statut' | 'dateMiseEnPlace'>;

/** Its payments to come. */
interface Suite {
  /** The next one, and what is there for it on that day whatever becomes of orders whose end nobody knows. */
  prochain?: { jour: string; montant: number; certain: number };
  /** The day of the last one, and what it brings. */
  dernier?: string;
  dernierMontant?: number;
  /** The day on which it ends: that of the last one, or on which it finds nothing. */
  fin?: string;
  /** What it waits for then, until its funds open again. */
  ferme?: number;
  /** It takes money, too, that can't be withdrawn yet. */
  isAlimente?: boolean;
  nombre: number;
  total: number;
}

const sommeOf = (lots: readonly Lot[]) => getSomme(lots.map(({ montant }) => montant));

/**
 * Counts the payments month by month: what can be withdrawn by each day, for those of one day in their order, once other orders
 * have taken theirs, those under way and those to come. While the plans, or the orders under way, are not known, there is what
 * each record says.
 */
export function compterRetraits(
  programmes: readonly Regulier[],
  plans: readonly Plan[] | undefined,
  operations: readonly Operation[] | undefined,
  aVenir: readonly Mouvement[] = [],
): Suite[] {
  if (!programmes.length) return [];
  const connus = plans && operations && { plans, operations };
  const mouvements = connus?.operations.flatMap((operation) => getMouvement(operation, connus.plans) ?? []) ?? [];
  const lots = connus ? getEpargneRetirable(connus.plans, [...mouvements, ...aVenir]) : [];
  const tous = connus ? [...connus.plans, ...getVides(connus.operations, connus.plans)] : [];
  const encours = programmes.map((programme) => {
    const { dateProchaineExecution, instructionsProgramme, montantRestant, nombreRachatsGeneres = 0 } = programme;
    const tires = getTires(programme, tous).map(({ idDispositif }) => idDispositif);
    const premier = getJour(dateProchaineExecution || getAujourdhui());
    return {
      ...programme,
      premier,
      jour: premier,
      n: 1,
      nombreRachatsGeneres,
      lots:
        connus && instructionsProgramme?.length
          ? lots.filter(({ idDispositif }) => tires.includes(idDispositif))
          : [{ idDispositif: '', jour: '', montant: montantRestant }],
      suite: { nombre: 0, total: 0 } as Suite,
    };
  });
  /** Asks for one payment, and answers whether others follow. */
  const payer = (programme: (typeof encours)[number]) => {
    const { lots, jour, suite } = programme;
    const libres = lots.filter((lot) => lot.jour <= jour);
    const echus = libres.filter(({ isFerme }) => !isFerme);
    // It is asked for before what comes on the same day.
    const presents = echus.filter(({ fin = '' }) => fin < jour);
    const [enTout, disponible] = [echus, presents].map(sommeOf);
    const attendu = getReste(enTout, [disponible]);
    const ferme = sommeOf(libres.filter(({ isFerme }) => isFerme));
    const { paye, reste, isSuivi } = retirerUneFois(programme, disponible, attendu, ferme > 0);
    programme.montantRestant = reste;
    if (!paye) {
      const isEnRoute = attendu > CENTS_PERDUS;
      suite.ferme = isSuivi && !isEnRoute ? ferme : 0;
      return isEnRoute;
    }
    const certain = sommeOf(presents.filter(({ isIncertain }) => !isIncertain));
    suite.prochain ??= { jour, montant: paye, certain };
    suite.dernier = jour;
    suite.isAlimente ||= sommeOf(presents.filter((lot) => lot.jour || lot.fin || lot.isIncertain)) > CENTS_PERDUS;
    suite.dernierMontant = paye;
    suite.nombre++;
    programme.nombreRachatsGeneres++;
    suite.total = getSomme([suite.total, paye]);
    for (const lot of presents) lot.montant *= 1 - paye / disponible;
    return isSuivi;
  };
  const actifs = new Set(encours.filter(({ montant }) => montant > 0));
  while (actifs.size) {
    const [prochain] = [...actifs].sort((a, b) => a.jour.localeCompare(b.jour));
    const { premier, frequence, suite } = prochain;
    if (isRetraite(prochain.jour) || !payer(prochain) || !isPeriodicite(frequence)) {
      if (!suite.ferme) suite.fin = prochain.jour;
      actifs.delete(prochain);
      continue;
    }
    prochain.jour = getJour(addWorkingDaysToDate(getEcheance(premier, frequence, ++prochain.n), 0));
  }
  // In a rhythm that is not known only the next one can be told.
  return encours.map(({ suite, frequence }, i) =>
    isPeriodicite(frequence) || !suite.nombre
      ? suite
      : { ...suite, dernier: undefined, total: programmes[i].montantRestant },
  );
}

/** Those that find less where letters pay out savings that have fallen due: nobody knows what the saver will answer. */
export function getSelonCourrier(
  programmes: readonly Regulier[],
  plans: readonly Plan[] | undefined,
  operations: readonly Operation[] | undefined,
  aVenir: readonly Mouvement[] = [],
): boolean[] {
  const payees = operations?.map((une): Operation => {
    const montantBrutRegle = une.specifiqueEcheanceLegale?.montantSource;
    return isPayeSansReponse(une) ? { ...une, statut: 'FIN_SAISIE', montantBrutRegle, instructions: [] } : une;
  });
  const siPaye = compterRetraits(programmes, plans, payees, aVenir);
  return compterRetraits(programmes, plans, operations, aVenir).map(
    ({ total }, i) => getReste(total, [siPaye[i].total]) > CENTS_PERDUS,
  );
}

/** Regular withdrawals, as far as other orders let them go on. */
export function limiterProgrammes(
  programmes: readonly RachatProgramme[],
  plans: readonly Plan[] | undefined,
  operations: readonly Operation[] | undefined,
  aVenir: readonly Mouvement[] = [],
): ProgrammeLimite[] {
  const suites = compterRetraits(programmes, plans, operations, aVenir);
  // A cheque has no day: it may come before the next one, or too late.
  const datePrevComptaFCP = getJour(getAujourdhui());
  const recues = operations?.map((une) => (isPaiementAttendu(une) ? { ...une, datePrevComptaFCP } : une));
  const siRecu = compterRetraits(programmes, plans, recues, aVenir);
  const selonCourrier = getSelonCourrier(programmes, plans, operations, aVenir);
  return programmes.map((programme, i) => {
    const { montant, montantRestant, dateProchaineExecution, nombreOccurrencesDemande } = programme;
    const { prochain = { jour: undefined, montant: 0, certain: 0 }, dernier, fin, nombre, total, ferme } = suites[i];
    const isFerme = !!ferme;
    const isEnAttente = !!dateProchaineExecution && nombre > 0 && prochain.certain <= CENTS_PERDUS;
    const isDate = !!dateProchaineExecution && !isEnAttente;
    const restant = ferme && nombreOccurrencesDemande ? Math.min(montantRestant, getSomme([total, ferme])) : total;
    return {
      ...programme,
      dateProchaineExecution: isDate ? prochain.jour : undefined,
      isEnAttente,
      isFerme,
      isIncertain: isDate && getReste(prochain.montant, [prochain.certain]) > CENTS_PERDUS,
      isSelonVersement: getReste(siRecu[i].total, [total]) > CENTS_PERDUS,
      isSelonCourrier: selonCourrier[i],
      prochainMontant: isMemeMontant(prochain.montant, montant) ? montant : prochain.montant,
      dernier: isDate && !isFerme ? dernier : undefined,
      fin: isDate ? fin : undefined,
      nombreRestant: nombre,
      dernierMontant: nombreOccurrencesDemande && suites[i].dernierMontant,
      montantRestant: restant,
      nombreOccurrencesDemande: isMemeMontant(restant, montantRestant) ? nombreOccurrencesDemande : undefined,
    };
  });
}

/** What rounding takes makes no difference. */
export const isMemeMontant = (montant: number, autre: number) => Math.abs(getReste(montant, [autre])) <= CENTS_PERDUS;

/** Whether another regular withdrawal draws on the same money: nobody knows then when it will be used up. */
export const isPartage = (programme: Tirage, autres: readonly Tirage[], plans: readonly Plan[]): boolean => {
  const tires = getTires(programme, plans);
  return autres.some((autre) => autre !== programme && getTires(autre, plans).some((plan) => tires.includes(plan)));
};
