import { type Plan } from '@app/core/dispositifs';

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

interface Situation {
  plans: Pick<Plan, 'mtBrut' | 'idEntreprise' | 'pacte'>[];
  idEntreprise: string;
  isGroupeTova: boolean;
}

/** What is kept here already, by plans of a former employer. */
export const getAnciens = <P extends Situation['plans'][number]>(plans: readonly P[], idEntreprise: string): P[] =>
  plans.filter((plan) => plan.mtBrut > 0 && String(plan.idEntreprise) !== String(idEntreprise));

/** The reasons that hold for a saver. Savings kept elsewhere can always be brought. */
export function getMotifsOfferts({ plans, idEntreprise, isGroupeTova }: Situation): Motif[] {
  const hasPacte = plans.some(({ pacte }) => pacte);
  const offerts: Record<Motif['code'], boolean> = {
    GED_TRSF_VEK_INTRA_TC: getAnciens(plans, idEntreprise).length > 0,
    GED_TRSF_VEK_PER_PERCOL: hasPacte,
    GED_TRSF_VEK_PER_PERCOL_ART83: hasPacte,
    GED_TRSF_VEK_ES: true,
    GED_TRSF_VEK_GRP_TOVA: isGroupeTova,
  };
  return MOTIFS.filter(({ code }) => offerts[code]);
}
