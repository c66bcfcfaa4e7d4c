import { isComptabilisee } from './chronologie';
import { getGenre } from './genres';
import { type Instruction, type Operation } from './operation.model';

/** Employers that call some operations by their own names. */
const NOMS_PROPRES: Record<string, string[]> = {
  '24101': ['SOUSABDCONGES_PAYES', 'SOUSABDAMORCAGE'],
  '396296': ['TRSFGAG_CASHARB_AK', 'TRSFPER_CASH_ARB_AK'],
  '28365': ['SOUSINTEXC'],
  '885311': ['SOUSVVENTNORMAL'],
  '521915': ['TRSFGAG_TITRAUG_CAP'],
};
const TYPES_NOMMES = ['SOUS', 'RACH_HE', 'RACH_AE'];
const CLE = 'operation.codeLibelleComm.';

/** Details and lists have their own collections of such names. */
type Lieu = 'TALVIRE' | 'DUNAREL';

/** The texts that name an operation: its employer's own, or undefined. */
export function getNomsPropres({ type, codeEnt = '', codeLibelleComm }: Operation, lieu: Lieu): string | undefined {
  const isNomme = NOMS_PROPRES[codeEnt]?.includes(codeLibelleComm);
  const isGeneral = !TYPES_NOMMES.includes(type) && codeEnt !== '521915';
  return isNomme && !isGeneral ? `quor-core:operations-${codeEnt}-${lieu}` : undefined;
}

/** The name of an operation, as a translation key. Days are placed once they are booked. */
export const getCleLibelle = (operation: Operation, lieu: Lieu) =>
  getGenre(operation).lettre === 'jours' && !isComptabilisee(operation)
    ? 'quor-core:operations#operation.jours_a_placer'
    : `${getNomsPropres(operation, lieu) ?? 'quor-core:operations'}#${CLE}${operation.codeLibelleComm}`;

export const getNomPlan = ({ libelleDispositifMetier, nomDispositif }: Instruction) =>
  libelleDispositifMetier || nomDispositif || '';
