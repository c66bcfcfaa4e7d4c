import { type AdressePostale } from './individu.model';

/** The lines of an address, without the country. */
export const getLignesAdresse = ({ codePostal, ville, ...adresse }: AdressePostale = {}): string[] =>
  [
    adresse.complementDestinataire,
    adresse.complementGeographique,
    adresse.voie,
    adresse.lieuDit,
    [codePostal, ville].filter(Boolean).join(' '),
  ].flatMap((ligne) => ligne || []);
