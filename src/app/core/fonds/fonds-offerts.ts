import { type PositionFonds } from '../dispositifs/dispositifs.model';
import { type JourPrix } from './fonds.model';
import { getEuros, type Repartition, type Total } from '../utils/repartition';

/** A fund to which an order may bring money. What is not known of it is not shown. */
export interface FondsOffert extends Partial<PositionFonds> {
  idFonds: string;
  libelleFonds: string;
  /** The plan's record that takes the money. */
  idDispositif?: string;
  /** The pocket of the plan, where several offer the same funds. */
  groupe?: string;
  /** The flow that offers it, for the top-up that it earns there: a payment, or a bonus. */
  typeParcours?: 'VV' | 'prime';
  /** What the flow places here earns the employer's top-up. */
  isAbonde?: boolean;
  /** The least and the most that it takes, in euros. */
  min?: number;
  max?: number;
  /** The price that counts, where there is none each day. */
  prochainPrix?: JourPrix;
  /** The back end has no sheet of this fund. */
  sansFiche?: boolean;
  /** Those of the piloted plan for which it stands: the saver reads what there is to know of each. */
  aLire?: readonly FondsOffert[];
}

const OUVERTURES = { VV: 'vvautoriseC', INT: 'flagINT', RSP: 'flagRSP' } as const;

/** The fund takes money: at all, or what is paid in, profit-sharing or participation. Without a status it is active. */
export const prendArgent = (
  { statutFonds = 'Actif', fondsVerrouille, ...fonds }: Partial<PositionFonds>,
  origine?: keyof typeof OUVERTURES,
) => statutFonds === 'Actif' && !fondsVerrouille && (!origine || !!fonds[OUVERTURES[origine]]);

/** The identity of a fund in a plan: one with several records offers the same fund more than once. */
export const getCleFonds = ({ idDispositif, idFonds }: FondsOffert) =>
  idDispositif ? `${idDispositif}-${idFonds}` : idFonds;

/** The funds that take something, with their euros: what an order is made of. */
export function getFondsChoisis<T extends FondsOffert>(total: Total, repartition: Repartition, fonds: readonly T[]) {
  const euros = getEuros(total, repartition);
  return fonds.flatMap((f) => (euros[getCleFonds(f)] ? [{ ...f, montant: euros[getCleFonds(f)] }] : []));
}
