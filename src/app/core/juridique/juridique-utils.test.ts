import { isPlanLibere } from './juridique-utils';
import { type BaseJuridique } from './juridique.model';

const PERCO = { codeRegroupement: 'ER', typeDispositif: 'PERCO' } as const;
const PER = { ...PERCO, flagDeployePacte: true };

it.each([
  ['a savings plan', { codeRegroupement: 'ES', typeDispositif: 'PEE' }, { motifPEE: true }],
  ['a PERCO', PERCO, { motifPERCO: true }],
  ['a PER collectif', PER, { motifPERCol: true }],
  ['what an employer has to pay in', { ...PER, naturePoche: 'CO' }, { motifPERColCO: true }],
] as const)('an event frees %s when it is one for that', (_, plan, motif) => {
  const autres = { motifPEE: true, motifPERCO: true, motifPERCol: true, motifPERColCO: true };
  for (const nom of Object.keys(motif)) Object.assign(autres, { [nom]: false });
  expect(isPlanLibere(plan, motif as BaseJuridique)).toBe(true);
  expect(isPlanLibere(plan, autres as BaseJuridique)).toBe(false);
});
