import { type Gestion, isGestionProfilee, type Plan } from '@app/core/dispositifs';
import { getSommeEntiere } from '@app/core/utils/money';

/** Money of a plan that is managed in one way. */
export interface PartDispositif {
  gestion: Gestion;
  /** The first of the plans that it is made of. */
  idDispositif: string;
  /** The pocket of the plan, or the compartment of the contract, where it is a single one. */
  poche?: string;
  profil?: string;
  /** The day for which it is managed. */
  horizon?: string;
  /** Absent when some of it is not known. */
  mtBrut?: number;
  plans: Plan[];
}

const GESTIONS: Gestion[] = ['libre', 'pilote', 'integrale'];

/**
 * Free management is one part, anything else the last. Piloted plans belong together where they share their risk and the
 * month of their date, or have none. The compartments of a retirement contract are managed one by one.
 */
export function getPartsDispositif(dispositifs: readonly Plan[]): PartDispositif[] {
  const parts = new Map<string, PartDispositif>();
  for (const dispositif of dispositifs) {
    const { idDispositif, libelleDispositif, isContrat, gestion, profilePilotageDto } = dispositif;
    const pilotage = gestion === 'pilote' ? profilePilotageDto : undefined;
    const { profilDeRisque: profil, dateHorizonPlacement: horizon } = pilotage ?? {};
    const isFixe = !!pilotage && isGestionProfilee(dispositif);
    const sorte = [gestion, isFixe, pilotage?.codeProfilDeRisque, horizon?.slice(0, 7)].join('/');
    const key = isContrat && gestion !== 'libre' ? idDispositif : sorte;
    const part = parts.get(key) ?? { gestion, idDispositif, profil, horizon, plans: [] };
    const plans = [...part.plans, dispositif];
    const isPoche = isContrat || dispositif.nomExact !== dispositif.nom;
    const poche = isPoche && plans.length === 1 ? libelleDispositif : undefined;
    parts.set(key, { ...part, poche, mtBrut: getSommeEntiere(plans.map(({ mtBrut }) => mtBrut)), plans });
  }
  return [...parts.values()].sort((a, b) => GESTIONS.indexOf(a.gestion) - GESTIONS.indexOf(b.gestion));
}
