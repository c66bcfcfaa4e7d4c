import { TestBed } from '@angular/core/testing';
import { AppProvider } from '@app/core/app/app.provider';
import { EntrepriseService } from '@app/core/entreprise';
import { type FondsOffert } from '@app/core/fonds';
import { Store } from '@ngxs/store';
import { expect, test, vi } from 'vitest';
import { Dialogs } from '../../dialog/dialogs';
import { FichesFondsService } from './fiches-fonds.service';

const page = { name: 'consultation_placements', level2: 2 };

test.each<[string, FondsOffert['typeParcours'], object[]]>([
  ['a payment', 'VV', [{ ...page, chapter1: 'versement', customVars: { site: { 1: '[ER]' } } }]],
  ['a bonus', 'prime', [{ ...page, chapter1: 'prime' }]],
  ['another flow', undefined, []],
])('the sheet of a fund counts as a page of %s', async (_, typeParcours, pages) => {
  const fonds = { idFonds: 'F', libelleFonds: 'Monétaire', idDispositif: 'P' };
  const plans = [{ idDispositif: 'P', codeRegroupement: 'ER', positionsSalarieFondsDto: [fonds] }];
  const setTc_vars = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      { provide: Store, useValue: { selectSnapshot: () => plans } },
      { provide: EntrepriseService, useValue: {} },
      { provide: Dialogs, useValue: { open: (fiche: Promise<unknown>) => fiche } },
      { provide: AppProvider, useValue: { setTc_vars, oublierEchec: () => undefined } },
    ],
  });
  await TestBed.inject(FichesFondsService).ouvrir({ ...fonds, typeParcours });
  expect(setTc_vars.mock.calls.flat()).toEqual(pages);
});
