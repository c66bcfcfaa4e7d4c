/** The items of a list under each value of a field, in the list's order. */
export function groupBy<T>(list: readonly T[], field: keyof T): Record<string, T[]> {
  // Without a prototype: any text can be a key.
  const groups = Object.create(null) as Record<string, T[]>;
  for (const item of list) (groups[String(item[field])] ??= []).push(item);
  return groups;
}

/** What all items are; nothing when they differ. */
export const getSeul = <T>(list: readonly T[]): T | undefined => (new Set(list).size === 1 ? list[0] : undefined);
