/** How a piloted plan moves from risk to safety until the saver's horizon. */
export interface GrillePilotage {
  profilRisque: string;
  /** A split that stays the same has none. */
  dateHorizon?: string;
  /** Each kind of fund is a line, with its share at each step. */
  series: { name: string; ssri: number; taux: number[]; date?: string }[];
  /** The steps, in years before the horizon. */
  dates: { unite: number }[];
  /** The step in which the saver is. */
  flag?: number;
}

/** The place of that step, or -1. A 0 where there is none stands for the last year, as does nothing. */
export function getEtapeGrille({ dates, flag }: Pick<GrillePilotage, 'dates' | 'flag'>): number {
  const isDite = !!flag || dates.some(({ unite }) => unite === flag);
  return dates.findIndex(({ unite }) => unite === (isDite ? flag : 1));
}

export interface GrillesPer {
  compartiments: {
    codeCompartiment: string;
    libelleInvestisssement: string;
    libelleProfilInvestissement: string;
    arbitrageHorizon: GrillePilotage;
  }[];
}

/** How a saver's plan is piloted. A retirement contract names its profile and management beside the grid. */
export interface Pilotage {
  /** Absent until the saver has chosen a profile. */
  grille?: GrillePilotage;
  profil?: string;
  gestion?: string;
}

export interface OptionsPilotage {
  profil: string;
  /** MM/yyyy. */
  horizon?: string;
}
