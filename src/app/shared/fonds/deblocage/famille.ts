import { isEpargneRetraite, isEpargneSalariale, isPercol } from '@app/core/dispositifs/familles';

export type FamilleDeblocage = 'article83' | 'percol' | 'perco' | 'pee';

/** The rules of early release that a plan follows. */
export function getFamilleDeblocage(typeDispositif: string, libelle?: string): FamilleDeblocage | undefined {
  if (typeDispositif === 'ART 83') return 'article83';
  if (isEpargneRetraite(typeDispositif)) return isPercol(libelle) ? 'percol' : 'perco';
  return isEpargneSalariale(typeDispositif) ? 'pee' : undefined;
}

/** A page with the cases of all families, cut down to one: blocks of a family carry "all" and their families' names. */
export function filterFamille(html: string, famille?: FamilleDeblocage): string {
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  body.querySelectorAll('.all').forEach((bloc) => {
    if (!famille || !bloc.classList.contains(famille)) bloc.remove();
  });
  return body.innerHTML;
}
