/** The first record of each value of a field, in the list's order. */
export function removeDuplicates<T>(list: readonly T[], field: keyof T): T[] {
  const seen = new Set<unknown>();
  return list.filter((item) => !seen.has(item[field]) && seen.add(item[field]));
}
