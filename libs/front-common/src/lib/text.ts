export const capitalizeFirstLetter = (text: string) => text.charAt(0).toUpperCase() + text.slice(1);

/** True for the login of an advisor who acts for a saver. */
export const isCloneurLogin = (login: string) => /^G[a-zA-Z\d]|g[a-zA-Z\d]|[a-zA-Z]{2}$/.test(login.trim());

export function isValidJson(text: string): boolean {
  try {
    JSON.parse(text);
    return true;
  } catch {
    return false;
  }
}

/** Orders file names so that "doc" comes before "doc2". */
export function sortFilename(a: string, b: string): number {
  const [baseA] = a.split('.');
  const [baseB] = b.split('.');
  if (baseA.startsWith(baseB) || baseB.startsWith(baseA)) return a.length - b.length;
  return a < b ? -1 : 1;
}
