/**
 * A number: as the address of a link, and as it is read aloud. French numbers are told with ten digits in French and with
 * their prefix elsewhere, those from overseas always with it; others stay as they are written.
 */
export function getTelephone(numero: string, lng: string): { lien: string; texte: string } {
  const chiffres = numero
    .replace(/[^\d+]/g, '')
    .replace(/^00/, '+')
    .replace(/^0(?=\d{9}$)/, '+33');
  const [indicatif, ...paires] = /^\+(33|262|590|594|596)(\d)(\d\d)(\d\d)(\d\d)(\d\d)$/.exec(chiffres)?.slice(1) ?? [];
  if (!indicatif) return { lien: `tel:${chiffres}`, texte: numero };
  const national = paires.join('\u00a0');
  const isNational = indicatif === '33' && lng.startsWith('fr');
  return { lien: `tel:${chiffres}`, texte: isNational ? `0${national}` : `+${indicatif}\u00a0${national}` };
}
