import { getSortie, type Plan } from '@app/core/dispositifs';
import { getTypePlan, type Nature } from '@app/core/dispositifs/types';
import { type Consentement, type Individu } from '@app/core/individu';
import { getSomme } from '@app/core/utils/money';
import { type Abonnement, type Cotisation } from '@app/core/individu/abonnements.service';

/** Services that the partner offers. */
export type Service = 'NIVEAU_1' | 'NIVEAU_2' | 'SIMULATIONS';

export const CONSENTEMENTS = { NIVEAU_1: 'CONSENTEMENT-BRI-NIVEAU-1', NIVEAU_2: 'CONSENTEMENT-BRI-NIVEAU-2' } as const;
export const ANALYSE = 'ABONNEMENT-BRI-ANALYSE';
/** The partner's check of an analysis: it begins at a link of the partner. */
export const VERIFICATION = 'ABONNEMENT-BRI-VERIFICATION';
type Produit = Abonnement['nomProduit'];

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

/** The subscription that the saver has, or had. Without a status it is only on offer. */
export const getAbonnement = (abonnements: readonly Abonnement[], produit: Produit) =>
  abonnements.find(({ nomProduit, statut }) => nomProduit === produit && typeof statut === 'boolean');

export const getPrix = (abonnements: readonly Abonnement[], produit: Produit) =>
  abonnements.find(({ nomProduit }) => nomProduit === produit)?.prestation?.montantAbonnement;

/** A subscription that was stopped can be taken again once its paid period is over, a refused one at once. */
const isLibre = ({ libelleStatut, dateFinPeriode }: Abonnement, maintenant: Date) =>
  libelleStatut === 'REJETE' ||
  (libelleStatut === 'DESABONNE' && !!dateFinPeriode && new Date(dateFinPeriode) < maintenant);

/** How the saver comes to a paid service: it is there, the employer pays for it, or the saver does. */
export function getAcces(
  abonnements: readonly Abonnement[],
  produit: Produit,
  priseEnCharge: Individu['priseEnChargeNiv2'],
  maintenant = new Date(),
): 'ouvert' | 'offert' | 'payant' | undefined {
  const abonnement = getAbonnement(abonnements, produit);
  if (abonnement?.statut) return 'ouvert';
  if (priseEnCharge === 'ENTREPRISE') return 'offert';
  const canPayer = priseEnCharge === 'SALARIE' && !!getPrix(abonnements, produit);
  return canPayer && (!abonnement || isLibre(abonnement, maintenant)) ? 'payant' : undefined;
}
