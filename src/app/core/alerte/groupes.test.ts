import { expect, test } from 'vitest';
import { type Alerte } from './alerte.model';
import { grouperAlertes } from './groupes';

test('alerts of one kind and one title stand together, the gravest first', () => {
  const alertes = [
    { title: 'Horloge', type: 'WARNING', id: '1' },
    { title: 'À savoir', type: 'INFO', id: '2' },
    { title: 'Pièce attendue', id: '3' },
    { title: 'Compte bloqué', type: 'DANGER', id: '4' },
    { title: ' Pièce attendue', type: 'WARNING', id: '5' },
    { title: 'Pièce attendue', type: 'INFO', id: '6' },
  ] as Alerte[];
  expect(
    grouperAlertes(alertes).map(({ gravite, titre, alertes }) => [gravite, titre, alertes.map(({ id }) => id).join()]),
  ).toEqual([
    ['danger', 'Compte bloqué', '4'],
    ['warning', 'Horloge', '1'],
    ['warning', 'Pièce attendue', '3,5'],
    ['info', 'À savoir', '2'],
    ['info', 'Pièce attendue', '6'],
  ]);
});
