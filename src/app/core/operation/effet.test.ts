import { expect, test } from 'vitest';
import { type EffetOrdre } from '../flux/effet';
import { expectJuste, tirages } from '../flux/prevision.testing';
import { getSomme } from '../utils/money';
import { getEffet, getSuivi } from './';
import { GENRES, uneInstruction, uneOperation } from './operation.testing';

const getTotal = ({ arrivees = [] }: EffetOrdre, isPlace: boolean) =>
  getSomme(arrivees.filter(({ type }) => (type === 'place') === isPlace).map(({ montant }) => montant));

test.each(Object.entries(GENRES))('%s: every figure adds up, and is the one of the line', (genre, enregistrer) => {
  tirages(300, (tirer) => {
    const montant = getSomme([10, tirer(500_000) / 100]);
    const operation = uneOperation(enregistrer(tirer, montant));
    const effet = getEffet(operation);
    expectJuste({ montant, effet });
    expect(effet.depart?.montant).toBe(montant);
    const suivi = getSuivi(operation);
    expect(suivi.montant).toBe(genre === 'a withdrawal' ? getTotal(effet, false) : montant);
    expect(suivi.abondement || undefined).toBe(effet.ajout?.net);
  });
});

test('an early release has a day for its price only once its papers are there', () => {
  const liberer = (dateNumerisation?: string) =>
    getEffet(
      uneOperation({
        type: 'RACH_HE',
        typeAvoirs: 'INDISPO',
        statut: 'FIN_SAISIE',
        dateNumerisation,
        instructions: [uneInstruction({ dateVlExecution: '2999-01-04' })],
      }),
    );
  expect(liberer().dates?.vente).toBeUndefined();
  expect(liberer('2026-03-02').dates?.vente).toBe('2999-01-04');
});
