import { type AdressePostale } from '@app/core/individu';
import { lireChiffres } from '@app/core/utils/chiffres';

/** Where an address has a postal code, as the list of countries names them. */
const TERRITOIRES_FRANCAIS = ['FRANCE', 'GUADELOUPE', 'MARTINIQUE', 'MAYOTTE', 'LA REUNION', 'GUYANE'];

export const isEtranger = (pays: string) => !TERRITOIRES_FRANCAIS.includes(pays);

/** The missing members of an address, by field. A hamlet has no street. */
export const getManques = ({ voie = '', lieuDit = '', ville = '', codePostal = '', pays = '' }: AdressePostale) => ({
  voie: !voie.trim() && !lieuDit.trim(),
  ville: !ville.trim(),
  codePostal: !isEtranger(pays) && lireChiffres(codePostal).length !== 5,
});

/** What a letter has room for. */
const LIGNE = 38;
const LIGNES = ['voie', 'ville', 'complementDestinataire', 'complementGeographique', 'lieuDit'] as const;

export function getTropLongues(saisie: AdressePostale) {
  const adresse = toAdresse(saisie);
  return LIGNES.filter((ligne) => (adresse[ligne]?.length ?? 0) > LIGNE);
}

/** An address as it leaves: abroad its code stands with the town. */
export function toAdresse({ codePostal = '', ...saisie }: AdressePostale): AdressePostale {
  const adresse: AdressePostale = Object.fromEntries(
    Object.entries(saisie).map(([nom, ligne]) => [nom, ligne?.trim()]),
  );
  return isEtranger(adresse.pays ?? '')
    ? { ...adresse, ville: `${codePostal.trim()} ${adresse.ville ?? ''}`.trim() }
    : { ...adresse, codePostal: lireChiffres(codePostal) };
}

/** Changes of the postal address that are open to the saver. */
export function getActions(adresse: AdressePostale | undefined, peutModifierAilleurs: boolean) {
  const { codePostal, paysIso3, estNPAI } = adresse ?? {};
  const isAilleurs = !codePostal && !!paysIso3 && paysIso3 !== 'FRA';
  const isConnue = !!codePostal || isAilleurs;
  return {
    ajouter: !isConnue,
    modifier: !!codePostal || (isAilleurs && peutModifierAilleurs),
    /** Mail came back although the address may be right. */
    confirmer: isConnue && estNPAI === 'Y',
  };
}
