import { type Abonnement } from './abonnements.service';
import { type Individu } from './individu.model';

export const ANALYSE = 'ABONNEMENT-BRI-ANALYSE';
/** The partner's check of an analysis: it begins at a link of the partner. */
export const VERIFICATION = 'ABONNEMENT-BRI-VERIFICATION';
type Produit = Abonnement['nomProduit'];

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

/** Who has paid opens the analysis, also where it is offered no more. */
export const getAccesAnalyse = (abonnements: readonly Abonnement[], individu?: Partial<Individu>, maintenant?: Date) =>
  getAcces(abonnements, ANALYSE, individu?.flagAccesNiv2 ? individu.priseEnChargeNiv2 : undefined, maintenant);
