import { getMonthsBetweenDates } from '@app/core/utils/dates';

const PERIODES = [3, 6, 12, 36, 60] as const;

/** The period on which the balance of a plan opens, in months; none while it is younger than three. */
export function getPeriodeInitiale(premier: string | undefined, today: Date): number | undefined {
  const age = premier ? getMonthsBetweenDates(premier, today) : 0;
  return [12, 6, 3].find((periode) => age >= periode);
}

/** Every period up to the first that is longer than the history; all while its age is not known. */
export function getPeriodesOffertes(ageEnMois?: number): number[] {
  if (!ageEnMois) return [...PERIODES];
  const longer = PERIODES.findIndex((periode) => periode > ageEnMois);
  return PERIODES.slice(0, longer < 0 ? undefined : longer + 1);
}
