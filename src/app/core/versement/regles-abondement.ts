import { type PositionFonds } from '../dispositifs/dispositifs.model';
import { type Entreprise } from '../entreprise/entreprise.model';
import { isParti, type SalarieDto } from '../entreprise/salaries.state';
import { getAujourdhui, getJour } from '../utils/dates';
import { type Frequence } from './versement.model';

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

/** The top-up period runs, its last day included; without its two dates it always does. */
function isPeriodeOuverte({ dateDebutPeriodeAbd: debut, dateFinPeriodeAbd: fin }: Parametres): boolean {
  if (!debut || !fin) return true;
  const jour = getJour(getAujourdhui());
  return getJour(debut) <= jour && jour <= getJour(fin);
}

type Parametres = NonNullable<Entreprise['parametreAbondement']>;
type Employeur = Pick<Entreprise, 'habilitationEntreprise' | 'parametreAbondement'>;

/** The employer lets the back end work out what it adds. */
export const isAbondementChiffre = ({ habilitationEntreprise: droits }: Pick<Employeur, 'habilitationEntreprise'>) =>
  !!droits.flagCommunicationAbd && !!droits.flagSimulateurAbd;

/**
 * What the employer adds to the saver's payments: nothing, something that it works out itself, does not tell, tells by
 * its rules, or in euros. Only payments that are made once earn it. `fonds`: where the money can go.
 */
export function getAbondement({
  entreprise,
  emploi,
  rythme = 'unique',
  fonds,
}: {
  entreprise?: Employeur;
  emploi?: Pick<SalarieDto, 'statut'>;
  rythme?: Frequence;
  fonds?: readonly Pick<PositionFonds, 'flagAbondableVV'>[];
}): 'aucun' | 'ailleurs' | 'tu' | 'dit' | 'chiffre' {
  const { parametreAbondement: parametres = {} } = entreprise ?? {};
  const isFerme = parametres.modeAbondement === 'SANS_ABD' || !isPeriodeOuverte(parametres);
  const isSansFonds = fonds && !fonds.some(({ flagAbondableVV }) => flagAbondableVV);
  if (!entreprise || isFerme || isSansFonds || rythme === 'programme' || (emploi && isParti(emploi))) return 'aucun';
  if (parametres.modeAbondement === 'ENT_CALC') return 'ailleurs';
  if (!entreprise.habilitationEntreprise.flagCommunicationAbd) return 'tu';
  return isAbondementChiffre(entreprise) ? 'chiffre' : 'dit';
}
