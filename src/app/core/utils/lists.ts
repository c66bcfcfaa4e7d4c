/** The items of a list under each value of a field, in the list's order. */
export function groupBy<T>(list: readonly T[], field: keyof T): Record<string, T[]> {
  const groups: Record<string, T[]> = {};
  for (const item of list) (groups[String(item[field])] ??= []).push(item);
  return groups;
}

/** The items of a list, each completed by the one of another list that has the same value of a field. */
export function mergeByElement<K extends string, T extends Record<K, unknown>, U extends Record<K, unknown>>(
  list: readonly T[],
  other: readonly U[],
  field: K,
): (T & Partial<U>)[] {
  const others = new Map<unknown, U>(other.map((item) => [item[field], item]));
  return list.map((item) => ({ ...item, ...others.get(item[field]) }));
}

export const isEmptyObject = (value: object) => Object.keys(value).length === 0;
