import { expect, test } from 'vitest';
import { type EffetOrdre } from '../flux/effet';
import { expectJuste, tirages } from '../flux/prevision.testing';
import { getSomme } from '../utils/money';
import { getEffet, getSuivi, type Operation } from './';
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

test.each<[string, Partial<Operation>, string | undefined]>([
  ['of what can be had at any moment', { typeAvoirs: 'DISPO' }, '2099-01-05'],
  ['for an event whose papers are awaited', { typeAvoirs: 'INDISPO' }, undefined],
  ['for an event whose papers have come', { typeAvoirs: 'INDISPO', dateNumerisation: '2026-03-20' }, '2099-01-05'],
])('the day of the sale, %s', (_, changes, vente) => {
  const instructions = [uneInstruction({ montantNet: 100, dateVlExecution: '2099-01-05' })];
  const retrait = uneOperation({ type: 'RACH_HE', statut: 'FIN_SAISIE', instructions, ...changes });
  expect(getEffet(retrait).dates?.vente).toBe(vente);
});
