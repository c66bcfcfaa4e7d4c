import { getSortie, type Plan } from '@app/core/dispositifs';
import { getTypePlan, type Nature } from '@app/core/dispositifs/types';
import { type Consentement } from '@app/core/individu';
import { getSomme } from '@app/core/utils/money';
import { type Cotisation } from '@app/core/individu/abonnements.service';

/** Services that the partner offers. */
export type Service = 'NIVEAU_1' | 'NIVEAU_2' | 'SIMULATIONS';

export const CONSENTEMENTS = { NIVEAU_1: 'CONSENTEMENT-BRI-NIVEAU-1', NIVEAU_2: 'CONSENTEMENT-BRI-NIVEAU-2' } as const;

/** The past simulations belong to the analysis. */
export const getNiveau = (service: Service) => (service === 'NIVEAU_1' ? 'NIVEAU_1' : 'NIVEAU_2');

type Avoir = Nature & Pick<Plan, 'mtBrut' | 'naturePoche' | 'flagDeployePacte' | 'pacte'>;

/** The partner counts a contract by its pockets only. */
export function getAvoirs(dispositifs: readonly Avoir[]) {
  const comptes = dispositifs.filter(
    ({ naturePoche, typeDispositif }) => naturePoche || getTypePlan(typeDispositif).groupe !== 'RC',
  );
  const total = (sortie: 'rente' | 'capital') =>
    getSomme(comptes.filter((avoir) => getSortie(avoir) === sortie).map(({ mtBrut }) => mtBrut));
  return { renteSeul: total('rente'), renteCapital: total('capital') };
}

/** Only contributions in force count. */
export const getCotisation = (cotisations: readonly Cotisation[]) =>
  getSomme(
    cotisations
      .filter(({ statutAffilie }) => statutAffilie === 'VIG')
      .map(({ montantCotisation }) => montantCotisation),
  );

/** The consents given to the partner, as the partner reads them. */
export const getGdpr = (consentements: readonly Consentement[]) =>
  consentements
    .filter(({ nomProduit, statut }) => statut && Object.values<string>(CONSENTEMENTS).includes(nomProduit))
    .map(({ nomProduit, dateConsentement }) => ({
      consent_type: nomProduit === CONSENTEMENTS.NIVEAU_1 ? 'NIVEAU_1' : 'NIVEAU_2',
      date: dateConsentement ?? new Date().toString(),
      status: true,
    }));
