import { expect, test } from 'vitest';
import { getSortie } from './sortie';

test.each([
  ['ART 83', false, { '': 'rente', CO: 'rente', VVDF: 'rente', VVNDF: undefined, ES: undefined }],
  ['ART 83', true, { '': undefined, CO: 'rente', VVDF: 'capital', VVNDF: 'capital', ES: undefined }],
  ['PERCO', false, { CO: undefined, VVDF: undefined, VVNDF: undefined, ES: 'capital' }],
  ['PERCO', true, { CO: 'rente', VVDF: 'capital', VVNDF: 'capital', ES: 'capital' }],
  ['PEE', false, { '': 'capital', CO: 'capital', ES: 'capital' }],
])('%s (pact: %s) is paid out as %j', (typeDispositif, hasPacte, sorties) => {
  for (const [poche, sortie] of Object.entries(sorties)) {
    const pacte = typeDispositif === 'PERCO' ? { pacte: hasPacte } : { flagDeployePacte: hasPacte };
    expect(getSortie({ typeDispositif, naturePoche: poche || undefined, ...pacte }), poche).toBe(sortie);
  }
});
