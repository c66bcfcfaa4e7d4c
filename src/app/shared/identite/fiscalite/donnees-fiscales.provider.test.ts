import { TestBed } from '@angular/core/testing';
import { type Instruction, type Operation, OperationService } from '@app/core/operation';
import { expect, test } from 'vitest';
import { DonneesFiscalesProvider } from './donnees-fiscales.provider';

const ABD = { typeDispositif: 'PERCO', origineAvoirs: 'ABD' };
const VVDF = { typeDispositif: 'PERCO', origineAvoirs: 'VV', naturePoche: 'VVDF' };

const operation = (montantNet: number, instruction: Partial<Instruction>, cadre?: string) =>
  ({ operationCollective: cadre && { cadre }, instructions: [{ montantNet, ...instruction }] }) as Operation;

test.each([
  ['nothing paid', [], [0, 0, 0]],
  [
    'top-ups, cancelled ones left out',
    [operation(100.1, ABD), operation(50, { ...ABD, statut: 'ANNULE' })],
    [100.1, 0, 0],
  ],
  ['a top-up of days off stays a top-up', [operation(10, ABD, 'CET')], [10, 0, 0]],
  ['deductible days off count twice', [operation(0.1, VVDF), operation(0.2, VVDF, 'RTT')], [0, 0.2, 0.3]],
  ['days off that are not deductible', [operation(7, { ...VVDF, naturePoche: 'VVNDF' }, 'CONGES_PAYES')], [0, 7, 0]],
  [
    'other frames and plans',
    [operation(5, VVDF, 'PRIME'), operation(9, { ...VVDF, typeDispositif: 'PEE' })],
    [0, 0, 5],
  ],
])('%s', (_, operations, figures) => {
  TestBed.configureTestingModule({ providers: [{ provide: OperationService, useValue: {} }] });
  const donnees = TestBed.inject(DonneesFiscalesProvider).getDonneesFiscales(operations);
  expect([donnees.montantAbdNetPerco, donnees.congeCetVersPerco, donnees.vvPersonnelDed]).toEqual(figures);
});
