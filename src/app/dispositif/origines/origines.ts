import { type Carte, getPoche, type Plan, type PositionFonds } from '@app/core/dispositifs';
import { isPrete } from '@app/core/fonds/fonds.model';
import { getFondsActifs, getGain } from '../fonds-actifs';
import { getReste, getSommeEntiere } from '@app/core/utils/money';

/** Money paid in, and what it has gained or lost since. */
export interface LigneOrigine {
  nature: string;
  /** Absent when they are not known. */
  mtBrut?: number;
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
  dispositifs: Plan[];
  fonds: PositionFonds[];
}

const VOLONTAIRES: string[] = ['VVNDF', 'VVDF'];

const natureOf = (plan: Plan) => (plan.naturePoche ? getPoche(plan) : 'autre');

/** The name of their page, and of what leads there. */
export const getTitreOrigines = ({ flagDeployePacte }: Pick<Carte, 'flagDeployePacte'>) =>
  `dispositif#ui.page.dispositif.button.detail_${flagDeployePacte ? 'origine' : 'compartiment'}`;

/**
 * A card under the PACTE law is split by where the money comes from, any other by its plans. `attendus`: where money is on its
 * way to.
 */
export function getOrigines(
  { flagDeployePacte, listeDispositifsDto }: Carte,
  attendus: readonly Pick<Plan, 'idDispositif'>[] = [],
): Origine[] {
  const held = listeDispositifsDto.filter(
    ({ mtBrut, idDispositif }) => mtBrut !== 0 || attendus.some((un) => un.idDispositif === idDispositif),
  );
  if (!flagDeployePacte) return held.map((plan) => toOrigine('compartiment', [plan], plan.libelleDispositif));
  const natures = [...new Set<string>(held.map(natureOf))];
  const plansOf = (nature: string) => held.filter((plan) => natureOf(plan) === nature);
  const isMerged = VOLONTAIRES.every((nature) => natures.includes(nature));
  const merged = isMerged ? [toOrigine('VV', VOLONTAIRES.flatMap(plansOf))] : [];
  return [
    ...merged,
    ...natures.filter((nature) => !isMerged || !VOLONTAIRES.includes(nature)).map((n) => toOrigine(n, plansOf(n))),
  ];
}

function toOrigine(nature: string, dispositifs: Plan[], libelle?: string): Origine {
  const natures = [...new Set(dispositifs.map(natureOf))];
  return {
    nature,
    libelle,
    dispositifs,
    mtBrut: getSommeEntiere(dispositifs.map(({ mtBrut }) => mtBrut)),
    lignes: natures.map((poche) => {
      const plans = dispositifs.filter((plan) => natureOf(plan) === poche);
      const fonds = getFondsActifs(plans);
      const mtPMV = getGain(fonds);
      const mtBrut = getSommeEntiere(plans.map((plan) => plan.mtBrut));
      const isConnu = mtPMV !== undefined || (fonds.length > 0 && fonds.every(isPrete));
      return { nature: poche, mtBrut, mtPMV, verse: isConnu ? mtBrut && getReste(mtBrut, [mtPMV]) : undefined };
    }),
    fonds: getFondsActifs(dispositifs),
  };
}
