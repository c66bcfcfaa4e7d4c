import { type Plan, grouperPlans } from '@app/core/dispositifs';
import { expectJuste, type Tirer, tirages } from '@app/core/flux/prevision.testing';
import { getEffet, type Operation, signer } from '@app/core/operation';
import { getReste, getSomme } from '@app/core/utils/money';
import { getPlansVersement, getPlansOuverts, type ReponsesVersement } from '@app/core/versement';
import { type SimulationAbondement } from '@app/core/versement/abondement.model';
import { type InitVersementPer } from '@app/core/versement/per.service';
import { format } from '@app/core/utils/format';
import { type ModeReglement } from '@app/core/versement/versement.service';
import { type FormatPipe } from '@app/shared/texte/format.pipe';
import { afterEach, describe, expect, test, vi } from 'vitest';
import { type Donnees, getChoisis, getPrevisionVersement, getSupportsPlan, type PlanChoisi } from './prevision';
import { getAvisAnnee } from './versement-recu';

const dispositif = (idDispositif: string, typeDispositif: string, fonds = ['A', 'B']) =>
  ({
    idDispositif,
    typeDispositif,
    codeDispositifMetier: typeDispositif,
    libelleDispositifMetier: typeDispositif,
    nom: typeDispositif,
    nomExact: typeDispositif,
    codeRegroupement: typeDispositif === 'PEE' ? 'ES' : 'ER',
    naturePoche: typeDispositif === 'PEE' ? undefined : 'VVDF',
    dureeBlocage: 5,
    flagDispositifVVautoriseC: true,
    flagDispositifSousAutorise: true,
    flagDispositifActif: true,
    flagVVE: true,
    positionsSalarieFondsDto: fonds.map((idFonds) => ({
      idFonds,
      libelleFonds: `Fonds ${idFonds}`,
      vvautoriseC: true,
      statutFonds: 'Actif',
    })),
  }) as Plan;

type Ajout = [idDispositif: string, idFonds: string, montant: number];
const ajouter = (montants: Ajout[]): SimulationAbondement => {
  const mtAbondementNet = getSomme(montants.map(([, , montant]) => montant));
  return {
    mtAbondementBrut: getSomme([mtAbondementNet, mtAbondementNet / 9]),
    mtAbondementNet,
    listeAbondementSimulationDetails: montants.map(([id, idFonds, montant]) => {
      return { idDispositif: id, idDispositifGenerateur: id, idFonds, mtAbondementBrut: 0, mtAbondementNet: montant };
    }),
  };
};

test('a top-up arrives where the employer pays it, also in funds and plans that the saver did not choose', () => {
  const dispositifs = [dispositif('1', 'PEE'), dispositif('2', 'PERCO')];
  const [plan] = grouperPlans(dispositifs);
  const parts = [{ idDispositif: '1', idFonds: 'A', libelle: 'Fonds A', brut: 100, net: 100 }];
  const montant = { code: 'PEE', montant: 100, frais: 0 };
  const choisis: PlanChoisi[] = [{ ...montant, plan, parts }];
  const jours = new Map([
    ['A', '2026-12-24'],
    ['B', '2027-01-04'],
  ]);
  const donnees: Donnees = {
    reponses: { montants: [montant], reglement: { mode: 'PRELEV' } },
    choisis,
    dispositifs,
    source: '',
    jours,
  };
  const abondement = ajouter([
    ['1', 'A', 30],
    ['1', 'B', 20],
    ['2', 'A', 10],
    ['2', 'B', 0],
  ]);
  const { arrivees = [] } = getPrevisionVersement({ ...donnees, abondement }).effet;
  expect(arrivees.map(({ libelle, montant, blocage }) => [libelle, montant, blocage])).toEqual([
    ['PEE', 150, 5],
    ['PERCO', 10, 'retraite'],
  ]);
  expect(arrivees.flatMap(({ fonds = [] }) => fonds.map((f) => [f.libelleFonds, f.montant, f.ajout, f.jour]))).toEqual([
    ['Fonds A', 130, 30, '2026-12-24'],
    ['Fonds B', 20, 20, '2027-01-04'],
    ['Fonds A', 10, 10, '2026-12-24'],
  ]);
  // Another pocket of the plan has its own name.
  const poche = { ...dispositif('3', 'PEE'), nomExact: 'PEE, abondement' };
  const poches = getPrevisionVersement({
    ...donnees,
    dispositifs: [...dispositifs, poche],
    abondement: ajouter([['3', 'A', 30]]),
  });
  expect(poches.effet.arrivees?.map(({ libelle, montant }) => [libelle, montant])).toEqual([
    ['PEE', 100],
    ['PEE, abondement', 30],
  ]);
  // So has the one that is paid into, wherever it stands.
  const ouvertes = [poche, { ...dispositifs[0], nomExact: 'PEE, versements' }];
  const autre = getPrevisionVersement({
    ...donnees,
    dispositifs: ouvertes,
    choisis: [{ ...montant, plan: grouperPlans(ouvertes)[0], parts }],
    abondement: ajouter([['3', 'A', 30]]),
  });
  expect(autre.effet.arrivees?.map(({ libelle, montant }) => [libelle, montant])).toEqual([
    ['PEE, abondement', 30],
    ['PEE, versements', 100],
  ]);
  // Two that are paid into have theirs.
  const deux = getPrevisionVersement({
    ...donnees,
    dispositifs: ouvertes,
    choisis: [{ ...montant, plan: grouperPlans(ouvertes)[0], parts: [{ ...parts[0], idDispositif: '3' }, ...parts] }],
  });
  expect(deux.effet.arrivees?.map(({ libelle }) => libelle)).toEqual(['PEE, abondement', 'PEE, versements']);
  // A cheque has no known day.
  expect(getPrevisionVersement({ ...donnees, jours: undefined }).effet.arrivees).toMatchObject([{ blocage: 5 }]);
  // Within a year that does not matter, where the plan has a day of its own, also of money that takes no payment.
  const echeance = { dtEcheance: '2029-06-01T00:00:00.000+0100', mtBrut: 1, nbParts: 1 };
  const avecJour = dispositifs.map((un) => ({
    ...un,
    positionsSalarieFondsDto: un.positionsSalarieFondsDto.map((fonds) => {
      return { ...fonds, positionSalarieFondsEchDto: [echeance] };
    }),
  }));
  vi.useFakeTimers({ toFake: ['Date'] });
  for (const [aujourdhui, blocage] of [
    ['2027-03-10', '2032-06-01'],
    ['2027-12-01', 5],
    // The plan may hold nothing any more by the time the cheque is there.
    ['2029-05-25', 5],
  ] as const) {
    vi.setSystemTime(new Date(`${aujourdhui}T12:00Z`));
    const parCheque = getPrevisionVersement({
      ...donnees,
      reponses: { montants: [montant], reglement: { mode: 'CHQIN' } },
      dispositifs: avecJour,
      jours: undefined,
    });
    expect(parCheque.effet.arrivees).toMatchObject([{ blocage }]);
  }
  vi.useRealTimers();
  // An empty plan frees it on the day of the price, where that year has one.
  const bissextile = getPrevisionVersement({ ...donnees, jours: new Map([['A', '2028-02-29']]) });
  expect(bissextile.effet.arrivees).toMatchObject([{ blocage: '2033-02-28' }]);
  // Of regular payments the later ones are locked until later.
  const regulier = { ...donnees.reponses, rythme: { idEntreprise: '', frequence: 'programme' as const } };
  const chaque = getPrevisionVersement({ ...donnees, reponses: regulier, dispositifs: avecJour });
  expect(chaque.effet.arrivees).toMatchObject([{ blocage: 5 }]);
  // A piloted plan is not the fund that stands for it in the order.
  const pilote = { gestion: 'pilote', profilePilotageDto: { profilDeRisque: 'Prudent' } } as Plan;
  const pilotes = dispositifs.map((un) => ({ ...un, ...pilote }));
  const { effet } = getPrevisionVersement({
    ...donnees,
    choisis: [{ ...choisis[0], plan: grouperPlans(pilotes)[0] }],
    abondement: ajouter([['1', 'A', 30]]),
  });
  expect(effet).toMatchObject({
    arrivees: [{ profil: 'Prudent', montant: 130, ajout: 30, fonds: undefined }],
    risque: undefined,
  });
  // Into a plan that nobody knows: the employer adds something, and the page does not know what.
  const ailleurs = getPrevisionVersement({ ...donnees, abondement: ajouter([['9', 'A', 30]]) });
  expect([ailleurs.inconnus?.ajout, ailleurs.effet.ajout]).toEqual([true, undefined]);
});

test('a contract that does not tell how it shares a payment out places what its fee leaves', () => {
  const dispositifs = [{ ...dispositif('1', 'ART 83'), isContrat: true }];
  const montant = { code: 'ART 83', montant: 100, frais: 4 };
  const { effet } = getPrevisionVersement({
    reponses: { montants: [montant], reglement: { mode: 'PRELEV' } },
    choisis: [{ ...montant, plan: grouperPlans(dispositifs)[0], parts: [] }],
    dispositifs,
    source: '',
  });
  expect([effet.frais, effet.arrivees?.map((arrivee) => arrivee.montant)]).toEqual([4, [96]]);
});

describe('a payment counts for the year in which it is placed', () => {
  afterEach(() => vi.useRealTimers());
  const FRANCE = { transform: (date: string, _: string, pattern: string) => format(date, 'date', 'fr-FR', pattern) };
  // Friday 1 January 2027 is closed, as is the weekend that follows.
  test.each<[jour: string, prix: Record<string, string>, mode: ModeReglement, annee: string, avis?: string]>([
    ['2026-12-29', { A: '2026-12-30' }, 'PRELEV', '2026'],
    ['2026-12-30', { A: '2026-12-31' }, 'PRELEV', '2027', 'annee_PRELEV_impots 4 janvier'],
    // One fund has its price later.
    ['2026-12-23', { A: '2026-12-24', B: '2026-12-31' }, 'PRELEV', '2027', 'annee_PRELEV_impots 4 janvier'],
    ['2026-12-30', { A: '2026-12-31' }, 'CBQIN', '2027', 'annee_CBQIN_impots 4 janvier'],
    ['2027-01-02', { A: '2027-01-04' }, 'CBQIN', '2027'],
    ['2026-12-01', { A: '2026-12-02' }, 'CHQIN', 'inconnu', 'annee_CHQIN_impots 3 décembre'],
    ['2026-11-30', { A: '2026-12-01' }, 'CHQIN', 'inconnu'],
    ['2026-12-30', { A: '2026-12-31', B: '' }, 'PRELEV', 'inconnu'],
  ])('on %s, %j, %s: %s', (jour, prix, mode, annee, attendu) => {
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${jour}T22:30Z`) });
    const dispositifs = [dispositif('1', 'PERCO')];
    const [plan] = grouperPlans(dispositifs);
    const parts = ['A', ...('B' in prix ? ['B'] : [])].map((idFonds) => {
      return { idDispositif: '1', idFonds, libelle: idFonds, brut: 50, net: 50 };
    });
    const montant = { code: 'PERCO', montant: parts.length * 50, frais: 0, deductible: true };
    const lire = (frequence: 'unique' | 'programme') =>
      getPrevisionVersement({
        reponses: { montants: [montant], reglement: { mode }, rythme: { idEntreprise: '', frequence } },
        choisis: [{ ...montant, plan, parts }],
        dispositifs,
        source: '',
        jours: new Map(Object.entries(prix)),
      });
    const { effet, placement } = lire('unique');
    const isConnu = annee !== 'inconnu';
    expect([effet.impots?.split('.').at(-1), effet.impotsValeurs?.['annee']]).toEqual(
      isConnu ? ['deduit', annee] : ['deduit_inconnu', undefined],
    );
    const getAvis = (...[de, jour]: [Parameters<typeof getAvisAnnee>[0], string | undefined]) => {
      const avis = getAvisAnnee(de, jour, 'impots', FRANCE as FormatPipe);
      return avis && [avis.key.split('.').at(-1), avis.interpolation?.['date']].filter(Boolean).join(' ');
    };
    expect(getAvis(mode, placement)).toBe(attendu);
    // No day is promised of a card: the bank has still to confirm it.
    if (mode === 'CBQIN') expect(effet.dates?.achat).toBeUndefined();
    // Each regular payment has its own year: that of the first one is told.
    const programme = lire('programme');
    expect(programme.effet.impots).toMatch(/deduit_inconnu$/);
    if (mode === 'PRELEV') {
      expect(getAvis('programme', programme.placement)).toBe(attendu?.replace(`${mode}_impots`, 'programme'));
    }
  });

  test.each([
    ['2026-12-30', undefined],
    // Its fund has its price later.
    ['2027-01-05', '2027'],
  ])('the top-up of a cheque that could be placed on %s counts as told when it is sent: %s', (placement, annee) => {
    vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-28T12:00Z') });
    expect(getAvisAnnee('CHQIN', placement, 'ajout', FRANCE as FormatPipe)?.interpolation?.['annee']).toBe(annee);
  });

  test.each([
    ['PRELEV', '2026-12-31', '2026-12-23'],
    // It pays at once.
    ['CBQIN', undefined, '2026-12-23'],
    // Nobody knows when it comes.
    ['CHQIN', undefined, 'avant_achat'],
  ] as const)('a piloted plan waits for the last price of its funds, by %s', (mode, achat, annulable) => {
    vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-22T12:00Z') });
    const dispositifs = [{ ...dispositif('1', 'PERCO'), gestion: 'pilote' } as Plan];
    const [plan] = grouperPlans(dispositifs);
    const parts = [{ idDispositif: '1', idFonds: 'A', libelle: 'A', brut: 100, net: 100 }];
    const montant = { code: 'PERCO', montant: 100, frais: 0 };
    const { effet, placement } = getPrevisionVersement({
      reponses: { montants: [montant], reglement: { mode } },
      choisis: [{ ...montant, plan, parts }],
      dispositifs,
      source: '',
      jours: new Map([
        ['A', '2026-12-24'],
        ['B', '2026-12-31'],
      ]),
    });
    expect([effet.dates?.achat, placement]).toEqual([achat, '2027-01-04']);
    // It can be taken back until the first one.
    expect(effet.annulable).toBe(annulable);
  });
});

/** Plans with up to four funds; the last one is a contract, or insured, and shares money out by itself. */
function offrir(tirer: Tirer): Plan[] {
  const fonds = () => ['A', 'B', 'C', 'D'].slice(0, 1 + tirer(4));
  const assure = { isAssurantiel: true } as Partial<Plan>;
  const contrat = { isContrat: true, numeroContratPER: 'C' } as Partial<Plan>;
  return [
    dispositif('1', 'PEE', fonds()),
    dispositif('2', 'PERCO', fonds()),
    { ...dispositif('3', 'ART 83', fonds()), ...(tirer(2) ? contrat : assure) },
  ];
}

const getContrat = (tirer: Tirer): InitVersementPer => {
  const premier = tirer(101);
  const supports = [premier, 100 - premier].map((pourcentageSupport, i) => {
    return { idFonds: `S${i}`, nomSupport: `S${i}`, pourcentageSupport };
  });
  return { compteReflet: '', listeSupport: { supports } };
};

/** Books the lines of a request; the fee of a plan is taken from its first lines, as far as they can bear it. */
function enregistrer(
  { instructions, choisis }: ReturnType<typeof getPrevisionVersement>,
  abondement: SimulationAbondement,
) {
  const frais = choisis.map((choisi) => ({ nomProduit: 'F', type: 'FRAIS', montantTTC: choisi.frais }));
  const lignes = choisis.flatMap((choisi) => {
    const ids = choisi.plan.listDispos.map(({ idDispositif }) => idDispositif);
    let reste = choisi.frais;
    return instructions
      .filter(({ idDispositif }) => ids.includes(idDispositif))
      .map(({ valeur, ...fonds }) => {
        const pris = Math.min(reste, valeur);
        reste = getReste(reste, [pris]);
        return { ...fonds, montantNet: getReste(valeur, [pris]), origineAvoirs: 'VV' };
      });
  });
  const ajouts = abondement.listeAbondementSimulationDetails.map(({ idDispositif, idFonds, mtAbondementNet }) => {
    return { idDispositif, idFonds, montantNet: mtAbondementNet, origineAvoirs: 'ABD' };
  });
  const plans = choisis.flatMap(({ plan }) => plan.listDispos);
  const nomOf = (id: string) => plans.find(({ idDispositif }) => idDispositif === id)?.libelleDispositifMetier;
  return {
    type: 'SOUS',
    montantBrut: getSomme(instructions.map(({ valeur }) => valeur)),
    montantBrutAbondement: abondement.mtAbondementBrut,
    montantNetAbondement: abondement.mtAbondementNet,
    frais,
    instructions: [...lignes, ...ajouts].map((ligne) => ({
      ...ligne,
      libelleDispositifMetier: nomOf(ligne.idDispositif),
    })),
  } as unknown as Operation;
}

test('whatever has changed since the choice: the page, the order and the confirmation tell the same money', () => {
  const contrats = { isAutorise: true, numeros: ['C'] };
  let signes = 0;
  tirages(3000, (tirer) => {
    const euros = () => (1 + tirer([100, 10_000, 9_000_000][tirer(3)])) / 100;
    const type = tirer(2) ? 'versement-es' : 'versement-er';
    const avant = offrir(tirer);
    const change = tirer(4);
    const apres = [avant, offrir(tirer), avant.slice(1), avant][change];
    const init = getContrat(tirer);
    const lire = (dispositifs: Plan[]) => getPlansVersement(getPlansOuverts(dispositifs, {}), type, contrats);

    const reponses: ReponsesVersement = { type, rythme: { idEntreprise: '', frequence: 'unique' } };
    const plans = lire(avant).filter((_, i, tous) => tous.length === 1 || i === tirer(2));
    reponses.montants = plans.map(({ codeDispositifMetier: code }) => ({ code, montant: euros(), frais: 0 }));
    reponses.supports = Object.fromEntries(
      reponses.montants.map(({ code, montant }, i) => {
        const { fonds } = getSupportsPlan(reponses, { plan: plans[i] });
        const total = tirer(2) ? 100 : montant;
        const premier = tirer(Math.round(total * 100) + 1) / 100;
        const cles = fonds.map(({ idDispositif, idFonds }) => `${idDispositif}-${idFonds}`);
        const lignes = cles[1] ? { [cles[0]]: premier, [cles[1]]: getReste(total, [premier]) } : { [cles[0]]: total };
        return [code, { unite: total === montant ? 'euros' : 'pourcentage', lignes }];
      }),
    );

    // Fees and the split of a contract are those of the day.
    const montants = reponses.montants.map((montant) => ({
      ...montant,
      frais: Math.min(montant.montant, euros() / 9),
    }));
    for (const montant of montants) montant.frais = getSomme([montant.frais]);
    const inits = Object.fromEntries(montants.map(({ code }) => [code, change === 3 ? getContrat(tirer) : init]));
    const choisis = getChoisis({ ...reponses, montants }, lire(apres), inits, () => undefined);
    const parts = choisis.flatMap((choisi) => choisi.parts);
    const abondement = ajouter(parts.map(({ idDispositif, idFonds }): Ajout => [idDispositif, idFonds, euros()]));
    const commun = { choisis, dispositifs: apres };
    const prevision = getPrevisionVersement({ reponses, source: '', abondement, ...commun });
    if (!change) expect(prevision.isReparti).toBe(true);
    if (!prevision.isReparti || !plans.length) return;

    signes++;
    expectJuste(prevision);
    const paye = getSomme(reponses.montants.map(({ montant }) => montant));
    expect([prevision.montant, getSomme(prevision.instructions.map(({ valeur }) => valeur))]).toEqual([paye, paye]);
    const operation = enregistrer(prevision, abondement);
    const confirme = signer(getEffet(operation), prevision.effet);
    expectJuste({ montant: paye, effet: confirme });
    const getTotaux = ({ depart, ajout, frais, arrivees }: typeof confirme) => {
      return [depart?.montant, ajout, frais, arrivees?.map(({ libelle, montant }) => [libelle, montant])];
    };
    expect(getTotaux(confirme)).toEqual(getTotaux(prevision.effet));
    // With a hole in its record, what was accepted stays.
    delete operation.instructions![0].montantNet;
    const accepte = signer(getEffet(operation), prevision.effet);
    expect(getTotaux(accepte)).toEqual(getTotaux(prevision.effet));
  });
  expect(signes).toBeGreaterThan(1500);
});
