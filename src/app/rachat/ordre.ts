import { type Dispositif } from '@app/core/dispositifs/dispositifs.model';
import { type Operation } from '@app/core/operation/operation.model';
import { calculPartsWithPrecision, getArrondisInf, getReste, getSomme } from '@app/core/utils/money';
import {
  type Avoirs,
  type DemandeRachat,
  type DispositifRachat,
  type FondsEligible,
  type InstructionRachat,
  type PositionsEligibles,
  type SeuilRachat,
} from '@app/core/rachat/rachat.model';

/** A plan from which something can be withdrawn, with what the saver's own plan says of it. */
export interface PlanRachat extends DispositifRachat {
  /** Takes one amount for all its funds. */
  isPilote: boolean;
  profilDeRisque?: string;
  codeRegroupement?: string;
}

/** All of it, all but what was deducted from the income, or amounts by fund. */
export type ChoixRachat = 'TOTAL' | 'TOTAL-VVDF' | 'PARTIEL';

/** Amounts in euros by fund; a piloted plan has one for all its funds. */
export type Montants = Record<string, number>;
export const TOUT_PILOTE = 'pilote';

/** What the saver takes of the plans of one card. */
export interface SaisieCarte {
  /** By plan. */
  plans: Record<string, Montants>;
  /** Only what was locked is taken; what is available stays. */
  sansDispo?: boolean;
}

/** The price that the order waits for, by plan and fund. */
export type Seuils = Record<string, SeuilRachat>;
export const cleSeuil = (idDispositif: string, idFonds: string) => `${idDispositif}/${idFonds}`;

/** Whose money is asked for, and what of it. */
export interface Retrait {
  /** "DISPO" for available savings, "INDISPO" for an early release: it takes what was locked first. */
  avoirs: Avoirs;
  choix: ChoixRachat;
  /** By card. */
  saisies: Record<string, SaisieCarte>;
  seuils: Seuils;
}

export type LigneRachat = InstructionRachat & { libelleFonds: string };

export function completerPositions(
  { dispositifs }: PositionsEligibles,
  plans: readonly Dispositif[] = [],
): PlanRachat[] {
  return dispositifs.map((dispositif) => {
    const plan = plans.find(({ idDispositif }) => idDispositif === dispositif.idDispositif);
    const maitre = plans.find(({ idDispositif }) => idDispositif === dispositif.idDispositifMaitre);
    const precisionOf = (id: string) =>
      plan?.positionsSalarieFondsDto.find(({ idFonds }) => idFonds === id)?.precisionParts;
    return {
      ...dispositif,
      flagDeployePacte: maitre?.flagDeployePacte ?? dispositif.flagDeployePacte,
      isPilote: plan?.modeGestionDispositif === 'PILOTE',
      profilDeRisque: plan?.profilePilotageDto?.profilDeRisque,
      codeRegroupement: plan?.codeRegroupement,
      fonds: dispositif.fonds.map((fonds) => ({ precisionParts: precisionOf(fonds.idFonds), ...fonds })),
    };
  });
}

/** The most that can be taken of a fund. */
export const getMaximum = (fonds: FondsEligible, avoirs: Avoirs, sansDispo = false) =>
  getSomme([!sansDispo && fonds.mtBrutDispo, avoirs === 'INDISPO' && fonds.mtBrutIndispo].map(Number));

export const getMaximumPlan = ({ fonds }: PlanRachat, avoirs: Avoirs, sansDispo = false) =>
  getSomme(fonds.map((fond) => getMaximum(fond, avoirs, sansDispo)));

/** What was typed for a card, within what its plans still have. */
export function limiter(saisie: SaisieCarte, plans: readonly PlanRachat[], avoirs: Avoirs): SaisieCarte {
  const { sansDispo } = saisie;
  const maximumOf = (plan: PlanRachat, cle: string) => {
    if (plan.isPilote) return cle === TOUT_PILOTE ? getMaximumPlan(plan, avoirs, sansDispo) : 0;
    const fonds = plan.fonds.find(({ idFonds }) => idFonds === cle);
    return fonds ? getMaximum(fonds, avoirs, sansDispo) : 0;
  };
  const limiterPlan = (plan: PlanRachat) =>
    Object.entries(saisie.plans[plan.idDispositif] ?? {}).flatMap(([cle, montant]) => {
      const max = maximumOf(plan, cle);
      return max ? [[cle, Math.min(montant, max)]] : [];
    });
  return {
    ...saisie,
    plans: Object.fromEntries(plans.map((plan) => [plan.idDispositif, Object.fromEntries(limiterPlan(plan))])),
  };
}

/** The parts that an amount stands for, cut as a hint is. */
export function getPartsAffichees(montant: number, fonds: FondsEligible, avoirs: Avoirs, sansDispo = false): number {
  const parts = getSomme(
    [!sansDispo && fonds.nbPartsDispo, avoirs === 'INDISPO' && fonds.nbPartsIndispo].map(Number),
    6,
  );
  return calculPartsWithPrecision(montant, parts, getMaximum(fonds, avoirs, sansDispo), fonds, getArrondisInf);
}

/** Less than the smallest part: nothing would be sold. */
export const isTropFaible = (montant: number, fonds: FondsEligible) =>
  !calculPartsWithPrecision(
    montant,
    fonds.nbPartsDispo + fonds.nbPartsIndispo,
    fonds.mtBrutDispo + fonds.mtBrutIndispo,
    fonds,
  );

/** Shares an amount out in proportion to what can be taken. The shares add up, and none is above its own limit. */
export function repartir(montant: number, limites: readonly number[]): number[] {
  const cents = limites.map((limite) => Math.round(limite * 100));
  const tout = cents.reduce((a, b) => a + b, 0);
  const voulu = Math.min(Math.round(montant * 100), tout);
  if (!tout) return limites.map(() => 0);
  const exactes = cents.map((limite) => (voulu * limite) / tout);
  const parts = exactes.map((exacte, i) => Math.min(Math.floor(exacte), cents[i]));
  let reste = voulu - parts.reduce((a, b) => a + b, 0);
  const parReste = exactes.map((exacte, i) => ({ i, reste: exacte - parts[i] })).sort((a, b) => b.reste - a.reste);
  while (reste > 0) {
    for (const { i } of parReste) {
      if (!reste || parts[i] >= cents[i]) continue;
      parts[i]++;
      reste--;
    }
  }
  return parts.map((part) => part / 100);
}

/** What an amount of a fund sells: locked parts first for an early release, available ones before them in the list. */
function vendre(
  { idDispositif, idEnt }: PlanRachat,
  fonds: FondsEligible,
  montant: number,
  { avoirs, seuils }: Retrait,
): LigneRachat[] {
  const { idFonds, libelleFonds, mtBrutDispo, mtBrutIndispo, nbPartsDispo, nbPartsIndispo } = fonds;
  const indispo = avoirs === 'INDISPO' ? Math.min(montant, mtBrutIndispo) : 0;
  const dispo = Math.min(getReste(montant, [indispo]), mtBrutDispo);
  const ligne = (pris: number, tenu: number, nbParts: number, avoirs: Avoirs): LigneRachat => ({
    idDispositif,
    idFonds,
    libelleFonds,
    idEnt,
    // All is exactly all.
    nbParts: pris === tenu ? nbParts : calculPartsWithPrecision(pris, nbParts, tenu, fonds),
    montant: pris,
    avoirs,
    ...seuils[cleSeuil(idDispositif, idFonds)],
  });
  return [
    ligne(dispo, mtBrutDispo, nbPartsDispo, 'DISPO'),
    ligne(indispo, mtBrutIndispo, nbPartsIndispo, 'INDISPO'),
  ].filter((vendue) => vendue.montant > 0 && vendue.nbParts > 0);
}

/** What the withdrawal sells of a plan. */
export function getLignes(plan: PlanRachat, retrait: Retrait): LigneRachat[] {
  const { avoirs, choix, saisies } = retrait;
  if (choix === 'TOTAL-VVDF' && plan.naturePoche === 'VVDF') return [];
  if (choix !== 'PARTIEL') {
    return plan.fonds.flatMap((fonds) => vendre(plan, fonds, getMaximum(fonds, avoirs), retrait));
  }
  const { plans = {}, sansDispo } = saisies[plan.codeDispositifMetier] ?? {};
  const montants = plans[plan.idDispositif] ?? {};
  const limites = plan.fonds.map((fonds) => getMaximum(fonds, avoirs, sansDispo));
  const pris = plan.isPilote
    ? repartir(montants[TOUT_PILOTE] ?? 0, limites)
    : plan.fonds.map(({ idFonds }, i) => Math.min(montants[idFonds] ?? 0, limites[i]));
  return plan.fonds.flatMap((fonds, i) => vendre(plan, fonds, pris[i], retrait));
}

export const getDemande = (
  plans: readonly PlanRachat[],
  retrait: Retrait,
): Pick<DemandeRachat, 'type' | 'avoirs' | 'instructions'> => ({
  type: retrait.choix === 'TOTAL-VVDF' ? 'TOTAL_NON_IR' : retrait.choix,
  avoirs: retrait.avoirs,
  instructions: plans
    .flatMap((plan) => getLignes(plan, retrait))
    .map(({ libelleFonds: _libelleFonds, ...instruction }) => instruction),
});

/** What can be simulated: a line that waits for a price has no date, unless all do. */
export function getDemandeSimulable<T extends Pick<DemandeRachat, 'instructions'>>(demande: T): T {
  const sansSeuil = demande.instructions.filter(({ seuil }) => !seuil);
  return sansSeuil.length ? { ...demande, instructions: sansSeuil } : demande;
}

/** Money lent to the employer, which some employers pay back themselves. */
const isCompteBloque = ({ idFonds, libelleFonds }: Pick<FondsEligible, 'idFonds' | 'libelleFonds'>) =>
  `${idFonds} ${libelleFonds}`.includes('CCB');

/** The employer may pay: all must be lent to it for a full withdrawal, some of it for a part. */
export function isPeutEtrePayeParEmployeur(plans: readonly PlanRachat[], retrait: Retrait): boolean {
  const lignes = plans.flatMap((plan) => getLignes(plan, retrait));
  if (retrait.choix === 'PARTIEL') return lignes.some(isCompteBloque);
  return lignes.length > 0 && lignes.every(isCompteBloque);
}

/** The employer pays all that was simulated: nobody needs an account. */
export const isPayeParEmployeur = (operations: readonly Pick<Operation, 'reglements'>[]) =>
  operations.length > 0 &&
  operations.every(({ reglements }) => !!reglements?.length && reglements.every(({ type }) => type === 'ENTPAY'));

/** What is asked of the plans of a card. */
export const getSaisi = ({ plans }: SaisieCarte = { plans: {} }) =>
  getSomme(Object.values(plans).flatMap((montants) => Object.values(montants)));
