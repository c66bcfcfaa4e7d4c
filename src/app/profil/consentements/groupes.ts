import { type Consentement } from '@app/core/individu';

export const ENQUETES = 'CONSENTEMENT_PUSH_ENQUETES_SATISFACTION';

export interface GroupeConsentements {
  gamme: 'infos_utiles' | 'enquete_satisfaction' | 'services_complementaires';
  /** All that were answered were accepted. */
  statut: boolean;
  /** Some were accepted, others refused. */
  isPartiel: boolean;
  consents: Consentement[];
}

/** At least one was accepted, and none refused. */
export const statutListeConsentement = (consents: readonly Consentement[]) =>
  consents.some(({ statut }) => statut === true) && !consents.some(({ statut }) => statut === false);

const groupe = (gamme: GroupeConsentements['gamme'], consents: Consentement[]): GroupeConsentements => ({
  gamme,
  statut: statutListeConsentement(consents),
  isPartiel: consents.some(({ statut }) => statut === true) && consents.some(({ statut }) => statut === false),
  consents,
});

/** Kinds of mail that the account keeper may send. A legitimate interest counts as accepted until it is refused. */
export function getGroupes(consentements: readonly Consentement[]): GroupeConsentements[] {
  const legitimes = consentements
    .filter(({ gamme }) => gamme === 'INTERET_LEGITIME')
    .map((consentement) => ({ ...consentement, statut: consentement.statut ?? true }));
  return [
    groupe(
      'infos_utiles',
      legitimes.filter(({ nomProduit }) => nomProduit !== ENQUETES),
    ),
    groupe(
      'enquete_satisfaction',
      legitimes.filter(({ nomProduit }) => nomProduit === ENQUETES),
    ),
    groupe(
      'services_complementaires',
      consentements.filter(({ gamme }) => gamme === 'CONSENTEMENT'),
    ),
  ];
}
