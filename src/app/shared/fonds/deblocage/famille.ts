import { isPercol } from '@app/core/dispositifs/familles';
import { getFamille, getTypePlan, type Nature } from '@app/core/dispositifs/types';

export type FamilleDeblocage = 'article83' | 'percol' | 'perco' | 'pee';

/** The rules of early release that a plan follows. */
export function getFamilleDeblocage(plan: Nature, libelle?: string): FamilleDeblocage | undefined {
  const { groupe = plan.codeRegroupement } = getTypePlan(plan.typeDispositif);
  if (groupe === 'RC') return 'article83';
  const famille = getFamille(plan);
  if (famille === 'er') return isPercol(libelle) ? 'percol' : 'perco';
  return famille === 'es' ? 'pee' : undefined;
}

/** A page with the cases of all families, cut down to one: blocks of a family carry "all" and their families' names. */
export function filterFamille(html: string, famille?: FamilleDeblocage): string {
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  body.querySelectorAll('.all').forEach((bloc) => {
    if (!famille || !bloc.classList.contains(famille)) bloc.remove();
  });
  return body.innerHTML;
}
