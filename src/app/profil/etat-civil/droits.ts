import { type Individu } from '@app/core/individu';

type Identite = Pick<Individu, 'civilite' | 'nom' | 'prenom' | 'idAdressePrincipale'>;

/**
 * Changes that are open to the saver. `deuxPapiers` is the account keeper's word on a new name: "Y" takes two papers,
 * and the employer of those who still work there gives it; without a word nobody changes it online.
 */
export function getDroits(identite: Identite, deuxPapiers?: string, statutSalarie?: string) {
  const { civilite, nom, prenom, idAdressePrincipale } = identite;
  const parEmployeur = deuxPapiers === 'Y' && statutSalarie === 'PRESENT';
  const parEpargnant = (deuxPapiers === 'N' && statutSalarie === 'PRESENT') || statutSalarie === 'SORTI';
  /** The saver has to complete the name before anything else. */
  const aCompleter = parEpargnant && (!civilite || !nom || !prenom);
  return {
    parEmployeur,
    aCompleter,
    sansAdresse: !idAdressePrincipale,
    etatCivil: !!deuxPapiers && !parEmployeur,
    naissance: !!idAdressePrincipale && !aCompleter,
  };
}
