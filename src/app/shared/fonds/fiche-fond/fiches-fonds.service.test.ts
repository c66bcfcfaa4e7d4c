import { TestBed } from '@angular/core/testing';
import { AppProvider } from '@app/core/app/app.provider';
import { EntrepriseService } from '@app/core/entreprise';
import { type FondsOffert } from '@app/core/fonds';
import { Store } from '@ngxs/store';
import { expect, test, vi } from 'vitest';
import { Dialogs } from '../../dialog/dialogs';
import { type FicheDemandee, FichesFondsService } from './fiches-fonds.service';

const page = { name: 'consultation_placements', level2: 2 };

async function ouvrir(fonds: FondsOffert, plans: object[]) {
  const setTc_vars = vi.fn();
  const open = vi.fn((fiche: Promise<unknown>, _config: { data: FicheDemandee }) => fiche);
  TestBed.configureTestingModule({
    providers: [
      { provide: Store, useValue: { selectSnapshot: () => plans } },
      { provide: EntrepriseService, useValue: {} },
      { provide: Dialogs, useValue: { open } },
      { provide: AppProvider, useValue: { setTc_vars, oublierEchec: () => undefined } },
    ],
  });
  await TestBed.inject(FichesFondsService).ouvrir(fonds);
  return { setTc_vars, open };
}

test.each<[string, FondsOffert['typeParcours'], object[]]>([
  ['a payment', 'VV', [{ ...page, chapter1: 'versement', customVars: { site: { 1: '[ER]' } } }]],
  ['a bonus', 'prime', [{ ...page, chapter1: 'prime' }]],
  ['another flow', undefined, []],
])('the sheet of a fund counts as a page of %s', async (_, typeParcours, pages) => {
  const fonds = { idFonds: 'F', libelleFonds: 'Monétaire', idDispositif: 'P' };
  const { setTc_vars } = await ouvrir({ ...fonds, typeParcours }, [
    { idDispositif: 'P', codeRegroupement: 'ER', positionsSalarieFondsDto: [fonds] },
  ]);
  expect(setTc_vars.mock.calls.flat()).toEqual(pages);
});

test.each([
  ['the only one that holds the fund', 0, undefined],
  ['one of two that hold the fund', 12, 'PEE (Ateliers du Lac)'],
])('in an order, the sheet of a fund tells of which plan it shows the parts: %s', async (_, nbParts, nomPlan) => {
  const fonds = { idFonds: 'F', libelleFonds: 'Monétaire' };
  const { open } = await ouvrir({ ...fonds, idDispositif: 'P' }, [
    { idDispositif: 'P', nomExact: 'PEE (Ateliers du Lac)', positionsSalarieFondsDto: [{ ...fonds, nbParts: 5 }] },
    { idDispositif: 'Q', nomExact: 'PEE (Fonderie Morel)', positionsSalarieFondsDto: [{ ...fonds, nbParts }] },
  ]);
  expect(open.mock.calls[0][1].data.nomPlan).toBe(nomPlan);
});
