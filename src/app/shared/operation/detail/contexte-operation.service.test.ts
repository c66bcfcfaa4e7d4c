import { TestBed } from '@angular/core/testing';
import { DemandesService } from '@app/core/demandes';
import { FondService } from '@app/core/fonds';
import { type Reglement } from '@app/core/operation';
import { uneOperation } from '@app/core/operation/operation.testing';
import { SalarieState } from '@app/core/entreprise/salaries.state';
import { IndividuState } from '@app/core/individu';
import { Store } from '@ngxs/store';
import { firstValueFrom, of } from 'rxjs';
import { expect, test } from 'vitest';
import { type ContexteOperations, ContexteOperationService, SANS_RETENUE } from './contexte-operation.service';

const SITUATION: ContexteOperations = {
  demandes: [],
  fondsVl: [],
  retenues: SANS_RETENUE,
};

test.each<[string, string, Partial<Reglement>, boolean]>([
  ['a French account, which the saver has changed since', 'DE89370400440532013000', { iso: 'FR76', bban: '3' }, false],
  ['a foreign one, which the saver has changed since', 'FR7630006000011234567890189', { iso: 'DE89', bban: '3' }, true],
  ['the account that will be there', 'DE89370400440532013000', {}, true],
])('a withdrawal that is paid to %s', (_, iban, changes, isInternational) => {
  const individu = { ibanDto: [{ flux: 'VIR', iban, statut: 'Actif' }] };
  TestBed.configureTestingModule({
    providers: [
      { provide: Store, useValue: { selectSnapshot: () => individu } },
      ...[DemandesService, FondService].map((provide) => ({ provide, useValue: {} })),
    ],
  });
  const operation = uneOperation({
    type: 'RACH_AE',
    reglements: [{ type: 'VIROUT', nomBeneficiaire: 'Camille', ...changes }],
  });
  const contexte = TestBed.inject(ContexteOperationService).getContexteRachat(operation, SITUATION);
  expect(contexte.warningIbanInter).toBe(isInternational);
});

test.each([
  [['SORTI', 'RETRAITE'], true],
  [['SORTI', 'PRESENT'], false],
])('payments wait for the birth data of who is %j: %s', async (statuts, isAlertOfac) => {
  const valeurs = new Map<unknown, unknown>([
    [IndividuState.individu, { estSoumisOfac: true }],
    [SalarieState.salarieDto, statuts.map((statut) => ({ statut }))],
  ]);
  const selectSnapshot = (selecteur: unknown) => (valeurs.has(selecteur) ? valeurs.get(selecteur) : { valeur: 'Y' });
  TestBed.configureTestingModule({
    providers: [
      { provide: Store, useValue: { selectSnapshot, dispatch: () => of(undefined) } },
      { provide: DemandesService, useValue: { getDemandes: () => of([]) } },
      { provide: FondService, useValue: {} },
    ],
  });
  // Also where a bonus is paid out.
  const bonus = uneOperation({ casDeGestion: 'INT', reglements: [{ type: 'VIROUT', nomBeneficiaire: 'Camille' }] });
  const service = TestBed.inject(ContexteOperationService);
  const contexte = await firstValueFrom(service.load([bonus]));
  expect(service.getContexteRachat(bonus, contexte)).toMatchObject({ isAlertOfac });
  // The employer pays it without us.
  const ailleurs = { ...bonus, reglements: [{ ...bonus.reglements![0], type: 'ENTPAY' as const }] };
  expect(service.getContexteRachat(ailleurs, contexte)).toMatchObject({ isAlertOfac: false });
  // Nor does its day depend on what could not be asked.
  const inconnues = [bonus, ailleurs].map((un) => service.getContexteRachat(un, { ...contexte, retenues: undefined }));
  expect(inconnues).toMatchObject([{ isInconnu: true }, { isInconnu: false, isOfacInconnu: false }]);
});
