import { type Demande } from '../demandes/demandes.model';
import { type Texte } from '../flux/effet';
import { getFamille, type Nature } from '../dispositifs/types';
import { type Individu } from '../individu/individu.model';
import { type BaseJuridique } from '../juridique/juridique.model';
import { getDernierRetrait } from '../rachat/echeancier';
import { isProgrammeOffert } from '../rachat/programme-offert';
import { type RachatProgramme } from '../rachat/rachat.model';
import { getAujourdhui, getJour } from '../utils/dates';
import { getSomme } from '../utils/money';
import { type VersementPropose } from '../versement/abondement.model';
import { type Contexte, getAbondables, getJourAjout, getPlacement } from '../versement/encore-abonde';
import { type Instruction, type Operation } from './operation.model';
import { getGenre } from './genres';
import { getJourPrevu, getLimite, getPrime, isLimitePassee } from './lettres';
import { isEchue } from './parts-demandees';
import { getAjout, getCotes, getDettesPayees, getRetenues, hasPlacement } from './reglements';
import { getDossier, getSuivi, isFini } from './suivi';

/** Those of its kind that go on when an order is cancelled: what was signed as one may be several operations. */
export const getAutresOrdres = (ordre: Operation, ordres: readonly Operation[], demandes: Demande[] = []) =>
  ordres.filter(
    (autre) => autre.idOpeInd !== ordre.idOpeInd && !isFini(getSuivi(autre, { ds: getDossier(autre, demandes) })),
  );

const getEvenement = ({ codeMotifDeblocage, idEnt, dateDeLaDemande }: Operation) =>
  [codeMotifDeblocage, idEnt, dateDeLaDemande && getJour(dateDeLaDemande)].join();

/** It takes money that nothing else frees: some of it may have fallen due since. */
const isSelonEvenement = (retrait: Operation) =>
  retrait.typeAvoirs === 'INDISPO' && getRetenues(retrait).some((ligne) => !isEchue(ligne, getAujourdhui()));

interface Formater {
  transform(valeur: unknown, type: 'date'): string | null;
}

/** No record tells the day of an event: it may be too long ago to free anything again. `deblocages`: absent where not known. */
function getSuitesEvenement(retrait: Operation, format: Formater, deblocages?: readonly BaseJuridique[]): Texte[] {
  if (!isSelonEvenement(retrait)) return [];
  if (!deblocages) return [direSuite('evenement_ancien')];
  const minimum = deblocages.find((cas) => cas.codeSousMotif === retrait.codeMotifDeblocage)?.dateMinimaleMotif;
  return minimum ? [direSuite('evenement_avant', { date: format.transform(minimum, 'date') })] : [];
}

/** An event frees the savings of an employer once: another withdrawal uses it, be it over or not. */
const isEvenementPris = (retrait: Operation, retraits: readonly Operation[]) =>
  isSelonEvenement(retrait) &&
  retraits.some(
    (autre) =>
      autre.idOpeInd !== retrait.idOpeInd &&
      autre.typeAvoirs === 'INDISPO' &&
      autre.statut !== 'ANNULE' &&
      getEvenement(autre) === getEvenement(retrait),
  );

/**
 * The regular withdrawals that may go on when one is cancelled: no record tells which it belongs to. They take nothing that an
 * event frees.
 */
export const getReguliers = <Regulier extends Pick<RachatProgramme, 'idEnt'>>(
  { typeAvoirs, idEnt }: Operation,
  programmes: readonly Regulier[],
) => (typeAvoirs === 'INDISPO' ? [] : programmes.filter((programme) => programme.idEnt === idEnt));

/** Regular withdrawals that found nothing on a day since have ended, and are in no list any more. */
const isFinPossible = ({ typeAvoirs, idEnt, dateDeLaDemande }: Operation, epargnant?: Partial<Individu>) =>
  typeAvoirs !== 'INDISPO' &&
  !!dateDeLaDemande &&
  getJour(dateDeLaDemande) <= getDernierRetrait(getAujourdhui()) &&
  isProgrammeOffert(epargnant, [{ idEntreprise: idEnt }]);

/** What is under way beside an order. What is absent nobody knows, or the order leaves nothing to it. */
export interface Autres {
  /** All of the saver's withdrawals, and the regular ones. */
  retraits?: readonly Operation[];
  programmes?: readonly Pick<RachatProgramme, 'idEnt'>[];
  /** The switches under way: a risk that several pockets of a plan share makes one for each. */
  arbitrages?: readonly Operation[];
  versements?: AutresVersements;
  demandes?: Demande[];
  /** The events that free money today. */
  deblocages?: readonly BaseJuridique[];
}

/** A sentence about what a cancellation leaves. */
export const direSuite = (nom: string, interpolation?: Texte['interpolation']): Texte => ({
  key: `journal#ui.page.journal.annulation.${nom}`,
  interpolation,
});

/** What an order leaves to others once it is changed, cancelled or erased. `isChange`: a letter gets its next answer at once. */
export function getSuites(
  operation: Operation,
  autres: Autres,
  format: Formater,
  epargnant?: Partial<Individu>,
  isChange = false,
): Texte[] {
  const { ordre, lettre } = getGenre(operation);
  // Savings that fall due, and were to be paid out, locked again or moved, are there until their letter's next answer.
  if (lettre === 'echeance')
    return getRetenues(operation).length ? getSuitesReguliers(operation, autres.programmes, epargnant) : [];
  if (ordre === 'arbitrage') return getSuitesArbitrage(operation, autres, epargnant);
  if (ordre === 'versement' || lettre === 'prime') return getSuitesVersement(operation, autres.versements, isChange);
  return ordre === 'retrait' ? getSuitesRetrait(operation, autres, format, epargnant) : [];
}

/** What the cancellation of a withdrawal leaves. */
function getSuitesRetrait(
  retrait: Operation,
  { retraits, programmes, demandes, deblocages }: Autres,
  format: Formater,
  epargnant?: Partial<Individu>,
): Texte[] {
  const ancien = getSuitesEvenement(retrait, format, deblocages);
  if (!retraits || !programmes || !demandes) return [direSuite('retraits_peut_etre'), ...ancien];
  const hasAutres = getAutresOrdres(retrait, retraits, demandes).length > 0;
  const hasReguliers = getReguliers(retrait, programmes).length > 0;
  const isPris = isEvenementPris(retrait, retraits);
  const suites = [
    ...(hasAutres ? [direSuite('autres_retraits')] : []),
    ...(isPris ? [direSuite('evenement_pris')] : []),
  ];
  return [
    ...(suites.length ? suites : [direSuite('avant')]),
    ...(isPris ? [] : ancien),
    // It may be one of them, but not with an event.
    ...(hasReguliers && !retrait.codeMotifDeblocage
      ? [direSuite('retraits_reguliers')]
      : getSuitesReguliers(retrait, programmes, epargnant)),
    // Creditors were to get some of it: they may get it of the next one.
    ...((hasAutres || hasReguliers) && getDettesPayees(retrait) ? [direSuite('dettes')] : []),
  ];
}

/** Money that an order took from regular withdrawals is there again. */
function getSuitesReguliers(
  ordre: Operation,
  programmes?: readonly Pick<RachatProgramme, 'idEnt'>[],
  epargnant?: Partial<Individu>,
): Texte[] {
  if (!programmes) return [direSuite('reguliers_peut_etre')];
  if (getReguliers(ordre, programmes).length) return [direSuite('reguliers_continuent')];
  return isFinPossible(ordre, epargnant) ? [direSuite('reguliers_finis')] : [];
}

/** A switch puts off the next one, or ends them where it goes to another plan. */
function getSuitesArbitrage(
  arbitrage: Operation,
  { arbitrages, programmes }: Autres,
  epargnant?: Partial<Individu>,
): Texte[] {
  const hasAutres = arbitrages && getAutresOrdres(arbitrage, arbitrages).length > 0;
  const suite = !arbitrages ? 'changements_peut_etre' : hasAutres ? 'autres_changements' : 'avant';
  const { ventes, achats } = getCotes(arbitrage.instructions);
  const isAilleurs = achats.some((achat) => !ventes.some(({ idDispositif }) => idDispositif === achat.idDispositif));
  const isTouche = isAilleurs || getReguliers(arbitrage, programmes ?? []).length > 0;
  return [direSuite(suite), ...(isTouche ? getSuitesReguliers(arbitrage, programmes, epargnant) : [])];
}

const isPrime = (operation: Operation) => getGenre(operation).lettre === 'prime';

/** The employer adds to this payment, or bonus, of what it gives this year or later: what was placed after it may have got less. */
export const isAbonde = (operation: Operation) =>
  (getGenre(operation).ordre === 'versement' || isPrime(operation)) &&
  !!getAjout(operation) &&
  getJourAjout(operation) >= getJour(getAujourdhui()).slice(0, 4);

const getAnnee = (operation: Operation) => getJourPrevu(operation)?.slice(0, 4);

/** A bonus that is placed, and can be placed anew: it may earn the top-up that another order of its employer gives up. */
export function isPrimeAReplacer(prime: Operation, autre: Operation): boolean {
  const annee = getAnnee(autre);
  return (
    isPrime(prime) &&
    prime.idEnt === autre.idEnt &&
    hasPlacement(prime) &&
    !isLimitePassee(prime) &&
    // Each year has its own limit.
    (!annee || (getAnnee(prime) ?? annee) === annee)
  );
}

/** Made anew today, a payment counts for this year: not on its last days. */
const isRefaitATemps = (versement: Operation, annee: string) => getJour(getPlacement(versement)).slice(0, 4) <= annee;

/** The same of a payment that is made once. */
function isVersementARefaire(versement: Operation, annule: Operation): boolean {
  const annee = getJourAjout(annule).slice(0, 4);
  return (
    getGenre(versement).ordre === 'versement' &&
    versement.idEnt === annule.idEnt &&
    !!versement.operationAnnulable &&
    getJourAjout(versement).startsWith(annee) &&
    isRefaitATemps(versement, annee)
  );
}

/** The payments under way that are made once, bonuses too, and what tells whether another one would earn something. */
export interface AutresVersements extends Contexte {
  versements: readonly Operation[];
}

/** What an order places where the employer adds to it: each kind of money has its own funds. Of some nobody knows. */
const getAbondes = (ordre: Operation, { plans }: Contexte) =>
  getRetenues(ordre).filter(({ origineAvoirs, idDispositif, idFonds }) => {
    const plan = plans.find((un) => un.idDispositif === idDispositif);
    const fonds = plan?.positionsSalarieFondsDto.find((un) => un.idFonds === idFonds);
    return origineAvoirs !== 'ABD' && (!fonds || !!fonds[`flagAbondable${isPrime(ordre) ? getPrime(ordre) : 'VV'}`]);
  });

const getMontant = (lignes: readonly Instruction[]) => getSomme(lignes.map(({ montantNet }) => montantNet));

/** A top-up that can be earned anew, by how much money, and in which kind of plans: only there it counts for both. */
interface AjoutLibre {
  ajout: number;
  montant: number;
  plans: readonly Nature[];
}

/** A euro more. Employers add most to what is paid first: what came later and got as much for each euro gains nothing. */
function isPlusAbonde(autre: Operation, places: readonly Instruction[], { ajout, montant, plans }: AjoutLibre) {
  const siens = getMontant(places.filter((ligne) => plans.some((plan) => getFamille(plan) === getFamille(ligne))));
  return siens > 0 && siens * ajout >= ((getAjout(autre)?.montant ?? 0) + 1) * montant;
}

/** Some payment can be made anew, and earns more then than it has. */
const hasVersementARefaire = (annule: Operation, autres: AutresVersements, libre: AjoutLibre) =>
  autres.versements.some(
    (autre) =>
      isVersementARefaire(autre, annule) && isPlusAbonde(autre, getAbondables(getRetenues(autre), autres), libre),
  );

/**
 * What the cancellation of a payment leaves besides the money, or that of a bonus: a top-up that a bonus or another payment can
 * earn now, unless it was last year's. `autres`: absent where nobody knows. Of a bonus that changes (`isChange`) the next
 * answer decides that, and its confirmation tells it: by then it may be too late for the others.
 */
function getSuitesVersement(annule: Operation, autres: AutresVersements | undefined, isChange: boolean): Texte[] {
  if (!isAbonde(annule)) return getAjout(annule) ? [direSuite('ajout_perdu')] : [];
  const isPerdu = !isPrime(annule) && !isRefaitATemps(annule, getJourAjout(annule).slice(0, 4));
  const perdu = isPerdu ? [direSuite('ajout_perdu_annee')] : [];
  if (!autres) return [...perdu, direSuite(isChange ? 'choisir_avant_peut_etre' : 'ajout_peut_etre')];
  const { dateDeLaDemande: debut, idOpeInd } = annule;
  const versements = autres.versements.filter(
    (autre) =>
      autre.idOpeInd !== idOpeInd &&
      !(debut && autre.dateDeLaDemande && getJour(autre.dateDeLaDemande) < getJour(debut)),
  );
  const abondes = getAbondes(annule, autres);
  const libre = { ajout: getAjout(annule)!.montant, montant: getMontant(abondes), plans: abondes };
  const primes = versements.filter(
    (autre) => isPrimeAReplacer(autre, annule) && isPlusAbonde(autre, getAbondes(autre, autres), libre),
  );
  const hasVersement = hasVersementARefaire(annule, { ...autres, versements }, libre);
  if (isChange) {
    const isPressant = hasVersement || primes.some((autre) => getLimite(autre)! < getLimite(annule)!);
    return isPressant ? [direSuite('choisir_avant')] : [];
  }
  const sorte = isPrime(annule) ? '_lettre' : '';
  return [
    ...perdu,
    ...(primes.length ? [direSuite(`prime${sorte}`)] : []),
    ...(hasVersement ? [direSuite(`versement${sorte}`)] : []),
  ];
}

/** The same once a bonus has its next answer. `proposes`: the payments that still earn most. */
export const isVersementLaisse = (
  prime: Operation,
  autres: AutresVersements,
  proposes: readonly VersementPropose[] = [],
): boolean =>
  hasVersementARefaire(prime, autres, {
    ajout: getSomme(proposes.map(({ mtAbondement }) => mtAbondement)),
    montant: getSomme(proposes.map(({ mtVersement }) => mtVersement)),
    plans: proposes,
  });
