import { type Dispositif } from '@app/core/dispositifs';

type Plan = Pick<Dispositif, 'flagDeployePacte' | 'naturePoche' | 'typeDispositif'>;

/** The notice that tells how the PACTE law treats payments into a plan. */
export function getNoticePacte({ flagDeployePacte, naturePoche, typeDispositif }: Plan, deductible?: string) {
  const isContrat = typeDispositif === 'ART 83';
  if (!flagDeployePacte) {
    if (isContrat) return 'contrat_a_venir';
    return typeDispositif === 'PERCO' ? 'perco_a_venir' : undefined;
  }
  if (!isContrat && naturePoche !== 'VVDF') return 'conforme';
  if (deductible === 'N') return 'conforme';
  return !deductible || deductible === 'O' ? 'conforme_deductible' : undefined;
}
