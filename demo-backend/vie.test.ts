import { afterEach, expect, test } from 'vitest';
import type { Operation, Reglement } from '../src/app/core/operation/operation.model.ts';
import { jour, minuit, ouvrable, setAvance } from './jours.ts';
import { SAVERS } from './savers/index.ts';
import { passer } from './vie.testing.ts';

afterEach(() => setAvance(0));

test.each(Object.keys(SAVERS))('half a year passes for %s, and all that was asked for comes to its end', (login) => {
  const saver = structuredClone(SAVERS[login]);
  const { operations = [] } = saver;
  passer(saver, 183);
  const restantes = operations.filter(({ statut }) => !['CPTA', 'OK', 'ANNULE'].includes(statut));
  // Its papers never come.
  expect(restantes.filter(({ idOpeInd }) => !idOpeInd.includes('RACH-JUSTIF'))).toEqual([]);
  expect(saver.plans.flatMap(({ avoirs }) => avoirs).filter(({ nbParts }) => !(nbParts > 0))).toEqual([]);
});

test.each([
  [{ fiscalIndividu: { idPco: '1' } }, true],
  [{ etatCivil: {} }, false],
])('%j is checked: only birth data let held money go, on a day on which banks are open', (activite, isParti) => {
  for (let avance = 0; avance < 7; avance++) {
    setAvance(avance);
    const saver = structuredClone(SAVERS['71234568']);
    const reglement: Reglement = { type: 'VIROUT', iso: 'FR76', bban: '30006', nomBeneficiaire: '' };
    const du = { idOpeInd: 'R', type: 'RACH_AE', statut: 'CPTA', datePrevReglementFCP: minuit(jour()) } as Operation;
    saver.operations = [{ ...du, reglements: [reglement] }];
    saver.demandes = [{ id: 'N', statut: 'INIT', activites: [activite], avant: {}, completeLe: jour() }];
    passer(saver, 10);
    expect(saver.demandes).toEqual([]);
    const paye = reglement.dateEmission?.slice(0, 10);
    expect(!!paye).toBe(isParti);
    if (paye) expect(paye).toBe(ouvrable(paye));
  }
});

test('a regular withdrawal waits while the account is under opposition', () => {
  const saver = structuredClone(SAVERS['92345678']);
  saver.individu.oppositionIndividu = 'O';
  passer(saver, 60);
  expect(saver.operations?.filter(({ type }) => type.startsWith('RACH')) ?? []).toEqual([]);
  saver.individu.oppositionIndividu = undefined;
  passer(saver, 1);
  expect(saver.operations?.some(({ type }) => type.startsWith('RACH'))).toBe(true);
});
