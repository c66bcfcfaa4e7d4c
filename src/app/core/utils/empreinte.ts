/** Of a text that may not be kept itself: the same one is known by it again. */
export async function getEmpreinte(texte: string): Promise<string> {
  const empreinte = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(texte));
  return btoa(String.fromCharCode(...new Uint8Array(empreinte)));
}
