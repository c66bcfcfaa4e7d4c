import { type Plan } from '../dispositifs/dispositifs.model';
import { getGenre, getNomType, isDejaSuivi } from './genres';
import { isComptabilisee } from './etat';
import { type Instruction, type Operation, type OperationPer } from './operation.model';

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
const BDB = 'quor-core:bdb#ui.page.';

/** Details and lists have their own collections of such names. */
const COLLECTIONS = { details: 'TALVIRE', listes: 'DUNAREL' } as const;
type Lieu = keyof typeof COLLECTIONS;

/** The texts that name an operation: its employer's own, or undefined. */
export function getNomsPropres({ type, codeEnt = '', codeLibelleComm }: Operation, lieu: Lieu): string | undefined {
  const isNomme = NOMS_PROPRES[codeEnt]?.includes(codeLibelleComm);
  const isGeneral = !TYPES_NOMMES.includes(type) && codeEnt !== '521915';
  return isNomme && !isGeneral ? `quor-core:operations-${codeEnt}-${COLLECTIONS[lieu]}` : undefined;
}

/** The name of an operation, as a translation key. Days are placed once they are booked. */
export function getCleLibelle(operation: Operation, lieu: Lieu): string {
  if (isDejaSuivi(operation)) return 'quor-core:operations#operation.conseil';
  return getGenre(operation).lettre === 'jours' && !isComptabilisee(operation)
    ? 'quor-core:operations#operation.jours_a_placer'
    : `${getNomsPropres(operation, lieu) ?? 'quor-core:operations'}#${CLE}${operation.codeLibelleComm}`;
}

/** What it is called where that name has no text. A bonus is no payment of the saver. */
export const getCleGenre = (operation: Pick<Operation, 'type' | 'casDeGestion'>) =>
  `suivi#genre.${getGenre(operation).lettre === 'prime' ? operation.casDeGestion : getNomType(operation.type)}`;

/** The name of an operation of a retirement contract, by its code: in lists, and in their filter. */
export const getNomPer = (code: string) => `${BDB}versement-pel.codeRegOpe.${code}`;

/** Its type in full, for its details: a key, and the record's own word where that has no text. */
export function getTypePer({ versement, arbitrage }: OperationPer) {
  const { codeTypeArbitrage = '', libelleTypeArbitrage } = arbitrage?.gestionFinanciere ?? {};
  return versement
    ? {
        cle: `${BDB}versement-pel.codeTypeVersement.${versement.codeTypeVersement}`,
        mot: versement.libelleTypeVersement,
      }
    : { cle: `${BDB}arbitrage-pel.codeTypeArbitrage.${codeTypeArbitrage}`, mot: libelleTypeArbitrage };
}

/** As the saver knows it, or as the record alone names it. */
export const getNomPlan = (
  {
    idDispositif,
    libelleDispositifMetier,
    nomDispositif,
  }: Partial<Pick<Instruction, 'idDispositif' | 'libelleDispositifMetier' | 'nomDispositif'>>,
  plans: readonly Pick<Plan, 'idDispositif' | 'nomExact'>[] = [],
) =>
  plans.find((plan) => plan.idDispositif === idDispositif)?.nomExact || libelleDispositifMetier || nomDispositif || '';
