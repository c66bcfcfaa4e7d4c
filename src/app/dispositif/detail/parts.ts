import { type Dispositif } from '@app/core/dispositifs';
import { getSomme } from '@app/core/utils/money';

/** Money of a plan that is managed in one way. */
export interface PartDispositif {
  mode: 'LIBRE' | 'PILOTE' | 'INTEGRAL';
  /** The first of the plans that it is made of. */
  idDispositif: string;
  libelleDispositif: string;
  profil?: string;
  mtBrut: number;
}

/** Free management is one part, each risk profile of piloted management another, anything else the last. */
export function getParts(dispositifs: readonly Dispositif[]): PartDispositif[] {
  const parts = new Map<string, PartDispositif>();
  for (const { idDispositif, libelleDispositif, modeGestionDispositif, profilePilotageDto, mtBrut } of dispositifs) {
    const mode = modeGestionDispositif ?? 'INTEGRAL';
    const profil = mode === 'PILOTE' ? profilePilotageDto?.profilDeRisque : undefined;
    const key = `${mode}/${profilePilotageDto?.codeProfilDeRisque ?? ''}`;
    const part = parts.get(key) ?? { mode, idDispositif, libelleDispositif, profil, mtBrut: 0 };
    parts.set(key, { ...part, mtBrut: getSomme([part.mtBrut, mtBrut]) });
  }
  const order = ['LIBRE', 'PILOTE', 'INTEGRAL'];
  return [...parts.values()].sort((a, b) => order.indexOf(a.mode) - order.indexOf(b.mode));
}
