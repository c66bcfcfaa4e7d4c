import { type Plan } from '@app/core/dispositifs/dispositifs.model';
import { getEtapeGrille, type GrillePilotage } from '@app/core/fonds/graphe-pilote.model';
import { groupBy } from '@app/core/utils/lists';
import { getArrondis, getRepartition, getSomme, getSommeEntiere } from '@app/core/utils/money';
import {
  type Compartiment,
  type GestionFinanciere,
  type LigneArbitragePer,
  type OrdreArbitragePer,
  type ReponsesArbitragePer,
  type SupportContrat,
} from '@app/core/arbitrage-per/arbitrage-per.model';

export type SupportTenu = SupportContrat & { montant: number; vlGarantie?: number };

/** Where money goes, in percent of what moves. */
export interface PlacementPer {
  codeSupport: string;
  nomSupport: string;
  risque?: number;
  part: number;
}

/** The funds held, with their amounts in euros: as the plans of the compartment tell them, else worked out from the shares. */
export function getSupportsTenus(
  supports: readonly SupportContrat[],
  plans: readonly Pick<Plan, 'mtBrut' | 'positionsSalarieFondsDto'>[],
): SupportTenu[] {
  const positions = groupBy(
    plans.flatMap(({ positionsSalarieFondsDto }) => positionsSalarieFondsDto),
    'libelleFonds',
  );
  const connus = supports.map(
    ({ nomSupport: nom }) => positions[nom] && getSommeEntiere(positions[nom].map(({ mtBrut }) => mtBrut)),
  );
  const total = getSommeEntiere(plans.map(({ mtBrut }) => mtBrut)) ?? 0;
  const montants =
    !connus.includes(undefined) && getSomme(connus) === total
      ? connus
      : getRepartition(
          total,
          supports.map(({ pourcentageSupport = 0 }) => pourcentageSupport),
        );
  return supports.map((support, i) => ({
    ...support,
    montant: montants[i] ?? 0,
    vlGarantie: positions[support.nomSupport]?.[0].vlGarantie,
  }));
}

/** The sales of the order: part of one fund, nothing, or all. */
export function getVentes({ gestion, source }: ReponsesArbitragePer, tenus: readonly SupportTenu[]): SupportTenu[] {
  if (gestion?.codeTypeArbitrage === 'PAR') return [];
  if (gestion?.codeTypeArbitrage !== 'ARB') return [...tenus];
  return tenus
    .filter(({ codeSupport }) => codeSupport === source?.codeSupport)
    .map((support) => ({ ...support, montant: getArrondis((support.montant * source!.pourcentage) / 100, 2) }));
}

/** The shares that a grid gives today. */
export function getPlacementsGrille(grille: GrillePilotage): PlacementPer[] {
  const etape = getEtapeGrille(grille);
  return grille.series
    .map(({ name, ssri, taux }) => ({
      codeSupport: name,
      nomSupport: name,
      risque: ssri,
      part: (taux.length === 1 ? taux[0] : taux[etape]) ?? 0,
    }))
    .filter(({ part }) => part > 0);
}

/**
 * A grid that decides already, and holds what it wants: all would be sold, and bought again. A point apart, prices alone have
 * moved it.
 */
export function isGestionActuelle(
  { gestion }: ReponsesArbitragePer,
  actuelle: Pick<Compartiment, 'codeInvestissement' | 'codeProfilInvestissement'>,
  tenus: readonly SupportContrat[],
  placements: readonly PlacementPer[],
): boolean {
  const partOf = (nom: string) => tenus.find(({ nomSupport }) => nomSupport === nom)?.pourcentageSupport ?? 0;
  const voulue = (nom: string) => placements.find(({ nomSupport }) => nomSupport === nom)?.part ?? 0;
  return (
    gestion?.codeInvestissement !== 'LS' &&
    gestion?.codeInvestissement === actuelle.codeInvestissement &&
    gestion.codeProfilInvestissement === actuelle.codeProfilInvestissement &&
    [...tenus, ...placements].every(({ nomSupport: nom }) => Math.abs(partOf(nom) - voulue(nom)) <= 1)
  );
}

/** The mode and the profile that are wanted. `nommer`: the profile's name for the saver, from the back end's. */
export function getLibelleGestion(
  { gestion }: ReponsesArbitragePer,
  gestions: readonly GestionFinanciere[],
  nommer: (profil?: string) => string,
): string {
  const mode = gestions.find(({ codeInvestissement }) => codeInvestissement === gestion?.codeInvestissement);
  const profil = mode?.listeProfilInvestissement?.profilInvestissements.find(
    ({ codeProfilInvestissement }) => codeProfilInvestissement === gestion?.codeProfilInvestissement,
  );
  return [mode?.libelleInvestissement, nommer(profil?.libelleProfilInvestissement)].filter(Boolean).join(', ');
}

/** The saver's split, in the back end's order. */
export const getPlacementsPer = (
  { cibles }: ReponsesArbitragePer,
  offerts: readonly SupportContrat[],
): PlacementPer[] =>
  offerts
    .map((support) => ({ ...support, part: cibles?.lignes[support.codeSupport] ?? 0 }))
    .filter(({ part }) => part > 0);

const toLigne = (codeSupport: string, pourcentageSupport: number): LigneArbitragePer => ({
  codeSupport,
  partMontantSupport: '',
  pourcentageSupport,
});

/** Under a grid the lists stay empty: it decides what is sold and bought. */
export function getOrdrePer(
  { depart, gestion, source }: ReponsesArbitragePer,
  placements: readonly PlacementPer[],
): OrdreArbitragePer {
  const { codeInvestissement, codeTypeArbitrage, codeProfilInvestissement } = gestion!;
  const isLibre = codeInvestissement === 'LS';
  const vendu = isLibre && codeTypeArbitrage === 'ARB' ? source : undefined;
  return {
    codeCompartiment: depart!.codeCompartiment,
    codeInvestissement,
    ...(isLibre ? { codeTypeArbitrage } : { codeProfilInvestissement }),
    listeSupportDesinvestissement: { supports: vendu ? [toLigne(vendu.codeSupport, vendu.pourcentage)] : [] },
    listeSupportInvestissement: {
      supports: isLibre ? placements.map(({ codeSupport, part }) => toLigne(codeSupport, part)) : [],
    },
  };
}
