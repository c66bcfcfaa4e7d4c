import { type Demande } from '../demandes/demandes.model';
import { getFamille } from '../dispositifs/types';
import { type Individu } from '../individu/individu.model';
import { getDernierRetrait } from '../rachat/echeancier';
import { isProgrammeOffert } from '../rachat/programme-offert';
import { type RachatProgramme } from '../rachat/rachat.model';
import { getAujourdhui, getJour } from '../utils/dates';
import { getSomme } from '../utils/money';
import { type Contexte, getAbondables, getJourAjout, getPremierPlacement } from '../versement/encore-abonde';
import { type Instruction, type Operation } from './operation.model';
import { getGenre } from './genres';
import { getJourPrevu, isLimitePassee } from './lettres';
import { getAjout, getDettesPayees, getRetenues, hasPlacement } from './reglements';
import { getDossier, getSuivi, isFini } from './suivi';

/** The withdrawals that go on when one is cancelled: what was signed as one may be several operations. */
export const getAutresRetraits = (retrait: Operation, retraits: readonly Operation[], demandes: Demande[]) =>
  retraits.filter(
    (autre) => autre.idOpeInd !== retrait.idOpeInd && !isFini(getSuivi(autre, { ds: getDossier(autre, demandes) })),
  );

const getEvenement = ({ codeMotifDeblocage, idEnt, dateDeLaDemande }: Operation) =>
  [codeMotifDeblocage, idEnt, dateDeLaDemande && getJour(dateDeLaDemande)].join();

/** An event frees the savings of an employer once: another withdrawal uses it, be it over or not. */
const isEvenementPris = (retrait: Operation, retraits: readonly Operation[]) =>
  retrait.typeAvoirs === 'INDISPO' &&
  retraits.some(
    (autre) =>
      autre.idOpeInd !== retrait.idOpeInd &&
      autre.typeAvoirs === 'INDISPO' &&
      autre.statut !== 'ANNULE' &&
      getEvenement(autre) === getEvenement(retrait),
  );

/** The regular withdrawals that may go on when one is cancelled: no record tells which it belongs to. */
export const getReguliers = <Regulier extends Pick<RachatProgramme, 'idEnt'>>(
  { codeMotifDeblocage, idEnt }: Operation,
  programmes: readonly Regulier[],
) => (codeMotifDeblocage ? [] : programmes.filter((programme) => programme.idEnt === idEnt));

/** Regular withdrawals that found nothing on a day since have ended, and are in no list any more. */
const isFinPossible = ({ codeMotifDeblocage, idEnt, dateDeLaDemande }: Operation, epargnant?: Partial<Individu>) =>
  !codeMotifDeblocage &&
  !!dateDeLaDemande &&
  getJour(dateDeLaDemande) <= getDernierRetrait(getAujourdhui()) &&
  isProgrammeOffert(epargnant, [{ idEntreprise: idEnt }]);

/** What the cancellation of a withdrawal leaves, as the names of its texts. `retraits`, `programmes`: all of the saver's. */
export function getSuitesRetrait(
  retrait: Operation,
  retraits: readonly Operation[],
  programmes: readonly Pick<RachatProgramme, 'idEnt'>[],
  demandes: Demande[],
  epargnant?: Partial<Individu>,
): string[] {
  const hasAutres = getAutresRetraits(retrait, retraits, demandes).length > 0;
  const hasReguliers = getReguliers(retrait, programmes).length > 0;
  const suites = [
    ...(hasAutres ? ['autres_retraits'] : []),
    ...(isEvenementPris(retrait, retraits) ? ['evenement_pris'] : []),
  ];
  return [
    ...(suites.length ? suites : ['avant']),
    ...(hasReguliers ? ['retraits_reguliers'] : isFinPossible(retrait, epargnant) ? ['reguliers_finis'] : []),
    // Creditors were to get some of it: they may get it of the next one.
    ...((hasAutres || hasReguliers) && getDettesPayees(retrait) ? ['dettes'] : []),
  ];
}

/** The same of a switch: money that leaves its plan may have ended regular withdrawals, too. */
export function getSuitesArbitrage(arbitrage: Operation, epargnant?: Partial<Individu>): string[] {
  const [quittes, vises] = ['Source', 'Cible'].map((sens) =>
    (arbitrage.instructions ?? [])
      .filter(({ indicateurArbitrage }) => indicateurArbitrage === sens)
      .map(({ idDispositif }) => idDispositif),
  );
  const isAilleurs = vises.some((id) => !quittes.includes(id));
  return ['avant', ...(isAilleurs && isFinPossible(arbitrage, epargnant) ? ['reguliers_finis'] : [])];
}

/** The employer adds to this payment, of what it gives this year or later: what was placed after it may have got less. */
export const isAbonde = (operation: Operation) =>
  getGenre(operation).ordre === 'versement' &&
  !!getAjout(operation) &&
  getJourAjout(operation) >= getJour(getAujourdhui()).slice(0, 4);

const getAnnee = (operation: Operation) => getJourPrevu(operation)?.slice(0, 4);

/** A bonus that is placed, and can be placed anew: it may earn the top-up that another order of its employer gives up. */
export function isPrimeAReplacer(prime: Operation, autre: Operation): boolean {
  const annee = getAnnee(autre);
  return (
    getGenre(prime).lettre === 'prime' &&
    prime.idEnt === autre.idEnt &&
    hasPlacement(prime) &&
    !isLimitePassee(prime) &&
    // Each year has its own limit.
    (!annee || (getAnnee(prime) ?? annee) === annee)
  );
}

/** The same of a payment that is made once. */
function isVersementARefaire(versement: Operation, annule: Operation): boolean {
  const annee = getJourAjout(annule).slice(0, 4);
  return (
    getGenre(versement).ordre === 'versement' &&
    versement.idEnt === annule.idEnt &&
    !!versement.operationAnnulable &&
    getJourAjout(versement).startsWith(annee) &&
    // Made anew on the last days of a year, it would count for the next one.
    getJour(getPremierPlacement()).slice(0, 4) <= annee
  );
}

/** What an order places itself in plans of the same family as another one: only there a top-up counts for both. */
const getPlacesComme = (ordre: Operation, autre: Operation) =>
  getRetenues(ordre).filter(
    (ligne) =>
      ligne.origineAvoirs !== 'ABD' && getRetenues(autre).some((sienne) => getFamille(sienne) === getFamille(ligne)),
  );

/** The payments under way that are made once, bonuses too, and what tells whether another one would earn something. */
export interface AutresVersements extends Contexte {
  versements: readonly Operation[];
}

/**
 * What the cancellation of a payment leaves besides the money: a top-up that a bonus or another payment can earn now, unless it
 * was last year's. `autres`: absent where nobody knows.
 */
export function getSuitesVersement(versement: Operation, autres?: AutresVersements): string[] {
  if (!isAbonde(versement)) return getAjout(versement) ? ['ajout_perdu'] : [];
  if (!autres) return ['ajout_peut_etre'];
  const { dateDeLaDemande: debut } = versement;
  const suivants = autres.versements.filter(
    (autre) => !(debut && autre.dateDeLaDemande && getJour(autre.dateDeLaDemande) < getJour(debut)),
  );
  const getMontant = (lignes: readonly Instruction[]) => getSomme(lignes.map(({ montantNet }) => montantNet));
  const [cede, paye] = [getAjout(versement)!.montant, getMontant(getAbondables(getRetenues(versement), autres))];
  /** A euro more. Employers add most to what is paid first: what came later and got as much for each euro gains nothing. */
  const isPlusAbonde = (autre: Operation, places: readonly Instruction[]) => {
    const montant = getMontant(places);
    return montant > 0 && montant * cede >= ((getAjout(autre)?.montant ?? 0) + 1) * paye;
  };
  const isPrime = (autre: Operation) =>
    isPrimeAReplacer(autre, versement) && isPlusAbonde(autre, getPlacesComme(autre, versement));
  const isVersement = (autre: Operation) =>
    isVersementARefaire(autre, versement) &&
    isPlusAbonde(autre, getAbondables(getPlacesComme(autre, versement), autres));
  return [...(suivants.some(isPrime) ? ['prime'] : []), ...(suivants.some(isVersement) ? ['versement'] : [])];
}
