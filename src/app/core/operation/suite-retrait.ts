import { type Demande } from '../demandes/demandes.model';
import { type RachatProgramme } from '../rachat/rachat.model';
import { getJour } from '../utils/dates';
import { type Operation } from './operation.model';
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

/** What the cancellation of a withdrawal leaves, as the names of its texts. `retraits`, `programmes`: all of the saver's. */
export function getSuitesRetrait(
  retrait: Operation,
  retraits: readonly Operation[],
  programmes: readonly Pick<RachatProgramme, 'idEnt'>[],
  demandes: Demande[],
): string[] {
  const suites = [
    ...(getAutresRetraits(retrait, retraits, demandes).length ? ['autres_retraits'] : []),
    ...(isEvenementPris(retrait, retraits) ? ['evenement_pris'] : []),
  ];
  return [
    ...(suites.length ? suites : ['avant']),
    ...(getReguliers(retrait, programmes).length ? ['retraits_reguliers'] : []),
  ];
}
