import { type Dispositif } from '@app/core/dispositifs';
import { type Consentement, type Individu } from '@app/core/individu';
import { getSomme } from '@app/core/utils/money';
import { type Abonnement, type Cotisation } from '@vek/services';

/** What the saver asks the partner for. */
export type Service = 'NIVEAU_1' | 'NIVEAU_2' | 'SIMULATIONS';

export const CONSENTEMENTS = { NIVEAU_1: 'CONSENTEMENT-BRI-NIVEAU-1', NIVEAU_2: 'CONSENTEMENT-BRI-NIVEAU-2' } as const;
export const ANALYSE = 'ABONNEMENT-BRI-ANALYSE';

/** The past simulations belong to the analysis. */
export const getNiveau = (service: Service) => (service === 'NIVEAU_1' ? 'NIVEAU_1' : 'NIVEAU_2');

type Avoir = Pick<Dispositif, 'typeDispositif' | 'mtBrut' | 'naturePoche' | 'flagDeployePacte' | 'pacte'>;

/** How a compartment can be paid out: as an annuity only, as capital too, or not counted here. */
function getSortie({ typeDispositif, naturePoche = '', flagDeployePacte, pacte }: Avoir) {
  const estIn = (...natures: string[]) => natures.includes(naturePoche);
  switch (typeDispositif) {
    case 'ART 83':
      if (estIn('CO') || (!flagDeployePacte && estIn('VVDF'))) return 'rente';
      return flagDeployePacte && estIn('VVDF', 'VVNDF') ? 'capital' : undefined;
    case 'PERCO':
      if (pacte && estIn('CO')) return 'rente';
      return estIn('ES') || (pacte && estIn('VVDF', 'VVNDF')) ? 'capital' : undefined;
    default:
      return 'capital';
  }
}

export function getAvoirs(dispositifs: readonly Avoir[]) {
  const total = (sortie: 'rente' | 'capital') =>
    getSomme(dispositifs.filter((avoir) => getSortie(avoir) === sortie).map(({ mtBrut }) => mtBrut));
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

/** The analysis that the saver has, or had. Without a status it is only on offer. */
export const getAnalyse = (abonnements: readonly Abonnement[]) =>
  abonnements.find(({ nomProduit, statut }) => nomProduit === ANALYSE && typeof statut === 'boolean');

/** How the saver comes to the analysis: it is there, or the employer pays for it. */
export function getAcces(
  abonnements: readonly Abonnement[],
  { priseEnChargeNiv2 }: Pick<Individu, 'priseEnChargeNiv2'>,
): 'ouvert' | 'offert' | undefined {
  if (getAnalyse(abonnements)?.statut) return 'ouvert';
  return priseEnChargeNiv2 === 'ENTREPRISE' ? 'offert' : undefined;
}
