type Value = string | number | boolean;

/** Query parameters of a call: those without a value are left out. */
export function query(values: Record<string, Value | undefined | null>): Record<string, Value> {
  return Object.fromEntries(
    Object.entries(values).filter((entry): entry is [string, Value] => (entry[1] ?? '') !== ''),
  );
}
