const DEMI_ANNEE = 183 * 86_400_000;

/**
 * Until when money is locked that is placed at the price of a day: some years later, on the day of the year on which its plan
 * frees what it holds. One that would lock it half a year longer is that of a single payment, and the price's own day counts.
 */
export function getFinBlocage(prix: string, duree: number, liberation = prix): `${number}-${string}` {
  const annee = Number(prix.slice(0, 4)) + duree;
  // Few years have a 29 February.
  const finir = (jour: string) => `${annee}-${jour.slice(5, 10).replace('02-29', '02-28')}` as const;
  const [propre, duPlan] = [finir(prix), finir(liberation)];
  return Date.parse(duPlan) - Date.parse(propre) > DEMI_ANNEE ? propre : duPlan;
}
