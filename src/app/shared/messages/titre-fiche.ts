/** "Bien-verser-web.pdf" is "Bien": the name up to its first dash, or the whole name where there is none. */
export function getTitreFiche(fichier: string): string {
  const nom = fichier.replace(/\.[^.]*$/, '');
  return nom.split('-')[0] || nom;
}
