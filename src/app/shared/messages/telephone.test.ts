/*
 * Checks which hours are shown for a pair of edition and employer, and that a number is there in
 * each case, also where the employer has none or is unknown.
 */
import { TestBed } from '@angular/core/testing';
import { ConfigState, EDITIONS } from '@app/core/config';
import { EntrepriseState } from '@app/core/entreprise';
import { Store } from '@ngxs/store';
import { expect, test } from 'vitest';
import { textesParCle } from '../texte/lexivo.testing';
import { TelephoneComponent } from './telephone.component';

// The second row has an employer with hours of its own, yet the edition wins. The third has the
// same employer in an edition that sets none, so the employer decides.
test.each([
  ['wex', {}, 'wex'],
  ['tib', { telephonePlateform: '0199002030', plageHorairePlateforme: 'Orange' }, 'tib'],
  ['kor', { telephonePlateform: '0199002030', plageHorairePlateforme: 'Orange' }, 'vam-orange'],
  ['kor', { telephonePlateform: '0199002030' }, 'vam'],
  ['kor', { telephonePlateform: '' }, 'vam'],
  ['pel', undefined, 'vam'],
] as const)('in the edition %s, with the employer %j, the hours are those of %s', async (tcc, entreprise, heures) => {
  const slices = new Map<unknown, unknown>([
    [ConfigState.edition, EDITIONS[tcc]],
    [EntrepriseState.getEntrepriseIndividu, entreprise],
  ]);
  // No individual in the snapshot means that the constructor dispatches nothing, so the stub needs
  // no `dispatch`.
  const store = { selectSnapshot: () => undefined, selectSignal: (slice: unknown) => () => slices.get(slice) };
  TestBed.configureTestingModule({ providers: [textesParCle, { provide: Store, useValue: store }] });
  const fixture = TestBed.createComponent(TelephoneComponent);
  await fixture.whenStable();
  expect(fixture.nativeElement.querySelector('a').textContent).not.toBe('');
  // The closing `$` matters: without it "vam" would also match "vam-orange".
  expect(fixture.nativeElement.textContent.trim()).toMatch(new RegExp(`tel\\.body-${heures}$`));
});
