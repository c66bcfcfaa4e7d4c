import { type Dispositif } from '@app/core/dispositifs';
import { getSommeEntiere } from '@app/core/utils/money';

/** Money of a plan that is managed in one way. */
export interface PartDispositif {
  mode: 'LIBRE' | 'PILOTE' | 'INTEGRAL';
  /** The first of the plans that it is made of. */
  idDispositif: string;
  /** The name of the compartment, in a retirement contract. */
  compartiment?: string;
  profil?: string;
  /** Absent when some of it is not known. */
  mtBrut?: number;
  plans: Dispositif[];
}

/** A code that nobody knows means that the saver chooses the funds; without one, the contract decides. */
export const getMode = ({ modeGestionDispositif: mode }: Dispositif): PartDispositif['mode'] =>
  mode === undefined ? 'INTEGRAL' : mode === 'PILOTE' ? 'PILOTE' : 'LIBRE';

/**
 * Free management is one part, each risk profile of piloted management another, anything else the last. The compartments
 * of a retirement contract are managed one by one.
 */
export function getPartsDispositif(dispositifs: readonly Dispositif[]): PartDispositif[] {
  const parts = new Map<string, PartDispositif>();
  for (const dispositif of dispositifs) {
    const { idDispositif, libelleDispositif, profilePilotageDto } = dispositif;
    const mode = getMode(dispositif);
    const compartiment = dispositif.dispositifArt83 && mode !== 'LIBRE' ? libelleDispositif : undefined;
    const { profilDeRisque: profil, codeProfilDeRisque = '' } = (mode === 'PILOTE' && profilePilotageDto) || {};
    const key = compartiment ? idDispositif : `${mode}/${codeProfilDeRisque}`;
    const part = parts.get(key) ?? { mode, idDispositif, compartiment, profil, plans: [] };
    const plans = [...part.plans, dispositif];
    parts.set(key, { ...part, mtBrut: getSommeEntiere(plans.map(({ mtBrut }) => mtBrut)), plans });
  }
  const order = ['LIBRE', 'PILOTE', 'INTEGRAL'];
  return [...parts.values()].sort((a, b) => order.indexOf(a.mode) - order.indexOf(b.mode));
}
