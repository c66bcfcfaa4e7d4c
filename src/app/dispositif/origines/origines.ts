import { type Carte, type Dispositif, type PositionFonds } from '@app/core/dispositifs';
import { getFondsActifs } from '../fonds-actifs';
import { getReste, getSommeConnue, getSommeEntiere } from '@app/core/utils/money';

/** Money paid in, and what it has gained or lost since. */
export interface LigneOrigine {
  nature: string;
  /** Absent when they are not known. */
  verse?: number;
  mtPMV?: number;
}

/** The holdings of one origin, or of one compartment. */
export interface Origine {
  /** "VV" for voluntary payments of both kinds. */
  nature: string;
  libelle?: string;
  mtBrut?: number;
  lignes: LigneOrigine[];
  /** The plans behind it, each managed in its own way. */
  dispositifs: Dispositif[];
  fonds: PositionFonds[];
}

const VOLONTAIRES = ['VVNDF', 'VVDF'];

/** A card under the PACTE law is split by where the money comes from, any other by its plans. */
export function getOrigines({ flagDeployePacte, listeDispositifsDto }: Carte): Origine[] {
  const held = listeDispositifsDto.filter(({ mtBrut }) => mtBrut !== 0);
  if (!flagDeployePacte) return held.map((plan) => toOrigine('compartiment', [plan], plan.libelleDispositif));
  const natures = [...new Set(held.map(({ naturePoche = '' }) => naturePoche))];
  const plansOf = (nature: string) => held.filter(({ naturePoche = '' }) => naturePoche === nature);
  const isMerged = VOLONTAIRES.every((nature) => natures.includes(nature));
  const merged = isMerged ? [toOrigine('VV', VOLONTAIRES.flatMap(plansOf))] : [];
  return [
    ...merged,
    ...natures.filter((nature) => !isMerged || !VOLONTAIRES.includes(nature)).map((n) => toOrigine(n, plansOf(n))),
  ];
}

function toOrigine(nature: string, dispositifs: Dispositif[], libelle?: string): Origine {
  const natures = [...new Set(dispositifs.map(({ naturePoche = '' }) => naturePoche))];
  return {
    nature,
    libelle,
    dispositifs,
    mtBrut: getSommeEntiere(dispositifs.map(({ mtBrut }) => mtBrut)),
    lignes: natures.map((poche) => {
      const plans = dispositifs.filter(({ naturePoche = '' }) => naturePoche === poche);
      const mtPMV = getSommeConnue(plans.flatMap((plan) => plan.positionsSalarieFondsDto.map((fond) => fond.mtPMV)));
      const total = getSommeEntiere(plans.map(({ mtBrut }) => mtBrut));
      return { nature: poche, mtPMV, verse: total && getReste(total, [mtPMV]) };
    }),
    fonds: getFondsActifs(dispositifs),
  };
}

/** The topic of the questions about an origin. */
export function getFaqType({ flagDeployePacte, codeRegroupement }: Carte, nature?: string): string {
  const pacte = flagDeployePacte ? 'PACTE_' : '';
  const famille = codeRegroupement === 'RC' ? 'RC' : 'VEK';
  return `ZARV_D_${pacte}${famille}${nature === 'ES' ? '_VEK' : nature === 'CO' ? '_COTIZ' : '_VV'}`;
}
