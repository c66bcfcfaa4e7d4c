import { type Entreprise } from '@app/core/entreprise';
import { type SalarieDto } from '@app/core/entreprise/salaries.state';
import { getSomme } from '@app/core/utils/money';
import { getAbondement, isAbondementChiffre } from '@app/core/versement/regles-abondement';

/** Payments of the employer, and what is left of its top-up this year. */
export interface DashboardMontants {
  montantEpargne: number;
  montantPercu: number;
  cotisationVerse: number;
  /** Absent where it could not be asked for. */
  abdPercu?: number;
  abdRestant?: number;
  /** Some of what was paid could not be asked for. */
  isIncomplet: boolean;
  /** Nor could what is left, where some could be. */
  isRestantInconnu: boolean;
  displayContributions: boolean;
  displayCotisationVersee: boolean;
  displayAbondement: boolean;
  /** Label of the way to the top-up page; empty without one. */
  texte: '' | 'rest' | 'voir_detail' | 'ensavoirplus';
}

/**
 * `restant`: of the top-up; absent while it is not known, null where it could not be asked for, as `salaries` and `abdPercu`
 * are absent then. `isContratSeul`: nothing is added to a retirement contract.
 */
export function getDashboardMontants(
  entreprise: Pick<Entreprise, 'habilitationEntreprise' | 'parametreAbondement'>,
  salaries: SalarieDto[] | undefined,
  principal: SalarieDto | undefined,
  abdPercu: number | undefined,
  restant?: number | null,
  isContratSeul = false,
): DashboardMontants {
  const { flagSimulateurAbd = false, flagCommunicationAbd = false } = entreprise.habilitationEntreprise;
  const isAucun = getAbondement({ entreprise, emploi: principal }) === 'aucun';
  const abdRestant = isAucun ? 0 : (restant ?? undefined);
  const contributions = (salaries ?? []).flatMap(
    ({ contributionsEntrepriseModel }) => contributionsEntrepriseModel ?? [],
  );
  const displayCotisationVersee = contributions.some(
    ({ montantPrimesPer, montantCotisationsObligatoires }) =>
      montantPrimesPer !== undefined || (montantCotisationsObligatoires ?? 0) > 0,
  );
  // Who has left earns no more.
  const canPay = !!salaries && !principal?.etablissementDto?.flagVvNonAutorise;
  const isAbonde = !isContratSeul && (flagSimulateurAbd || flagCommunicationAbd);
  const displayAbondement = isAbonde && abdPercu !== undefined;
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
    isIncomplet: !salaries || (isAbonde && abdPercu === undefined),
    isRestantInconnu: canPay && isAbonde && !isAucun && restant === null,
    displayAbondement,
    displayCotisationVersee,
    displayContributions:
      displayAbondement ||
      displayCotisationVersee ||
      contributions.some(({ montantNetPercu, montantNetInvesti }) => montantNetPercu > 0 || montantNetInvesti > 0),
    texte: canPay ? getTexte(isAbondementChiffre(entreprise), abdPercu, isAucun ? 0 : restant) : '',
  };
}

function getTexte(isChiffre: boolean, percu?: number, restant?: number | null): DashboardMontants['texte'] {
  if (!isChiffre) return percu ? 'voir_detail' : 'ensavoirplus';
  // Where it could not be asked for, nothing may be left.
  if (restant === 0 || restant === null) return 'voir_detail';
  return restant || !percu ? 'rest' : '';
}
