import { type FondsOffert, getCleFonds } from '@app/core/fonds';
import { repartirSelonMinimum, type Support } from '@app/core/versement';

type Raison = 'ferme' | 'petit' | 'refuse' | 'quitte';
/** A fund that has its share of what is there, and takes nothing, with the reason. */
export interface SansPart {
  fonds: string;
  raison: Raison;
}

/** Amounts by fund, as `Repartition` has them. */
export interface PartageFonds {
  lignes: Record<string, number>;
  sans: readonly SansPart[];
}

export interface Ecartes {
  /** Why a fund on offer is to take nothing. The share of one that was refused is left to the saver. */
  getRaison?: (fonds: Support) => Raison | undefined;
  /** Held in what takes no money: its share goes to the others, or is left to the saver too. */
  fermes?: readonly FondsOffert[];
  isFermeLaisse?: boolean;
}

/** Shares money out over the funds on offer as their `mtBrut`, as far as each can take its share. */
export function partagerCommeAvoirs(
  total: number,
  offerts: readonly Support[],
  { getRaison = () => undefined, fermes = [], isFermeLaisse }: Ecartes = {},
): PartageFonds {
  const isMeme = (a: FondsOffert) => (b: FondsOffert) => a.idFonds === b.idFonds && !a.aLire === !b.aLire;
  const refuses = offerts.filter((fonds) => getRaison(fonds) === 'refuse');
  const autres = [...refuses, ...fermes];
  const laisses = isFermeLaisse ? autres : autres.filter((tenu) => refuses.some(isMeme(tenu)));
  const ouverts = offerts.filter((fonds) => !getRaison(fonds));
  const lignes = repartirSelonMinimum(total, ouverts, autres, laisses);
  const preneurs = ouverts.filter((fonds) => lignes[getCleFonds(fonds)]);
  const sans = [...offerts, ...fermes]
    .filter((tenu) => tenu.mtBrut && !preneurs.some(isMeme(tenu)))
    .map((tenu): [string, Raison] => {
      const offert = offerts.find(isMeme(tenu));
      return [tenu.libelleFonds, offert ? (getRaison(offert) ?? 'petit') : 'ferme'];
    });
  return { lignes, sans: [...new Map(sans)].map(([fonds, raison]) => ({ fonds, raison })) };
}
