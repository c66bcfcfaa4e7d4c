import { type Entreprise } from '../entreprise/entreprise.model';
import { getAujourdhui, getJour } from '../utils/dates';

/** How an employer tops up what is paid into a plan. */
export interface ReglesAbondement {
  typeDispositif?: string;
  /** "QUE_DISPO": a transfer counts for available money only. */
  abondementSurTransfertPerco?: string;
  listeAbondementGroupeFondsDto?: GroupeFonds[];
}

/** Funds that share one rule. */
export interface GroupeFonds {
  listeFondsDto: { id: string; libelle: string }[];
  flagAbondementIndefini?: 'Y' | 'N';
  flagSansAbondement?: 'Y' | 'N';
  abondementRegleDto?: RegleAbondement;
}

export interface RegleAbondement {
  id: string;
  /** Absent when the ceiling is shared by all origins. */
  oav?: string;
  plafondRegle?: number;
  listeAbondementRegleTrancheDto: TrancheAbondement[];
}

export interface TrancheAbondement {
  codeLibelleTranche: string;
  montantBorneInf?: number;
  montantBorneSup?: number;
  tauxBorneTranche?: number;
  forfaitBorneTranche?: number;
}

/** The group of funds that was asked about, by fund or by rule: the last that fits. */
export function getGroupeVise(groupes: GroupeFonds[], { idFond, idRegle }: { idFond?: string; idRegle?: string }) {
  const vises = groupes.filter(
    ({ listeFondsDto, abondementRegleDto }) =>
      (idFond && listeFondsDto.some(({ id }) => id === idFond)) || (idRegle && abondementRegleDto?.id === idRegle),
  );
  return vises.at(-1);
}

/** The employer's top-up period runs, its last day included; without its two dates it always does. */
export function dateIsInBetween({ parametreAbondement }: Entreprise): boolean {
  const { dateDebutPeriodeAbd, dateFinPeriodeAbd } = parametreAbondement ?? {};
  if (!dateDebutPeriodeAbd || !dateFinPeriodeAbd) return true;
  const jour = getJour(getAujourdhui());
  return getJour(dateDebutPeriodeAbd) <= jour && jour <= getJour(dateFinPeriodeAbd);
}
