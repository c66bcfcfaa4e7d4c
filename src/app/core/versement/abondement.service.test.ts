/*
 * Checks that `ajuster` makes the net amounts of the lines add up to the total, and throws where
 * the gap is wider than a cent a line.
 */
import { type SimulationAbondement } from './abondement.model';
import { ajuster } from './abondement.service';

const simulation = (mtAbondementNet: number, ...nets: number[]) =>
  ({
    mtAbondementBrut: 100,
    mtAbondementNet,
    listeAbondementSimulationDetails: nets.map((net) => ({ mtAbondementNet: net })),
  }) as SimulationAbondement;

// 30.1 + 30.09 + 30.1 makes 90.29, so the missing cent goes to the first of the largest lines.
test.each([
  ['a cent too little', simulation(90.3, 30.1, 30.09, 30.1), [30.11, 30.09, 30.1]],
  ['a cent too much', simulation(90.29, 30, 30.2, 30.1), [30, 30.19, 30.1]],
  ['nothing', simulation(0, 0, 0), [0, 0]],
])('the total of a top-up holds: %s', (_, recue, nets) =>
  expect(ajuster(recue).listeAbondementSimulationDetails.map((ligne) => ligne.mtAbondementNet)).toEqual(nets),
);

// 361.19 × 300 / 400 is 270.8925, hence 270.89; the last line gets 90.3, and both make 361.19.
test('lines without a net amount share the total as they share what is earned before social levies', () => {
  const lignes = [300, 0, 100].map((mtAbondementBrut) => ({ mtAbondementBrut }));
  const recue = { mtAbondementBrut: 400, mtAbondementNet: 361.19, listeAbondementSimulationDetails: lignes };
  const { listeAbondementSimulationDetails } = ajuster(recue as SimulationAbondement);
  expect(listeAbondementSimulationDetails.map(({ mtAbondementNet }) => mtAbondementNet)).toEqual([270.89, 0, 90.3]);
});

// The last case lacks two cents, but one line allows only one.
test.each([simulation(90.3, 30.1, 30.1), simulation(90.3), simulation(90.3, 90.28)])(
  'where more than rounding is missing, nobody knows the top-up',
  (recue) => expect(() => ajuster(recue)).toThrow('A part is missing'),
);
