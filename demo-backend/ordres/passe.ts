import { idFondsDe, valeurPartAu } from '../argent/fonds.ts';
import { verseOf } from '../argent/portefeuille.ts';
import { jour, veille } from '../commun/jours.ts';
import type { Plan, Saver } from '../commun/saver.ts';
import { avecVendu, deplacer } from './ordres.ts';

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

interface Placement {
  idDispositif?: string;
  idFonds?: string;
  montant?: number;
  date?: string;
}

/** A saver whose plans have got, on its day, what the journal tells as paid in during the last year. */
export function avecVersements(saver: Saver): Saver {
  const { operations = [], operationsPer = [], plans } = saver;
  const verses = operations
    .filter(({ type, statut }) => type === 'SOUS' && statut === 'CPTA')
    .flatMap(({ instructions = [] }) => instructions)
    .map(({ montantNet, dateVlReel, ...ligne }): Placement => ({ ...ligne, montant: montantNet, date: dateVlReel }));
  const cotises = operationsPer.flatMap(({ idDispositif, versement, repartitionVersement }) =>
    (repartitionVersement?.listeSupport?.supports ?? []).map(({ nomSupport, montantNetSupport }): Placement => {
      const date = versement?.codeStatutDemande === 'CPTA' ? versement.dateDemandeVersement : undefined;
      return { idDispositif, idFonds: idFondsDe(nomSupport), montant: montantNetSupport, date };
    }),
  );
  const placements = [...verses, ...cotises]
    .filter(({ date = '' }) => date > jour(-365))
    .sort((a, b) => b.date!.localeCompare(a.date!));
  const siens = ({ idDispositif }: Plan) => placements.filter((placement) => placement.idDispositif === idDispositif);
  return { ...saver, plans: plans.map((plan) => recevoir(plan, siens(plan))) };
}

/** Newest first: before each the plan held less, and what was bought has earned since. */
function recevoir(plan: Plan, [dernier, ...autres]: readonly Placement[]): Plan {
  if (!dernier) return plan;
  const { idFonds = '', montant = 0, date = '' } = dernier;
  const jourPlace = date.slice(0, 10);
  // New money is locked the longest.
  const [lot] = plan.avoirs
    .filter((tenu) => tenu.idFonds === idFonds)
    .sort((a, b) => (b.echeance ?? '').localeCompare(a.echeance ?? ''));
  const sans = structuredClone(plan.avoirs);
  deplacer(sans, { ...lot, nbParts: -montant / valeurPartAu(idFonds, jourPlace), verse: undefined });
  const { avoirs, passe = [] } = recevoir({ ...plan, avoirs: sans }, autres);
  return {
    ...plan,
    avoirs: plan.avoirs.map((tenu) => {
      const avant = avoirs.find((autre) => autre.idFonds === tenu.idFonds && autre.echeance === tenu.echeance);
      return { ...tenu, verse: tenu === lot ? montant + (avant ? verseOf(avant) : 0) : avant?.verse };
    }),
    passe: [...passe, { jusque: veille(jourPlace), avoirs }],
  };
}
