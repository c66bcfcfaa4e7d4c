/** The overseas departments: numbers of nine digits, which a 0 precedes when dialled from there, as in France. */
export const DOM = ['+262', '+590', '+594', '+596'];

export const isDom = (numero: string) => DOM.some((indicatif) => numero.startsWith(indicatif));

export const isFrancais = (indicatif: string) => indicatif === '+33' || DOM.includes(indicatif);

/** A held number as it is typed after its prefix. */
export function getSaisie(indicatif: string, numero = ''): string {
  if (!numero.startsWith(indicatif)) return numero;
  const chiffres = numero.slice(indicatif.length);
  return isFrancais(indicatif) ? `0${chiffres}`.replace(/\B(?=(\d\d)+$)/g, ' ') : chiffres;
}
