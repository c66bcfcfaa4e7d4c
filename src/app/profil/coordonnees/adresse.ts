import { type AdressePostale } from '@app/core/individu';
import { lireChiffres } from '@app/core/utils/chiffres';

/** Where an address has a postal code, as the list of countries names them. */
const TERRITOIRES_FRANCAIS = ['FRANCE', 'GUADELOUPE', 'MARTINIQUE', 'MAYOTTE', 'LA REUNION', 'GUYANE'];

export const isEtranger = (pays: string) => !TERRITOIRES_FRANCAIS.includes(pays);

/** Abroad the code stands with the town: what was typed before the country was chosen goes there, and comes back. */
export function placerCode({ codePostal = '', ville = '', pays = '' }: AdressePostale) {
  if (isEtranger(pays)) return { codePostal: '', ville: `${codePostal} ${ville}`.trim() };
  const [, code, reste = ''] = /^(\d+)(?: +(.*))?$/.exec(codePostal ? '' : ville.trim()) ?? [];
  return code ? { codePostal: code, ville: reste } : { codePostal, ville };
}

/** The missing members of an address, by field. A hamlet has no street. */
export const getManques = ({ voie = '', lieuDit = '', ville = '', codePostal = '', pays = '' }: AdressePostale) => ({
  voie: !voie.trim() && !lieuDit.trim(),
  ville: !ville.trim(),
  codePostal: !isEtranger(pays) && lireChiffres(codePostal).length !== 5,
});

/** What a letter has room for. */
const LIGNE = 38;
const LIGNES = ['voie', 'ville', 'complementDestinataire', 'complementGeographique', 'lieuDit'] as const;

export const getTropLongues = (adresse: AdressePostale) =>
  LIGNES.filter((ligne) => (adresse[ligne]?.trim().length ?? 0) > LIGNE);

/** An address abroad leaves without a postal code. */
export function toAdresse({ codePostal = '', ...adresse }: AdressePostale): AdressePostale {
  const lignes = Object.fromEntries(Object.entries(adresse).map(([nom, ligne]) => [nom, ligne?.trim()]));
  return isEtranger(adresse.pays ?? '') ? lignes : { ...lignes, codePostal: lireChiffres(codePostal) };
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
