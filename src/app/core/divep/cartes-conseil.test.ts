import { expect, test } from 'vitest';
import { type Carte, type Plan } from '../dispositifs/dispositifs.model';
import { getAbonnements, getCartesConseil, getDerives, getProfils } from './cartes-conseil';
import { isEntiere, toTarif } from './divep.service';

const LISTE = [
  { nom: 'DYNAMIQUE', high: 'DIVEP', orderBy: 3 },
  { nom: 'PRUDENT', high: 'DIVEP', orderBy: 1 },
  { nom: 'AUTRE', high: 'PILOTE', orderBy: 0 },
  { nom: 'EQUILIBRE', high: 'DIVEP', orderBy: 2 },
];

test.each([
  ['EQUILIBRE', ['DYNAMIQUE']],
  ['PRUDENT', ['EQUILIBRE', 'DYNAMIQUE']],
  ['INCONNU', []],
  [undefined, []],
])('a saver whose profile is %s may not take %j', (code, interdits) => {
  const profils = getProfils(LISTE, code);
  expect(profils.map((profil) => profil.code)).toEqual(['PRUDENT', 'EQUILIBRE', 'DYNAMIQUE']);
  expect(profils.filter(({ isTropRisque }) => isTropRisque).map((profil) => profil.code)).toEqual(interdits);
});

test.each([
  ['12.5', 'PAYANT', 12.5],
  ['EXONERE', 'EXONERE', 0],
  ['', 'INDISPONIBLE', 0],
  ['bientôt', 'INDISPONIBLE', 0],
  [undefined, 'INDISPONIBLE', 0],
])('the tariff %j is %s, %d', (message, modeTarification, tarif) =>
  expect(toTarif(message)).toEqual({ modeTarification, tarif }),
);

test('one broken alert hides no other', () => {
  const code = 'DIVEP-DERIVE-SRRI';
  expect(
    getDerives([
      { code, data: '{' },
      { code, data: 'null' },
      { code: 'AUTRE', data: '{"codeDispositif":"X0"}' },
      { code, data: '{"codeDispositif":"X1"}' },
    ]),
  ).toEqual(['X1']);
});

test('a card is advised on through the plan whose funds the saver chooses', () => {
  const plan = (idDispositif: string, changes: Partial<Plan>) =>
    ({ idDispositif, codeDispositif: `D${idDispositif}`, ...changes }) as Plan;
  const carte = (code: string, typeDispositif: string, ...listeDispositifsDto: Plan[]) =>
    ({ codeDispositifMetier: code, typeDispositif, statutDivep: 'OUVERT', listeDispositifsDto }) as unknown as Carte;
  const pilote = plan('1', { gestion: 'pilote', flagAlerteSousEnCoursDivEp: true });
  const libre = plan('2', {
    gestion: 'libre',
    flagAlerteOpeEnCoursDivEp: true,
    flagBlocageFondsDivEp: true,
  });
  const poche = plan('3', { gestion: 'libre', naturePoche: 'ES', codeDispositifMetier: 'PER' });
  const cartes = getCartesConseil(
    [
      carte('SEUL', 'PEE', pilote),
      carte('PEE', 'PEE', pilote, libre),
      carte('PER', 'PERCO', pilote, pilote, poche),
      carte('SANS', 'PEE', pilote, pilote),
    ],
    [pilote, libre, poche],
    [{ idDispositif: '2', statutDivep: 'OUVERT', statutProjet: 'INIT', profilProjet: 'DYNAMIQUE' }],
    ['D2', 'D3'],
    getProfils(LISTE, 'PRUDENT'),
  );
  const lire = cartes.map(({ idDispositif, empechement, isDerivee, isTropRisquee }) => [
    idDispositif,
    empechement,
    ...[isDerivee, isTropRisquee].map(Number),
  ]);
  expect(lire).toEqual([
    ['1', 'plan', 0, 0],
    ['2', 'fonds', 0, 1],
    ['3', undefined, 1, 0],
  ]);
});

test('of each card the advice that runs can be ended', () => {
  const carte = (libelleCarte: string, ...ids: string[]) =>
    ({ libelleCarte, listeDispositifsDto: ids.map((idDispositif) => ({ idDispositif })) }) as Carte;
  const projet = (idDispositif: string, statutProjet?: string, statutDivep = 'OUVERT') => ({
    idDispositif,
    statutDivep,
    statutProjet,
  });
  const abonnements = getAbonnements(
    [carte('PER', '5', '4'), carte('PEE', '1', '2'), carte('ARRETE', '3'), carte('FERME', '6'), carte('SANS', '7')],
    [
      projet('1'),
      projet('2', 'EN_COURS'),
      projet('3', 'ARRETE'),
      projet('4', 'INIT'),
      projet('5', 'EN_COURS'),
      projet('6', 'EN_COURS', ''),
    ],
  );
  expect(abonnements.map(({ plan, idDispositif }) => [plan, idDispositif])).toEqual([
    ['PER', '4'],
    ['PEE', '2'],
  ]);
});

test.each([
  ['to the month that was asked for', [49, 49, 49, 49, 49], true],
  ['one month less', [48, 48, 48, 48, 48], true],
  ['not as far as the target date', [24, 24, 24, 24, 24], false],
  ['a line that ends early', [49, 49, 48, 49, 49], false],
  ['a line is missing', [49, 49, 49, 49], false],
])('a projection with %s', (_, longueurs, attendu) =>
  expect(
    isEntiere(
      longueurs.map((length) => ({ data: Array.from({ length }, () => 1) })),
      24,
    ),
  ).toBe(attendu),
);
