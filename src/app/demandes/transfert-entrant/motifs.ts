import { isChez } from '@app/core/demandes/plans-transferables';
import { type Plan } from '@app/core/dispositifs';
import { type AvoirsEligibles } from '@app/core/fonds/avoirs-eligibles.service';
import { isPrete } from '@app/core/fonds/fonds.model';
import { isFerme } from '@app/core/rachat/epargne-retirable';
import { getSomme } from '@app/core/utils/money';

/** Savings that go into a retirement contract; the other reasons bring them into the saver's plans. */
export const VERS_CONTRAT = 'GED_TRANSFERT_ART83';

/** Why savings may be brought here, with the form to fill in. In the order in which they are offered. */
export const MOTIFS = [
  { code: 'GED_TRSF_VEK_INTRA_TC', aide: 'intra_tc', formulaire: 'TRF_IND_INTRA_TC' },
  { code: 'GED_TRSF_VEK_PER_PERCOL', aide: 'per_percol', formulaire: 'TRF_IND_PER_PERCOL' },
  { code: 'GED_TRSF_VEK_PER_PERCOL_ART83', aide: 'per_percol_art83', formulaire: 'TRF_IND_PER_PERCOL' },
  { code: 'GED_TRSF_VEK_ES', aide: 'pee_perco', formulaire: 'TRF_IND_TC_EXT' },
  { code: 'GED_TRSF_VEK_GRP_TOVA', aide: 'groupe_tova', formulaire: 'TRF_IND_GROUPE' },
] as const;

export type Motif = (typeof MOTIFS)[number];

/** Another PER can only go into the collective one. */
export const isVersPer = (motif?: Motif) => motif?.formulaire === 'TRF_IND_PER_PERCOL';

/** An employer has a plan into which the savings go. */
export const isPlanChez = (
  idEntreprise: string,
  plans: readonly Pick<Plan, 'idEntreprise' | 'isContrat' | 'pacte'>[],
  motif?: Motif,
) => plans.some((plan) => isChez(idEntreprise, plan) && !plan.isContrat && (!isVersPer(motif) || !!plan.pacte));

interface Situation {
  plans: readonly Pick<Plan, 'pacte'>[];
  isGroupeTova: boolean;
  /** Some savings of former employers are kept here. */
  hasAnciens: boolean;
}

/** A plan from which a transfer takes what can move: its funds that go, what they are worth, and what stays there. */
export interface PlanQuitte {
  plan: Plan;
  montant: number;
  reste: number;
}

/**
 * Own shares stay where they are, and so do money lent to the employer and what can't be withdrawn. `avoirs`: of the plans whose
 * money has somewhere to go.
 */
export const getQuittes = (laisses: readonly Plan[], avoirs: readonly AvoirsEligibles[]): PlanQuitte[] =>
  laisses.map((plan) => {
    const { idDispositif } = plan;
    const siens = avoirs.find((un) => un.idDispositif === idDispositif)?.fonds ?? [];
    // What an order holds today goes too, if it is still there then.
    const mobiles = siens.filter(
      (fonds) =>
        (fonds.mntArbitrable > 0 || fonds.operationsEnCours.length > 0) &&
        !isPrete(fonds) &&
        !isFerme({ ...fonds, idDispositif }, laisses),
    );
    const restes = plan.positionsSalarieFondsDto.map(({ idFonds, mtBrut, nbParts }) => {
      const { nbPartsArbitrable = 0, operationsEnCours = [] } = mobiles.find((un) => un.idFonds === idFonds) ?? {};
      const partent = [nbPartsArbitrable, ...operationsEnCours.map((ordre) => ordre.nbParts)];
      return nbParts ? (mtBrut * getSomme([nbParts, ...partent.map((parts) => -parts)], 6)) / nbParts : 0;
    });
    return {
      plan: {
        ...plan,
        positionsSalarieFondsDto: plan.positionsSalarieFondsDto.filter(({ idFonds }) =>
          mobiles.some((un) => un.idFonds === idFonds),
        ),
      },
      montant: getSomme(mobiles.map(({ mntArbitrable }) => mntArbitrable)),
      reste: getSomme(restes),
    };
  });

/** The reasons that hold for a saver. Savings kept elsewhere can always be brought. */
export function getMotifsOfferts({ plans, isGroupeTova, hasAnciens }: Situation): Motif[] {
  const hasPacte = plans.some(({ pacte }) => pacte);
  const offerts: Record<Motif['code'], boolean> = {
    GED_TRSF_VEK_INTRA_TC: hasAnciens,
    GED_TRSF_VEK_PER_PERCOL: hasPacte,
    GED_TRSF_VEK_PER_PERCOL_ART83: hasPacte,
    GED_TRSF_VEK_ES: true,
    GED_TRSF_VEK_GRP_TOVA: isGroupeTova,
  };
  return MOTIFS.filter(({ code }) => offerts[code]);
}
