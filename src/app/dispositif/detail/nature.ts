import { type Carte } from '@app/core/dispositifs';
import { getFamille, getTypePlan } from '@app/core/dispositifs/types';
import { type Texte } from '@app/core/flux';
import { getDureeBlocage, type Retraite } from '@app/core/versement';

const NATURE = 'dispositif#ui.page.dispositif.nature_';

/** What a plan is, in one sentence; none where all of its money does not follow the same rule. */
export function getNature(carte: Carte, epargnant?: Retraite): Texte | undefined {
  const { isEnRente, typeDispositif, listeDispositifsDto: poches } = carte;
  const durees = new Set(poches.map((poche) => getDureeBlocage(poche, epargnant)));
  if (durees.size > 1 || isEnRente) return undefined;
  const [duree] = durees;
  if (duree === 'retraite') return { key: `${NATURE}retraite` };
  const isAnnees = typeof duree === 'number' && getFamille(carte) === 'es' && !getTypePlan(typeDispositif).isSansDuree;
  return isAnnees ? { key: `${NATURE}ans`, interpolation: { count: duree } } : undefined;
}
