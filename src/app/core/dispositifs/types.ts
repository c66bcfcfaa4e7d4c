import { type CodeRegroupement, type CodeType } from './dispositifs.model';

/** What sets one type of plan apart, on every screen. */
export interface TypePlan {
  /** The group of a plan whose record names none. */
  groupe: CodeRegroupement;
  /** A retirement plan for all employees, of one employer or several. */
  isCollectif?: true;
  /** The one of a single employer: the law of 2019 changes what may be paid in, and how it is paid out. */
  isPerco?: true;
  /** How its money is piloted stands in its contract. */
  isGrilleContrat?: true;
  /** Its money is free under rules of its own: no number of years tells them. */
  isSansDuree?: true;
  /** An employer may let a bonus go there or to retirement, never to both. */
  isExclusif?: true;
  /** No bonus is proposed for it. */
  isHorsPrime?: true;
}

const ES: TypePlan = { groupe: 'ES' };
const ER: TypePlan = { groupe: 'ER' };
const HES: TypePlan = { groupe: 'HES' };

/** One row for each type of plan. */
const TYPES: Record<CodeType, TypePlan> = {
  PEE: ES,
  PEG: ES,
  PEI: ES,
  RSP: { ...ES, isExclusif: true },
  CET: { ...ES, isSansDuree: true },
  PERCO: { ...ER, isCollectif: true, isPerco: true },
  PERCOI: { ...ER, isCollectif: true },
  PERCOG: ER,
  PER: { ...ER, isGrilleContrat: true },
  PERO: ER,
  PERI: ER,
  'ART 83': { groupe: 'RC', isGrilleContrat: true, isHorsPrime: true },
  'ART 82': ER,
  'ART 39': ER,
  CTO: HES,
  TITRES: HES,
  AGA: HES,
  SO: HES,
};

/** The back end may know types that the application does not. */
export const getTypePlan = (code = ''): Partial<TypePlan> => TYPES[code as CodeType] ?? {};

/** Employee savings, retirement, or savings outside both. */
export type Famille = 'es' | 'er' | 'hes';

const FAMILLES: Record<CodeRegroupement, Famille> = { ES: 'es', ER: 'er', RC: 'er', PER: 'er', HES: 'hes' };
const toFamille = (groupe = ''): Famille | undefined => FAMILLES[groupe as CodeRegroupement];

/** What tells the family of a plan. */
export interface Nature {
  codeRegroupement?: string;
  typeDispositif?: string;
}

/** By the record's group, else by the row of its type. */
export const getFamille = ({ codeRegroupement, typeDispositif }: Nature) =>
  toFamille(codeRegroupement) ?? toFamille(getTypePlan(typeDispositif).groupe);

/** The name and colour of a plan: one without a family is other savings. */
export const getFamilleAffichee = (plan: Nature = {}): Famille => getFamille(plan) ?? 'hes';
