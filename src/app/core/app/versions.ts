/** -1, 0 or 1 for dotted versions, compared as numbers over the length of the shorter one. */
export function compareVersion(a: string, b: string): number {
  const parts = b.split('.').map(Number);
  const differences = a
    .split('.')
    .slice(0, parts.length)
    .map((part, i) => Math.sign(Number(part) - parts[i]));
  return differences.find(Boolean) ?? 0;
}

/** True for an installed version older than the one required. */
export const appToUpdate = (installed: string, required: string) => compareVersion(installed, required) === -1;
