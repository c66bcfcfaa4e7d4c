/** The overseas departments: numbers of nine digits, which a 0 precedes when dialled from there, as in France. */
export const DOM = ['+262', '+590', '+594', '+596'];

export const isDom = (numero: string) => DOM.some((indicatif) => numero.startsWith(indicatif));

/** Of a number in full, or of its prefix. */
export const isFrancais = (numero: string) => numero.startsWith('+33') || isDom(numero);

/** A held number as it is typed after its prefix. */
export function getSaisie(indicatif: string, numero = ''): string {
  if (!numero.startsWith(indicatif)) return numero;
  const chiffres = numero.slice(indicatif.length);
  return isFrancais(indicatif) ? `0${chiffres}`.replace(/\B(?=(\d\d)+$)/g, ' ') : chiffres;
}
