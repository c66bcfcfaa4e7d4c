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

/** The employer works it out itself: nobody else can tell its rules. */
export const isCalculeAilleurs = ({ parametreAbondement }: Pick<Employeur, 'parametreAbondement'>) =>
  parametreAbondement?.modeAbondement === 'ENT_CALC';

/** The employer lets the back end work out what it adds. */
export const isAbondementChiffre = ({ habilitationEntreprise: droits, ...employeur }: Employeur) =>
  !!droits.flagCommunicationAbd && !!droits.flagSimulateurAbd && !isCalculeAilleurs(employeur);

type Abondement = 'aucun' | 'inconnu' | 'tu' | 'ailleurs' | 'dit' | 'chiffre';
/** The employer says that it adds something: a fund that earns it is marked. */
export const isAbondementDit = (abondement: Abondement) => !['aucun', 'inconnu', 'tu'].includes(abondement);
/** It says by which rules, too. */
export const isRegleDite = (abondement: Abondement) => ['dit', 'chiffre'].includes(abondement);

/**
 * What the employer adds to the saver's payments: nothing, something that it does not tell, works out itself, tells by
 * its rules, or in euros. Only payments that are made once earn it. `isAbondable`: where they go, something can be earned.
 */
export function getAbondement({
  entreprise,
  emploi,
  rythme = 'unique',
  isAbondable = true,
}: {
  entreprise?: Employeur;
  emploi?: Pick<SalarieDto, 'statut'>;
  rythme?: Frequence;
  isAbondable?: boolean;
}): Abondement {
  const { parametreAbondement: parametres = {} } = entreprise ?? {};
  const isFerme = parametres.modeAbondement === 'SANS_ABD' || !isPeriodeOuverte(parametres);
  if (!entreprise || isFerme || !isAbondable || rythme === 'programme' || (emploi && isParti(emploi))) return 'aucun';
  if (!entreprise.habilitationEntreprise.flagCommunicationAbd) return 'tu';
  if (isCalculeAilleurs(entreprise)) return 'ailleurs';
  return isAbondementChiffre(entreprise) ? 'chiffre' : 'dit';
}
