import { type Carte } from '@app/core/dispositifs';
import { getFamille } from '@app/core/dispositifs/types';
import { type Texte } from '@app/core/flux';
import { getDureeCommune, type Retraite } from '@app/core/versement';

const NATURE = 'dispositif#ui.page.dispositif.nature_';

/** What a plan is, in one sentence; none where it is not true of all its money. */
export function getNature(carte: Carte, epargnant?: Retraite): Texte | undefined {
  const { isEnRente, mtBrutDispo, listeDispositifsDto: poches } = carte;
  if (isEnRente) return undefined;
  const duree = getDureeCommune(poches, epargnant);
  if (duree === 'retraite') return mtBrutDispo ? undefined : { key: `${NATURE}retraite` };
  const isAnnees = typeof duree === 'number' && getFamille(carte) === 'es';
  return isAnnees ? { key: `${NATURE}ans`, interpolation: { count: duree } } : undefined;
}
