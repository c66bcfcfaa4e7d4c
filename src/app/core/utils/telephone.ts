/**
 * A number to call: as the address of a link, and as it is read aloud. French numbers are told with ten digits in French
 * and with their prefix elsewhere; others stay as they are written.
 */
export function getTelephone(numero: string, lng: string): { lien: string; texte: string } {
  const chiffres = numero
    .replace(/[^\d+]/g, '')
    .replace(/^00/, '+')
    .replace(/^0(?=\d{9}$)/, '+33');
  const paires = /^\+33(\d)(\d\d)(\d\d)(\d\d)(\d\d)$/.exec(chiffres)?.slice(1);
  if (!paires) return { lien: `tel:${chiffres}`, texte: numero };
  const national = paires.join('\u00a0');
  return { lien: `tel:${chiffres}`, texte: lng.startsWith('fr') ? `0${national}` : `+33\u00a0${national}` };
}
