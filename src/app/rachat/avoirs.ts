import { comparerPlans } from '@app/core/dispositifs/familles';
import { type Plan } from '@app/core/dispositifs/dispositifs.model';
import { isTenuAilleurs } from '@app/core/dispositifs/noms';
import {
  type Avoirs,
  type DispositifRachat,
  type FondsEligible,
  type PositionsEligibles,
} from '@app/core/rachat/rachat.model';
import { getPrecisionParts, getReste, getSomme } from '@app/core/utils/money';

interface FondsRachat extends FondsEligible {
  /** With its plan, where the saver holds it in another one as well. */
  nomExact: string;
}

/** A plan from which something can be withdrawn, with what the saver's own plan says of it. */
export interface PlanRachat extends DispositifRachat {
  fonds: FondsRachat[];
  nom: string;
  nomExact: string;
  /** Takes one amount for all its funds. */
  isPilote: boolean;
  profilDeRisque?: string;
  codeRegroupement?: string;
}

/** Plans that the saver sees as one. */
export interface CarteRachat {
  code: string;
  nom: string;
  plans: PlanRachat[];
  max: number;
}

/** A fund, or a piloted plan as a whole, of which the saver can take something. */
export interface LigneAvoirs {
  cle: string;
  plan: PlanRachat;
  /** Absent for a piloted plan. */
  fonds?: FondsRachat;
  /** Less sells nothing. */
  min: number;
  max: number;
  /** Of the most, what was available before any event. */
  dispo: number;
  /** The parts that the most stands for; none for a piloted plan. */
  nbParts?: number;
}

/** Only the gains are taxed: the key of the text that says so. */
export const IMPOT_GAINS = 'rachat#ui.page.rachat.saisie_detail.impot.gains';

export const cleOf = (idDispositif: string, idFonds = 'pilote') => `${idDispositif}/${idFonds}`;

/** The plans that hold something to take: parts that are worth less than a cent go with others of that employer, not alone. */
export function getPlansRachat(
  { dispositifs }: PositionsEligibles,
  tenus: readonly Plan[] | undefined = [],
  avoirs: Avoirs,
): PlanRachat[] {
  const plans = dispositifs.map((dispositif) => {
    const plan = tenus.find(({ idDispositif }) => idDispositif === dispositif.idDispositif);
    const maitre = tenus.find(({ idDispositif }) => idDispositif === dispositif.idDispositifMaitre);
    const precisionOf = (id: string) =>
      plan?.positionsSalarieFondsDto.find(({ idFonds }) => idFonds === id)?.precisionParts;
    const nomExact = plan?.nomExact ?? dispositif.libelleDispositif;
    const isAilleurs = (id: string) => isTenuAilleurs(id, plan?.idDispositif, tenus);
    return {
      ...dispositif,
      nom: plan?.nom ?? dispositif.libelleDispositifMetier,
      nomExact,
      flagDeployePacte: maitre?.flagDeployePacte ?? dispositif.flagDeployePacte,
      isPilote: plan?.gestion === 'pilote',
      profilDeRisque: plan?.profilePilotageDto?.profilDeRisque,
      codeRegroupement: plan?.codeRegroupement,
      fonds: dispositif.fonds.map((fonds) => ({
        precisionParts: precisionOf(fonds.idFonds),
        ...fonds,
        nomExact: [fonds.libelleFonds, isAilleurs(fonds.idFonds) ? nomExact : []].flat().join(', '),
      })),
    };
  });
  const employeurs = plans.filter((plan) => getMaximumPlan(plan, avoirs) > 0).map(({ idEnt }) => idEnt);
  return plans.filter(
    ({ idEnt, fonds }) => employeurs.includes(idEnt) && fonds.some((fond) => getNbParts(fond, avoirs) > 0),
  );
}

/** In the order of the saver's plans: savings first, then retirement. */
export function getCartesRachat(plans: readonly PlanRachat[], avoirs: Avoirs): CarteRachat[] {
  const cartes = new Map<string, CarteRachat>();
  for (const plan of plans) {
    const { codeDispositifMetier: code, nom } = plan;
    const carte = cartes.get(code) ?? { code, nom, plans: [], max: 0 };
    const max = getSomme([carte.max, getMaximumPlan(plan, avoirs)]);
    cartes.set(code, { ...carte, plans: [...carte.plans, plan], max });
  }
  return [...cartes.values()].sort((a, b) => comparerPlans(a.plans[0], b.plans[0]));
}

/** The most that can be taken of a fund. */
export const getMaximumFonds = (fonds: FondsEligible, avoirs: Avoirs, sansDispo = false) =>
  getSomme([!sansDispo && fonds.mtBrutDispo, avoirs === 'INDISPO' && fonds.mtBrutIndispo].map(Number));

/** The parts that it stands for. */
const getNbParts = ({ nbPartsDispo, nbPartsIndispo }: FondsEligible, avoirs: Avoirs, sansDispo = false) =>
  getSomme([!sansDispo && nbPartsDispo, avoirs === 'INDISPO' && nbPartsIndispo].map(Number), 6);

export const getMaximumPlan = ({ fonds }: PlanRachat, avoirs: Avoirs, sansDispo = false) =>
  getSomme(fonds.map((fond) => getMaximumFonds(fond, avoirs, sansDispo)));

/** The price of the smallest part. */
export function getPrixPart(fonds: FondsEligible): number {
  const [nbParts, montant] = [fonds.nbPartsDispo + fonds.nbPartsIndispo, fonds.mtBrutDispo + fonds.mtBrutIndispo];
  return montant / nbParts / 10 ** getPrecisionParts(fonds);
}

/** The smallest amount that sells a part, or all where that is less. */
export const getMinimumFonds = (fonds: FondsEligible, max: number) =>
  Math.min(Math.max(Math.ceil(getSomme([getPrixPart(fonds) * 50], 6)) / 100, 0.01), max);

/** Lines of which the saver can withdraw something, plan by plan. */
export function getLignesAvoirs(plans: readonly PlanRachat[], avoirs: Avoirs, sansDispo = false): LigneAvoirs[] {
  return plans
    .flatMap((plan): LigneAvoirs[] => {
      const { idDispositif } = plan;
      if (plan.isPilote) {
        const [max, dispo] = [getMaximumPlan(plan, avoirs, sansDispo), sansDispo ? 0 : getMaximumPlan(plan, 'DISPO')];
        const minimums = plan.fonds.map((fonds) => getMinimumFonds(fonds, getMaximumFonds(fonds, avoirs, sansDispo)));
        return [{ cle: cleOf(idDispositif), plan, min: Math.min(...minimums.filter(Boolean)), max, dispo }];
      }
      return plan.fonds.map((fonds) => {
        const max = getMaximumFonds(fonds, avoirs, sansDispo);
        return {
          cle: cleOf(idDispositif, fonds.idFonds),
          plan,
          fonds,
          min: getMinimumFonds(fonds, max),
          max,
          dispo: sansDispo ? 0 : fonds.mtBrutDispo,
          nbParts: getNbParts(fonds, avoirs, sansDispo),
        };
      });
    })
    .filter(({ max }) => max > 0);
}

/** The typed amounts, within the present holdings. */
export const limiter = (montants: Record<string, number>, lignes: readonly LigneAvoirs[]) =>
  Object.fromEntries(lignes.flatMap(({ cle, max }) => (montants[cle] ? [[cle, Math.min(montants[cle], max)]] : [])));

/** The same amount of these lines: from the funds that were to give it, as far as they can, then from the others in turn. */
export function reprendre(
  ventes: readonly { idDispositif: string; idFonds: string; montant: number }[],
  lignes: readonly LigneAvoirs[],
): Record<string, number> {
  const montantOf = ({ plan, fonds }: LigneAvoirs) =>
    getSomme(
      ventes
        .filter((vente) => vente.idDispositif === plan.idDispositif && (!fonds || vente.idFonds === fonds.idFonds))
        .map(({ montant }) => montant),
    );
  const siens = lignes.map((ligne) => Math.min(montantOf(ligne), ligne.max));
  let reste = getReste(getSomme(ventes.map(({ montant }) => montant)), siens);
  const montants = lignes.map(({ cle, max }, i) => {
    const ajout = Math.min(reste, getReste(max, [siens[i]]));
    reste = getReste(reste, [ajout]);
    return [cle, getSomme([siens[i], ajout])] as const;
  });
  return Object.fromEntries(montants.filter(([, montant]) => montant));
}
