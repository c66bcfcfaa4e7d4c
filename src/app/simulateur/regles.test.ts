import { expect, test } from 'vitest';
import { getAvoirs, getCotisation, getGdpr } from './regles';

const avoir = (typeDispositif: string, naturePoche: string, hasPacte = false, mtBrut = 100.1) => ({
  typeDispositif,
  naturePoche,
  mtBrut,
  ...(typeDispositif === 'PERCO' ? { pacte: hasPacte } : { flagDeployePacte: hasPacte }),
});

test('the partner gets what is paid as an annuity only, and what is not', () => {
  const lignes = [avoir('ART 83', 'CO', true), avoir('ART 83', 'VVDF', true, 30), avoir('ART 83', '', false, 7)];
  expect(getAvoirs(lignes)).toEqual({ renteSeul: 100.1, renteCapital: 30 });
});

test('the partner gets exact sums', () => {
  const lignes = [avoir('PEE', '', false, 0.1), avoir('PEE', '', false, 0.2), avoir('PERCO', 'ES', false, 1000)];
  expect(getAvoirs(lignes).renteCapital).toBe(1000.3);
  const cotisation = (statutAffilie: string, montantCotisation?: number) => ({ statutAffilie, montantCotisation });
  expect(
    getCotisation([cotisation('VIG', 100), cotisation('VIG', 50.5), cotisation('RAD', 70), cotisation('VIG')]),
  ).toBe(150.5);
  expect(getCotisation([])).toBe(0);
});

test('only consents to the simulator that were given reach the partner', () => {
  const consentement = (nomProduit: string, statut?: boolean) => ({
    codeProduit: nomProduit,
    nomProduit,
    statut,
    dateConsentement: '2026-01-02',
  });
  const donnes = getGdpr([
    consentement('CONSENTEMENT-BRI-NIVEAU-2', true),
    consentement('CONSENTEMENT-BRI-NIVEAU-1', false),
    consentement('CONSENTEMENT-TOM', true),
  ]);
  expect(donnes).toEqual([{ consent_type: 'NIVEAU_2', date: '2026-01-02', status: true }]);
});
