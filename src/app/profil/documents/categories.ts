import { type DocumentEntreprise } from '@app/core/documents/documents.service';
import { groupBy } from '@app/core/utils/lists';

const isNombre = (code: string) => code.trim() !== '' && Number.isFinite(Number(code));

/** Numbers by their value, anything else as lower-case text. */
function comparer(a: string, b: string): number {
  if (isNombre(a) && isNombre(b)) return Number(a) - Number(b);
  const [x, y] = [a.toLowerCase(), b.toLowerCase()];
  return Number(x > y) - Number(x < y);
}

/** The documents of a contract under their categories. */
export function getCategories(documents: readonly DocumentEntreprise[], idContrat: string) {
  const duContrat = documents.filter(({ contrats }) => contrats?.some((id) => String(id) === String(idContrat)));
  return Object.entries(groupBy(duContrat, 'categorie'))
    .map(([categorie, liste]) => ({ categorie, documents: liste }))
    .sort((a, b) => comparer(a.categorie, b.categorie));
}
