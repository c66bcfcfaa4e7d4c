import { jour, veille } from './jours.ts';
import { avecVendu } from './ordres.ts';
import type { Saver } from './savers/saver.ts';

/** Keeps what each plan held before a day that changes it, for the curve of its value. */
export function garderPasse(saver: Saver, vivre: (saver: Saver) => void) {
  const avant = new Map(saver.plans.map((plan) => [plan.idDispositif, structuredClone(avecVendu(saver, plan).avoirs)]));
  vivre(saver);
  for (const plan of saver.plans) {
    const avoirs = avant.get(plan.idDispositif) ?? [];
    const isAutre = JSON.stringify(avoirs) !== JSON.stringify(avecVendu(saver, plan).avoirs);
    if (!plan.passe || isAutre) plan.passe = [...(plan.passe ?? []), { jusque: veille(jour()), avoirs }];
  }
}
