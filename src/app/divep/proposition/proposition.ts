import { type PositionFonds } from '@app/core/dispositifs/dispositifs.model';
import { type FondsOffert } from '@app/core/fonds/fonds-offerts';
import { calculPartsWithPrecision, getArrondis, getRepartition, getReste, getSomme } from '@app/core/utils/money';
import {
  CLASSES,
  type Classe,
  type FondsConseille,
  type FondsDetaille,
  type LigneFonds,
} from '@app/core/divep/divep.model';

type Periode = 'avant' | 'apres';

/** The advised funds of a project, and their costs. */
export interface Proposition {
  /** All that advice may move, in euros. */
  montant: number;
  cibles: FondsConseille[];
  details: FondsDetaille[];
  placements: PlacementConseil[];
  /** Held in funds that the employer offers no more: they stay as they are. */
  restantes: PositionFonds[];
  frais: FraisConseil;
}

/** A fund as it is held, and as it should be. */
export interface PlacementConseil extends FondsOffert {
  /** Euros, then percent of all that is advised on. */
  avant: number;
  apres: number;
  partAvant: number;
  partApres: number;
  /** Held now. */
  nbParts: number;
}

export interface MouvementConseil {
  fonds: PlacementConseil;
  montant: number;
  /** Sold; what is bought has no price yet. */
  nbParts: number;
}

/** Holdings in funds that are open to advice: advice moves them only where the employer still offers the fund. */
export function getPositions(tenues: readonly PositionFonds[], offerts: readonly PositionFonds[]) {
  const ouvertes = tenues.filter(
    ({ modeAdhesionDivEp, mtBrut }) => mtBrut && ['D', 'G'].includes(modeAdhesionDivEp ?? ''),
  );
  // An employer that tells of no fund at all closes none.
  const isOffert = ({ codeFonds }: PositionFonds) =>
    !offerts.length || offerts.some((offert) => offert.codeFonds === codeFonds);
  return { conseillees: ouvertes.filter(isOffert), restantes: ouvertes.filter((position) => !isOffert(position)) };
}

/** The funds that take part: those that are wanted, then the others that hold something. */
export const getFondsConcernes = (positions: readonly PositionFonds[], cibles: readonly FondsConseille[]) => [
  ...new Set([...cibles, ...positions].map(({ idFonds }) => String(idFonds))),
];

/**
 * Shares what is held out as it should be: not a cent more is bought than sold, and the shares make 100 %. `connus` name
 * the funds.
 */
export function getPlacementsConseil(
  positions: readonly PositionFonds[],
  cibles: readonly FondsConseille[],
  connus: readonly Pick<PositionFonds, 'idFonds' | 'libelleFonds' | 'SRRI'>[],
): PlacementConseil[] {
  const montant = getSomme(positions.map(({ mtBrut }) => mtBrut));
  const fonds = getFondsConcernes(positions, cibles).map((idFonds) => {
    const tenues = positions.filter((position) => String(position.idFonds) === idFonds);
    const memes = [...connus, ...tenues].filter((fond) => String(fond.idFonds) === idFonds);
    return {
      ...tenues[0],
      idFonds,
      libelleFonds: memes.find(({ libelleFonds }) => libelleFonds)?.libelleFonds ?? idFonds,
      SRRI: memes.find(({ SRRI }) => SRRI)?.SRRI,
      mtBrut: getSomme(tenues.map(({ mtBrut }) => mtBrut)),
      nbParts: getSomme(
        tenues.map(({ nbParts }) => nbParts),
        6,
      ),
      cible: cibles.find((cible) => String(cible.idFonds) === idFonds)?.pourcentage ?? 0,
    };
  });
  const partager = (total: number, poids: number[]) => (poids.some(Boolean) ? getRepartition(total, poids) : poids);
  const avant = fonds.map(({ mtBrut }) => mtBrut);
  const apres = partager(
    montant,
    fonds.map(({ cible }) => cible),
  );
  const [partAvant, partApres] = [avant, apres].map((montants) => partager(100, montants));
  return fonds.map(({ cible: _, ...fond }, i) => ({
    ...fond,
    avant: avant[i],
    apres: apres[i],
    partAvant: partAvant[i],
    partApres: partApres[i],
  }));
}

/** What is bought is less by the price of the advice. Where no more than that would be bought, all stays as it is. */
export function payerConseil(placements: readonly PlacementConseil[], prix: number): PlacementConseil[] {
  const voulus = placements.map(({ apres }) => apres);
  const payes = getRepartition(Math.max(0, getReste(getSomme(voulus), [prix])), voulus);
  const achats = placements.map(({ avant }, i) => Math.max(0, getReste(payes[i], [avant])));
  const isUtile = getSomme(achats) > prix;
  return placements.map((placement, i) => ({ ...placement, apres: isUtile ? payes[i] : placement.avant }));
}

/** Sales and purchases, the largest first. */
export function getMouvementsConseil(placements: readonly PlacementConseil[]) {
  const mouvements = placements
    .map((fonds): MouvementConseil => {
      const ecart = getReste(fonds.apres, [fonds.avant]);
      const nbParts = ecart < 0 ? calculPartsWithPrecision(-ecart, fonds.nbParts, fonds.avant, fonds) : 0;
      return { fonds, montant: ecart, nbParts };
    })
    .filter(({ montant }) => montant)
    .sort((a, b) => Math.abs(b.montant) - Math.abs(a.montant));
  return {
    ventes: mouvements.filter(({ montant }) => montant < 0).map((vente) => ({ ...vente, montant: -vente.montant })),
    achats: mouvements.filter(({ montant }) => montant > 0),
  };
}

/** Percent of the money; of what is not told, "unknown". */
export interface LigneRepartie {
  classe: Classe | 'unknown';
  libelle: string;
  avant: number;
  apres: number;
}

/** The kinds of investment behind the funds. The rest, of which funds say nothing, comes last: all of it is nothing. */
export function getLignesReparties(
  type: LigneFonds['type'],
  placements: readonly PlacementConseil[],
  details: readonly FondsDetaille[],
): LigneRepartie[] {
  const lignes = new Map<string, { classe: Classe; libelle: string; avant: number; apres: number }>();
  for (const { idFonds, partAvant, partApres } of placements) {
    const detail = details.find((fond) => String(fond.idFonds) === idFonds);
    for (const { codeSousType, codeType, libelleType, taux, ...ligne } of detail?.repartitionFondsDivEp ?? []) {
      // What has no name of its own joins the rest.
      if (ligne.type !== type || !CLASSES.includes(codeSousType)) continue;
      const libelle = (type === 'CLASSES_ACTIFS' ? codeType : libelleType) ?? '';
      const tenue = lignes.get(`${codeSousType}/${libelle}`) ?? { classe: codeSousType, libelle, avant: 0, apres: 0 };
      lignes.set(`${codeSousType}/${libelle}`, {
        ...tenue,
        avant: tenue.avant + partAvant * taux,
        apres: tenue.apres + partApres * taux,
      });
    }
  }
  const connues = [...lignes.values()];
  if (!connues.length) return [];
  const arrondir = (periode: Periode) => {
    const parts = connues.map((ligne) => ligne[periode]);
    const reste = getReste(100, [parts.reduce((a, b) => a + b, 0)]);
    return getRepartition(100, [...parts, Math.max(0, reste)]);
  };
  const [avant, apres] = [arrondir('avant'), arrondir('apres')];
  return [...connues, { classe: 'unknown' as const, libelle: '' }]
    .map((ligne, i) => ({ ...ligne, avant: avant[i], apres: apres[i] }))
    .filter((ligne) => ligne.avant || ligne.apres)
    .sort((a, b) => rang(a) - rang(b) || b.avant - a.avant);
}

const rang = ({ classe }: LigneRepartie) => (classe === 'unknown' ? CLASSES.length : CLASSES.indexOf(classe));

/** Euros a year, and their percentage of the money. */
export interface CoutAnnuel {
  montant: number;
  part: number;
}

/** Fees of an advice. One that is not known is absent, and the total with it. */
export interface FraisConseil {
  tenue?: CoutAnnuel;
  fonds?: CoutAnnuel;
  total?: CoutAnnuel;
}

/** `facture` is what all money with the employer costs: advised money bears its share. */
export function getFrais(montant: number, totalEmployeur: number, facture?: number, prorata?: number): FraisConseil {
  const toFrais = (frais: number): CoutAnnuel => ({
    montant: getArrondis(frais, 2),
    part: montant ? getArrondis((getArrondis(frais, 2) * 100) / montant, 2) : 0,
  });
  const tenue = facture === undefined ? undefined : toFrais(totalEmployeur ? (facture * montant) / totalEmployeur : 0);
  const fonds = prorata === undefined ? undefined : toFrais(montant * prorata);
  if (!tenue || !fonds) return { tenue, fonds };
  return {
    tenue,
    fonds,
    total: { montant: getSomme([tenue.montant, fonds.montant]), part: getSomme([tenue.part, fonds.part]) },
  };
}
