import { type CarteConseil, type Tarif } from '@app/core/divep';
import { COMMANDES } from '@app/core/envoi/commande';
import { comparerRisques, type EffetOrdre, type Prevision, toFondsPlace } from '@app/core/flux/effet';
import { type Plan } from '@app/core/dispositifs/dispositifs.model';
import { type Mouvement } from '@app/core/operation/mouvement';
import { getSomme } from '@app/core/utils/money';
import {
  getMouvementsConseil,
  type MouvementConseil,
  payerConseil,
  type PlacementConseil,
  type Proposition,
} from './proposition';

/** Forecast of an advice. `montant` is all that it may move. */
export interface PrevisionConseil extends Prevision {
  proposition: Proposition;
  /** Bought funds. */
  achetes: PlacementConseil[];
  /** It would move no more than its price: all stays as it is. */
  isTropPeu: boolean;
  tarif: Tarif;
}

const getTotal = (mouvements: readonly MouvementConseil[]) => getSomme(mouvements.map(({ montant }) => montant));

/** What the money that moves can lose, before and after. */
export function getRisquesConseil(placements: readonly PlacementConseil[]) {
  const { ventes, achats } = getMouvementsConseil(placements);
  const [vendus, achetes] = [ventes, achats].map((mouvements) =>
    mouvements.map(({ fonds, montant }) => ({ ...fonds, montant })),
  );
  return comparerRisques(vendus, achetes);
}

export function getPrevisionConseil(
  proposee: Proposition,
  { nomExact: libelle, idDispositif }: Pick<CarteConseil, 'nomExact' | 'idDispositif'>,
  prix: Tarif,
  raison: string,
): PrevisionConseil {
  const proposition = { ...proposee, placements: payerConseil(proposee.placements, prix.tarif) };
  const { montant, placements } = proposition;
  const { ventes, achats } = getMouvementsConseil(placements);
  // Its price is taken from what is sold: without a sale nobody pays.
  const tarif: Tarif =
    ventes.length || prix.modeTarification !== 'PAYANT' ? prix : { modeTarification: 'GRATUIT', tarif: 0 };
  const mouvements: EffetOrdre = {
    depart: {
      type: 'vente',
      montant: getTotal(ventes),
      libelle,
      ventes: ventes.map(({ fonds, nbParts, ...vente }) => ({
        idFonds: fonds.idFonds,
        libelle: fonds.libelleFonds,
        montant: vente.montant,
        parts: nbParts,
      })),
    },
    arrivees: [
      {
        type: 'place',
        idDispositif,
        montant: getTotal(achats),
        libelle,
        fonds: achats.map(({ fonds, ...achat }) => toFondsPlace({ ...fonds, ...achat })),
      },
    ],
  };
  return {
    montant,
    proposition,
    achetes: achats.map(({ fonds }) => fonds),
    isTropPeu: !ventes.length && getMouvementsConseil(proposee.placements).ventes.length > 0,
    tarif,
    raison: raison || (montant ? '' : 'divep#ui.page.divep.accueil.sans_montant_explication'),
    // An advice that moves nothing names no plan.
    commande: COMMANDES.conseil(ventes.length ? idDispositif : undefined),
    effet: {
      ...(ventes.length && {
        ...mouvements,
        frais: tarif.modeTarification === 'INDISPONIBLE' ? undefined : tarif.tarif,
        annulable: 'avant_vente',
      }),
      ...getRisquesConseil(placements),
    },
  };
}

/** What an advice sells, by due date: money stays in its plan. */
export function getMouvement({ placements }: Proposition, plans: readonly Plan[]): Mouvement {
  const ventes = getMouvementsConseil(placements).ventes.flatMap(({ fonds, montant }) =>
    plans.flatMap(({ idDispositif, positionsSalarieFondsDto: tenus }) =>
      tenus
        .filter(({ idFonds }) => String(idFonds) === fonds.idFonds)
        .flatMap(({ idFonds, positionSalarieFondsEchDto: echeances }) =>
          echeances.map(({ dtEcheance: echeance, mtBrut }) => ({
            idDispositif,
            idFonds,
            echeance,
            montant: (mtBrut * montant) / fonds.avant,
          })),
        ),
    ),
  );
  return { ventes, achats: ventes.map(({ idDispositif, montant }) => ({ idDispositif, montant })) };
}
