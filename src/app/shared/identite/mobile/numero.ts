/** France and its overseas departments: nine digits, which a 0 precedes only when dialled from there. */
const FRANCAIS = ['+33', '+262', '+590', '+594', '+596'];

export const isDom = (numero: string) => FRANCAIS.slice(1).some((indicatif) => numero.startsWith(indicatif));

export const isFrancais = (indicatif: string) => FRANCAIS.includes(indicatif);

/** The whole number of what a saver typed after the prefix, or nothing when it can't be one. */
export function lireNumero(indicatif: string, saisie: string): string | undefined {
  const forme = isFrancais(indicatif) ? /^0?([1-9]\d{8})$/ : /^(\d{4,14})$/;
  const numero = forme.exec(saisie.replace(/[\s.-]/g, ''))?.[1];
  return numero && indicatif + numero;
}

/** A held number as it is typed after its prefix. */
export function getSaisie(indicatif: string, numero = ''): string {
  if (!numero.startsWith(indicatif)) return numero;
  const chiffres = numero.slice(indicatif.length);
  return isFrancais(indicatif) ? `0${chiffres}`.replace(/\B(?=(\d\d)+$)/g, ' ') : chiffres;
}
