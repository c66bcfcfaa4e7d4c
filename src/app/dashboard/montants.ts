import { type Entreprise } from '@app/core/entreprise';
import { type SalarieDto } from '@app/core/entreprise/salaries.state';
import { getSomme } from '@app/core/utils/money';
import { getAbondement } from '@app/core/versement/regles-abondement';

/** Payments of the employer, and what is left of its top-up this year. */
export interface DashboardMontants {
  montantEpargne: number;
  montantPercu: number;
  cotisationVerse: number;
  abdPercu: number;
  abdRestant?: number;
  displayContributions: boolean;
  displayCotisationVersee: boolean;
  displayAbondement: boolean;
  /** Label of the way to the top-up page; empty without one. */
  texte: '' | 'rest' | 'voir_detail' | 'ensavoirplus';
}

/** `restant`: of the top-up; absent while it is not known. `isContratSeul`: nothing is added to a retirement contract. */
export function getDashboardMontants(
  entreprise: Pick<Entreprise, 'habilitationEntreprise' | 'parametreAbondement'>,
  salaries: SalarieDto[],
  principal: SalarieDto | undefined,
  abdPercu: number,
  restant?: number,
  isContratSeul = false,
): DashboardMontants {
  const { flagSimulateurAbd = false, flagCommunicationAbd = false } = entreprise.habilitationEntreprise;
  const abdRestant = getAbondement({ entreprise, emploi: principal }) === 'aucun' ? 0 : restant;
  const contributions = salaries.flatMap(({ contributionsEntrepriseModel }) => contributionsEntrepriseModel ?? []);
  const displayCotisationVersee = contributions.some(
    ({ montantPrimesPer, montantCotisationsObligatoires }) =>
      montantPrimesPer !== undefined || (montantCotisationsObligatoires ?? 0) > 0,
  );
  const canPay = !principal?.etablissementDto?.flagVvNonAutorise;
  const displayAbondement = !isContratSeul && (flagSimulateurAbd || flagCommunicationAbd);
  return {
    montantEpargne: getSomme(contributions.map(({ montantNetInvesti }) => montantNetInvesti)),
    montantPercu: getSomme(contributions.map(({ montantNetPercu }) => montantNetPercu)),
    cotisationVerse: getSomme(
      contributions.flatMap(({ montantPrimesPer, montantCotisationsObligatoires }) => [
        montantPrimesPer,
        montantCotisationsObligatoires,
      ]),
    ),
    abdPercu,
    // Who can't pay in earns no more of it.
    abdRestant: canPay && !isContratSeul ? abdRestant : undefined,
    displayAbondement,
    displayCotisationVersee,
    displayContributions:
      displayAbondement ||
      displayCotisationVersee ||
      contributions.some(({ montantNetPercu, montantNetInvesti }) => montantNetPercu > 0 || montantNetInvesti > 0),
    texte: canPay ? getTexte(flagSimulateurAbd, abdPercu, abdRestant) : '',
  };
}

function getTexte(flagSimulateurAbd: boolean, percu: number, restant?: number): DashboardMontants['texte'] {
  if (!flagSimulateurAbd) return percu ? 'voir_detail' : 'ensavoirplus';
  if (restant === 0) return 'voir_detail';
  return restant || !percu ? 'rest' : '';
}
