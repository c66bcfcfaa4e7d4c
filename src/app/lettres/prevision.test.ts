import { HttpErrorResponse } from '@angular/common/http';
import { signal, type Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { type Alerte, AlerteService } from '@app/core/alerte';
import { AppProvider } from '@app/core/app/app.provider';
import { type Plan, DispositifsState } from '@app/core/dispositifs';
import { EntrepriseService, EntrepriseState } from '@app/core/entreprise';
import { FluxChange, FluxState } from '@app/core/flux/flux.state';
import { expectJuste, type Tirer, tirages } from '@app/core/flux/prevision.testing';
import { type EffetOrdre } from '@app/core/flux';
import { type Instruction, type Operation, OperationService } from '@app/core/operation';
import { ordresOuverts } from '@app/core/operation/ordres-ouverts';
import { type Individu, IndividuState } from '@app/core/individu';
import { FondService, getCleFonds } from '@app/core/fonds';
import { GraphePiloteService } from '@app/core/fonds/graphe-pilote.service';
import { RachatService } from '@app/core/rachat';
import { addDaysToDate, getAujourdhui, getJour } from '@app/core/utils/dates';
import { getRepartition, getSomme } from '@app/core/utils/money';
import { type Repartition, RIEN_REPARTI } from '@app/core/utils/repartition';
import { AbondementService } from '@app/core/versement/abondement.service';
import { VersementService } from '@app/core/versement/versement.service';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { AvertissementsFondsService } from '@app/shared/fonds/avertissements-fonds.service';
import { ComptePaiementService } from '@app/shared/identite/iban/compte-paiement.service';
import { MessagesService } from '@app/shared/messages/messages.service';
import { ChoixEffaces } from '@app/shared/operation/choix-effaces';
import { TranslatePipe } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { textesParCle } from '@app/shared/texte/lexivo.testing';
import { Store } from '@ngxs/store';
import { firstValueFrom, of, throwError } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { type Destination, type DispositifOffert } from './destinations';
import { EcheanceProvider } from './echeance/echeance.provider';
import { getMontantsEcheance } from './echeance/echeance';
import { getMontantsJours } from './jours/jours';
import { JoursProvider } from './jours/jours.provider';
import { type LettreProvider } from './lettre.provider';
import { LettreService } from './lettre.service';
import { getArrivees, getCleJour, type PrevisionLettre } from './prevision';
import { type PlacementLettre } from './reponse';
import { PrimeProvider } from './prime/prime.provider';
import { TextesLettre } from './textes-lettre';

const NB_TIRAGES = 150;
const DEMAIN = new Date(Date.now() + 86_400_000).toISOString().slice(0, 10);

/** Records of the back end: the letter, its plans and the employer's part. */
let lettre: Operation;
let dispositifs: DispositifOffert[];
const tenus = signal<Plan[]>([]);
const individu = signal<Partial<Individu> | undefined>(undefined);
let ajouter: AbondementService['simuler'];
const envoyer = vi.fn((_id: string, _ordre: unknown) => of([{ idOpeInd: 'L', idEnt: '1' }]));

function ouvrir(provider: Type<unknown>): LettreProvider {
  const flux = signal<Record<string, unknown>>({});
  const signaux = new Map<unknown, unknown>([
    [FluxState.tous, flux],
    [DispositifsState.allDispositifs, tenus],
    [IndividuState.individu, individu],
    [ordresOuverts, signal(['rachat'])],
    [
      EntrepriseState.getAllEntreprises,
      signal([{ idEntreprise: '1', habilitationEntreprise: { flagSimulateurAbd: true, flagCommunicationAbd: true } }]),
    ],
  ]);
  const utiliser = (provide: unknown, useValue: object) => ({ provide, useValue });
  TestBed.configureTestingModule({
    providers: [
      provider,
      provideRouter([{ path: '**', children: [] }]),
      textesParCle,
      utiliser(Store, {
        selectSignal: (selector: unknown) => signaux.get(selector) ?? signal(undefined),
        selectSnapshot: () => 'fr-FR',
        dispatch: (action: unknown) => {
          if (action instanceof FluxChange) flux.update((tous) => ({ ...tous, [action.nom]: action.etat }));
          return of(undefined);
        },
      }),
      utiliser(TranslatePipe, { transform: (key: string) => key }),
      utiliser(FormatPipe, { transform: String }),
      utiliser(OperationService, {
        enCours: signal(undefined),
        getEnCours: () => of([]),
        getBulletinOptions: () => of([lettre]),
        getOperationsConcomitantes: () => of([]),
      }),
      utiliser(EntrepriseService, { getDispositifs: () => of({ dispositifs }) }),
      utiliser(FondService, { getJoursEchange: () => of(undefined) }),
      utiliser(AlerteService, { getAlertesDeCode: () => of([]) }),
      utiliser(RachatService, { getOptionsPaiement: () => of({ cheque: true }), getProgrammes: () => of([]) }),
      utiliser(VersementService, {}),
      utiliser(AbondementService, {
        simuler: (...args: Parameters<typeof ajouter>) => ajouter(...args),
        getVersementsProposes: () => of([]),
      }),
      utiliser(AvertissementsFondsService, { load: () => of(undefined), isFerme: () => false }),
      utiliser(ComptePaiementService, {
        compte: () => undefined,
        masque: () => '',
        manque: () => '',
        isEnChangement: () => false,
        isInconnu: () => false,
      }),
      utiliser(LettreService, { repondre: envoyer, repondreEcheance: envoyer }),
      utiliser(AppProvider, { showSnackBar: vi.fn() }),
      utiliser(MessagesService, {}),
      utiliser(GraphePiloteService, {}),
      utiliser(Dialogs, {}),
    ],
  });
  return TestBed.inject(provider) as LettreProvider;
}

const plan = (i: number, nbFonds: number) =>
  ({
    idDispositif: `P${i}`,
    codeDispositifMetier: `M${i}`,
    libelleDispositifMetier: `M${i}`,
    typeDeDispositif: i ? 'PERCO' : 'PEE',
    fondsAutorises: Array.from({ length: nbFonds }, (_, f) => ({
      idFonds: `F${i}${f}`,
      libelleFonds: `F${i}${f}`,
      flagINT: true,
      flagRSP: true,
    })),
  }) as unknown as DispositifOffert;

/** A piloted plan takes money as a whole. */
const pilote = ({ idDispositif }: DispositifOffert) =>
  ({
    idDispositif,
    gestion: 'pilote',
    profilePilotageDto: { profilDeRisque: 'Équilibré', dateHorizonPlacement: DEMAIN },
    positionsSalarieFondsDto: [],
  }) as unknown as Plan;

/** Cuts an amount into parts, some of them empty. */
function couper(total: number, nombre: number, tirer: Tirer, unite = 100): number[] {
  const parts = Array.from({ length: nombre }, () => (tirer(3) ? tirer(1000) : 0));
  if (!parts.some(Boolean)) parts[0] = 1;
  return getRepartition(total * unite, parts, { decimals: 0 }).map((part) => part / unite);
}

/** Shares out what is to be placed, over the plans and then over their funds. */
function repartir({ reponse }: Pick<LettreProvider, 'reponse'>, tirer: Tirer, unite?: number) {
  const cles = reponse.lignes().map(({ cle }) => cle);
  const parts = couper(reponse.aPlacer(), cles.length, tirer, unite);
  reponse.repondrePlans(Object.fromEntries(cles.map((cle, i) => [cle, parts[i]])));
  for (const destination of reponse.actives()) {
    const isEuros = !!reponse.getMontant(destination.cle) && !!tirer(3);
    const montants = couper(isEuros ? reponse.getMontant(destination.cle)! : 100, destination.fonds.length, tirer);
    const lignes = destination.fonds.map((fonds, i) => [`${fonds.idDispositif}-${fonds.idFonds}`, montants[i]]);
    reponse.repondreFonds(destination, {
      unite: isEuros ? 'euros' : 'pourcentage',
      lignes: Object.fromEntries(lignes.filter(([, montant]) => montant)),
    });
  }
}

const places = ({ arrivees = [] }: EffetOrdre) => arrivees.filter(({ type }) => ['place', 'garde'].includes(type));
/** Of each fund; a piloted plan is one line. */
const lignesOf = (effet: EffetOrdre) =>
  places(effet)
    .filter(({ type }) => type === 'place')
    .flatMap(({ montant, fonds }) => fonds?.map((fond) => fond.montant) ?? [montant]);
const valeurs = (lignes: readonly { valeur: number }[]) => getSomme(lignes.map(({ valeur }) => valeur));

interface Cas<P = unknown> {
  provider: Type<P>;
  /** A letter with other figures at each call. */
  ecrire(tirer: Tirer): Partial<Operation>;
  choisir(provider: P, tirer: Tirer): void;
  /** The effect of the request, worked out from it alone, is the one on the page. */
  // eslint-disable-next-line @typescript-eslint/no-explicit-any
  verifier(ordre: any, effet: EffetOrdre): void;
}

const prime: Cas<PrimeProvider> = {
  provider: PrimeProvider,
  ecrire: (tirer) => ({
    casDeGestion: tirer(2) ? 'INT' : 'RSP',
    montantNet: (1 + tirer(tirer(2) ? 300_000 : 30)) / 100,
    operationCollective: {
      ...lettre.operationCollective!,
      tauxInvestissementMinimumRSP: tirer(2) ? tirer(101) : undefined,
    },
  }),
  choisir(provider, tirer) {
    const recu = tirer(4) ? (provider.montant() * tirer(101)) / 100 : 0;
    provider.partager(recu);
    if (provider.reponse.aPlacer()) repartir(provider, tirer);
  },
  verifier({ reglement, instructions }, effet) {
    expect(getSomme([reglement?.montant, valeurs(instructions)])).toBe(lettre.montantNet);
    expect(getSomme(places(effet).map(({ montant }) => montant))).toBe(
      getSomme([valeurs(instructions), effet.ajout?.net]),
    );
  },
};

const jours: Cas<JoursProvider> = {
  provider: JoursProvider,
  ecrire: (tirer) => ({
    casDeGestion: 'VVENT',
    cetNbJoursTransferables: (1 + tirer(40)) / 2,
    cetNbJoursTransferablesAbd: tirer(6) / 2,
    cetTauxJournalier: tirer(5) ? (1 + tirer(40_000)) / 100 : undefined,
  }),
  choisir(provider, tirer) {
    const demis = (maximum: number) => tirer(maximum * 2 + 1) / 2;
    provider.reponse.flux.repondre({
      jours: { jours: demis(provider.maximum()) || 0.5, joursAbd: demis(provider.maximumAbd()) },
    });
    repartir(provider, tirer, 2);
  },
  verifier(ordre, effet) {
    const { cetTauxJournalier: taux } = lettre;
    if (taux) expect(lignesOf(effet)).toEqual(getMontantsJours(ordre, taux));
    else expect(lignesOf(effet).filter(Boolean)).toEqual([]);
  },
};

const offre = (idInstruction: string, type: string, idDispositif: string, idFonds?: string) =>
  ({ idInstruction, type, idDispositif, idFonds, nomFonds: idFonds, indicateurArbitrage: 'Cible' }) as Instruction;

const echeance: Cas<EcheanceProvider> = {
  provider: EcheanceProvider,
  ecrire: (tirer) => ({
    type: 'ECHLEG',
    casDeGestion: 'ECHLEG',
    operationCollective: { ...lettre.operationCollective!, optionDefautEcheanceLegale: 'MAINT_DISPO' },
    specifiqueEcheanceLegale: {
      montantSource: (1 + tirer(tirer(2) ? 10_000_000 : 300)) / 100,
      nbPartsSource: 1,
      asRachat: true,
      asReblocage: true,
      asArbitrage: !!tirer(4),
    },
    instructions: [
      offre('R', 'RACH_TIT', 'P0'),
      ...dispositifs.flatMap(({ idDispositif, fondsAutorises }, i) =>
        fondsAutorises.map(({ idFonds }) => offre(idFonds, i ? 'ARB' : 'REINV', idDispositif, idFonds)),
      ),
    ],
  }),
  choisir(provider, tirer) {
    const [rembourse] = couper(provider.montant(), 2, tirer);
    provider.souhaiter(rembourse);
    if (provider.reponse.aPlacer()) repartir(provider, tirer);
  },
  verifier(ordre, effet) {
    const { garde, lignes } = getMontantsEcheance(lettre.specifiqueEcheanceLegale!.montantSource, ordre);
    const paye = effet.arrivees!.filter(({ type }) => type === 'cheque').map(({ montant }) => montant);
    expect([...lignesOf(effet), ...paye]).toEqual(lignes);
    expect(getSomme(places(effet).map(({ type, montant }) => (type === 'garde' ? montant : 0)))).toBe(garde);
    expect(getSomme([ordre.pourcentageDefaut, ...ordre.instructions.map((une: Instruction) => une.pourcentage)])).toBe(
      100,
    );
  },
};

const ecrireLettre = (idOpeInd: string): Operation => ({
  idOpeInd,
  idEnt: '1',
  type: 'SOUS',
  statut: 'EN_COURS',
  codeLibelleComm: 'X',
  dateDeLaDemande: DEMAIN,
  operationCollective: {
    idEntreprise: '1',
    nomEntreprise: '',
    dateLimiteRetourBO: DEMAIN,
    dateLimiteSaisieInternet: DEMAIN,
  },
});

/** The employer may add in a fund of its own, and nobody may know how much. */
const getAjouts =
  (tirer: Tirer): AbondementService['simuler'] =>
  ({ instructions }) => {
    if (!tirer(5)) return throwError(() => new HttpErrorResponse({ status: 500 }));
    const details = instructions.map(({ idDispositif, idFonds, valeur }) => ({
      idDispositif,
      idDispositifGenerateur: idDispositif,
      idFonds: tirer(4) ? idFonds : 'AUTRE',
      mtAbondementBrut: valeur,
      mtAbondementNet: getSomme([valeur * 0.9]),
    }));
    return of({
      mtAbondementBrut: getSomme(details.map(({ mtAbondementBrut }) => mtAbondementBrut)),
      mtAbondementNet: getSomme(details.map(({ mtAbondementNet }) => mtAbondementNet)),
      listeAbondementSimulationDetails: details,
    });
  };

/** Changes of the letter between the choice and the last page. */
const CHANGEMENTS: ((cas: Cas, tirer: Tirer) => void)[] = [
  () => undefined,
  (cas, tirer) => (lettre = { ...lettre, ...cas.ecrire(tirer) }),
  (cas, tirer) => {
    dispositifs = dispositifs.map((un) => ({ ...un, fondsAutorises: un.fondsAutorises.slice(tirer(2)) }));
    if (cas === echeance) lettre = { ...lettre, instructions: lettre.instructions!.slice(0, -1) };
  },
  () => (lettre = { ...lettre, statut: 'FIN_SAISIE' }),
];

test.each<[string, Cas]>([
  ['a bonus', prime as Cas],
  ['days', jours as Cas],
  ['a maturity', echeance as Cas],
])(
  '%s: whatever is chosen and changes on the way, what is shown is what is sent, or it is chosen anew',
  async (_, cas) => {
    const essais: Tirer[] = [];
    tirages(NB_TIRAGES, (tirer) => {
      const suite = Array.from({ length: 200 }, () => tirer(2_147_483_646));
      essais.push((max) => suite.shift()! % max);
    });
    let montrees = 0;
    const provider = ouvrir(cas.provider);
    for (const [i, tirer] of essais.entries()) {
      dispositifs = Array.from({ length: 1 + tirer(3) }, (_vide, p) => plan(p, 1 + tirer(3)));
      tenus.set(dispositifs.filter(() => !tirer(4)).map(pilote));
      lettre = ecrireLettre(`L${i}`);
      lettre = { ...lettre, ...cas.ecrire(tirer) };
      ajouter = getAjouts(tirer);
      provider.reponse.ouvrir(lettre.idOpeInd);
      await firstValueFrom(provider.lettre.relire());
      cas.choisir(provider, tirer);
      expect(provider.parcours.isOffert()).toBe(true);
      await TestBed.inject(Router).navigateByUrl(provider.lettre.adresse('recap'));

      const change = tirer(CHANGEMENTS.length);
      CHANGEMENTS[change](cas, tirer);
      let prevision: PrevisionLettre | undefined;
      provider.prevoir().subscribe((prevue) => (prevision = prevue));
      await vi.waitFor(() => expect(prevision ?? !Object.keys(provider.reponse.reponses()).length).toBeTruthy(), {
        interval: 1,
      });
      if (!change) expect(prevision).toBeDefined();
      if (!prevision) continue;
      montrees++;
      if (prevision.effet.depart) expectJuste(prevision);
      cas.verifier(prevision.ordre, prevision.effet);

      // Later changes leave the signed order as it was.
      const { ordre } = structuredClone(prevision);
      CHANGEMENTS[1](cas, tirer);
      await firstValueFrom(provider.lettre.relire());
      await firstValueFrom(provider.envoyer(prevision.ordre, {} as never));
      expect(envoyer.mock.lastCall![1]).toEqual(ordre);
    }
    expect(montrees).toBeGreaterThan(NB_TIRAGES / 4);
  },
);

test.each([
  [
    'was answered elsewhere',
    { statut: 'FIN_SAISIE' },
    [[{ message: 'bulletin#bulletin.accueil.deja', opts: { isSort: true } }]],
  ],
  ['has passed its deadline, so that its default holds', { statut: 'VALIDE', canalValidation: 'DEFAUT' }, []],
] as const)('a letter that %s meanwhile: its home tells what holds', async (_, change, messages) => {
  dispositifs = [plan(0, 1)];
  tenus.set([]);
  lettre = { ...ecrireLettre('L'), casDeGestion: 'INT', montantNet: 100 };
  const provider = ouvrir(PrimeProvider);
  provider.reponse.ouvrir('L');
  await firstValueFrom(provider.lettre.relire());
  await TestBed.inject(Router).navigateByUrl(provider.lettre.adresse('recapitulatif'));
  lettre = { ...lettre, ...change };
  provider.prevoir().subscribe();
  await vi.waitFor(() => expect(TestBed.inject(Router).url).toBe(provider.lettre.accueil()));
  expect(vi.mocked(TestBed.inject(AppProvider).showSnackBar).mock.calls).toEqual(messages);
});

test('the days of a plan are told once, not of its piloted part and of its funds', () => {
  const placer = (...plans: string[]) => {
    const pilotes = [pilote(plan(0, 1))];
    const fonds = plans.map((idDispositif) => ({ idDispositif, idFonds: '101', libelleFonds: '', montant: 900 }));
    const destination = { libelle: 'PER', pilotes };
    const placement = { destination, montant: 1800, repartition: RIEN_REPARTI, fonds } as unknown as PlacementLettre;
    return getArrivees([placement], { decrire: () => ({ detail: '10 jours' }) }).map(({ detail }) => detail);
  };
  expect(placer('P0')).toEqual(['10 jours']);
  expect(placer('P0', 'P1')).toEqual([undefined, undefined]);
});

test('two pockets of a plan that are both piloted keep their names', () => {
  const poches = [plan(0, 1), plan(1, 1)].map(pilote);
  const fonds = poches.map(({ idDispositif }) => ({ idDispositif, poche: `Poche ${idDispositif}`, montant: 900 }));
  const placement = {
    destination: { nom: 'PER', pilotes: poches },
    montant: 1800,
    repartition: RIEN_REPARTI,
    fonds,
  } as unknown as PlacementLettre;
  expect(getArrivees([placement]).map(({ libelle }) => libelle)).toEqual(['Poche P0', 'Poche P1']);
});

test('what was typed in percent is told so beside its euros, of a piloted plan and of funds', () => {
  const [gere, libre] = [
    { idDispositif: 'P0', idFonds: '101', libelleFonds: '', montant: 600 },
    { idDispositif: 'P1', idFonds: '102', libelleFonds: '', montant: 400 },
  ];
  const lire = (repartition: Repartition) => {
    const destination = { nom: 'PER', pilotes: [pilote(plan(0, 1))] };
    const placement = { destination, montant: 1000, repartition, fonds: [gere, libre] } as unknown as PlacementLettre;
    return getArrivees([placement]).map(({ montant, part, fonds }) => [montant, part ?? fonds?.[0].part]);
  };
  const lignes = { [getCleFonds(gere)]: 60, [getCleFonds(libre)]: 40 };
  expect(lire({ unite: 'pourcentage', lignes })).toEqual([
    [600, 60],
    [400, 40],
  ]);
  expect(lire(RIEN_REPARTI)).toEqual([
    [600, undefined],
    [400, undefined],
  ]);
});

test.each<[string, NonNullable<EffetOrdre['arrivees']>[number]['type'][]]>([
  ['.paye', ['employeur']],
  ['.place', ['place', 'garde']],
  ['.paye_place', ['compte', 'place']],
  ['', ['garde']],
])('a day is told of what happens then: "%s"', (cas, types) => {
  const cle = getCleJour({ arrivees: types.map((type) => ({ type, montant: 1, libelle: '' })) });
  expect(cle).toBe(cas && `bulletin#bulletin.synthese.jour${cas}`);
});

test.each([
  ['waits for them', () => of([{} as Alerte]), [undefined, '', false]],
  [
    'waits for nothing: the saver still works there',
    () => of([]),
    ['2027-01-19', 'bulletin#bulletin.synthese.jour.paye', false],
  ],
  ['may wait', () => throwError(() => new HttpErrorResponse({ status: 500 })), [undefined, '', true]],
])('birth data are still to be checked, and a payment %s', async (_, getAlertesDeCode, attendu) => {
  individu.set({ estSoumisOfac: true });
  dispositifs = [plan(0, 1)];
  lettre = ecrireLettre('L');
  lettre = { ...lettre, ...echeance.ecrire((max) => max - 1) };
  const provider = ouvrir(EcheanceProvider) as EcheanceProvider;
  const { paiement, lettre: lue } = provider;
  vi.spyOn(TestBed.inject(AlerteService), 'getAlertesDeCode').mockImplementation(getAlertesDeCode);
  provider.reponse.ouvrir('L');
  await firstValueFrom(lue.relire());
  lue.jours.set({ ventes: new Map(), achats: new Map(), reglement: '2027-01-19' });
  // Told while the amount is typed.
  expect(paiement.dates()?.envoi).toBe(attendu[0]);
  provider.souhaiter(1);
  const cle = getCleJour({ arrivees: [{ type: 'cheque', montant: 1, libelle: '' }] }, paiement.isSansJour());
  const { inconnus } = await firstValueFrom(provider.prevoir());
  expect([paiement.dates()?.envoi, cle, inconnus?.arrivee]).toEqual(attendu);
});

test('a withdrawal is named as the quicker way, unless the letter is about to pay', async () => {
  dispositifs = [plan(0, 1)];
  const fonds = { libelleFonds: 'F', mtBrutDispo: 100 };
  tenus.set([{ idDispositif: 'P0', positionsSalarieFondsDto: [fonds] } as unknown as Plan]);
  lettre = ecrireLettre('L');
  Object.assign(lettre.operationCollective!, { idDispositif1: 'P0', libelleFonds1: 'F' });
  lettre = { ...lettre, ...echeance.ecrire((max) => max - 1) };
  const { reponse, lettre: lue, plusTot } = ouvrir(EcheanceProvider) as EcheanceProvider;
  reponse.ouvrir('L');
  await firstValueFrom(lue.relire());
  const payer = (dans: number) => {
    const reglement = getJour(addDaysToDate(getAujourdhui(), dans));
    lue.jours.set({ ventes: new Map(), achats: new Map(), reglement });
    return plusTot();
  };
  // By cheque: nobody knows when it arrives.
  expect([40, 5].map(payer)).toEqual(['amed#amed.plus_tot_sans_delai', '']);

  // The payment may wait for a check: it comes after the deadline all the same.
  lue.isRetenue.set(undefined);
  const fermer = (dans: number) => {
    const dateLimiteSaisieInternet = getJour(addDaysToDate(getAujourdhui(), dans));
    lue.operation.set({ ...lettre, operationCollective: { ...lettre.operationCollective!, dateLimiteSaisieInternet } });
    return plusTot();
  };
  expect([40, 5].map(fermer)).toEqual(['amed#amed.plus_tot_sans_delai', '']);
});

test('who has retired reads nothing of a lock: neither of a bonus, nor of money that falls due', async () => {
  const prime = ouvrir(PrimeProvider) as PrimeProvider;
  vi.spyOn(TestBed.inject(TextesLettre), 'dire').mockReturnValue('Cet argent est bloqué.');
  const hasNotice = (blocage: string) => prime.hasNotice({ typeDispositif: 'PERCO', blocage } as Destination);
  expect(['retraite', 'disponible'].map(hasNotice)).toEqual([true, false]);

  TestBed.resetTestingModule();
  dispositifs = [{ ...plan(1, 1), idDispositif: 'P0' }];
  tenus.set([]);
  lettre = ecrireLettre('L');
  lettre = { ...lettre, ...echeance.ecrire((max) => max - 1) };
  const { reponse, lettre: lue } = ouvrir(EcheanceProvider);
  reponse.ouvrir('L');
  await firstValueFrom(lue.relire());
  for (const [flagRetraiteJustifiee, usage] of [
    [false, 'reblocage'],
    [true, 'arbitrage'],
  ] as const) {
    individu.set({ flagRetraiteJustifiee });
    expect(reponse.lignes().map(({ libelle }) => libelle)).toContain(`amed#amed.usage.${usage}`);
  }
});

test('who is paid all that falls due needs no list of plans, who keeps some does', async () => {
  dispositifs = [plan(0, 1)];
  tenus.set([]);
  lettre = ecrireLettre('L');
  lettre = { ...lettre, ...echeance.ecrire((max) => max - 1) };
  const provider = ouvrir(EcheanceProvider) as EcheanceProvider;
  vi.spyOn(TestBed.inject(EntrepriseService), 'getDispositifs').mockReturnValue(
    throwError(() => new HttpErrorResponse({ status: 500 })),
  );
  provider.reponse.ouvrir('L');
  await firstValueFrom(provider.lettre.relire());
  expect(provider.isUsagesInconnus()).toBe(true);
  provider.souhaiter(provider.montant());
  expect((await firstValueFrom(provider.prevoir())).ordre.instructions).toHaveLength(1);
  provider.souhaiter(0);
  await expect(firstValueFrom(provider.prevoir())).rejects.toThrow('500');
});

test('savings that fall due stay available in another plan for savings', async () => {
  dispositifs = [plan(0, 1), { ...plan(1, 1), typeDeDispositif: 'PEI' }];
  lettre = ecrireLettre('L');
  lettre = { ...lettre, ...echeance.ecrire((max) => max - 1) };
  const provider = ouvrir(EcheanceProvider) as EcheanceProvider;
  provider.reponse.ouvrir('L');
  await firstValueFrom(provider.lettre.relire());
  provider.reponse.repondrePlans({ 'arbitrage-M1': provider.montant() });
  provider.reponse.repondreSeuls();
  const { effet } = await firstValueFrom(provider.prevoir());
  expect(effet.arrivees?.map(({ type, blocage }) => [type, blocage])).toEqual([['place', 'disponible']]);
});

test('an erased answer is proposed anew: a managed plan with all of its funds, and nothing in place of a fund to read about first', async () => {
  dispositifs = [plan(0, 2), plan(1, 2)];
  tenus.set([pilote(dispositifs[0])]);
  lettre = { ...ecrireLettre('L'), casDeGestion: 'INT', montantNet: 300 };
  const provider = ouvrir(PrimeProvider) as PrimeProvider;
  const isFerme = ({ idFonds }: { idFonds: string }) => idFonds === 'F10';
  Object.assign(TestBed.inject(AvertissementsFondsService), { isFerme });
  const instructions = [
    { idDispositif: 'P0', idFonds: 'F00', montantNet: 60 },
    { idDispositif: 'P0', idFonds: 'F01', montantNet: 40 },
    { idDispositif: 'P1', idFonds: 'F10', montantNet: 200 },
    // What the employer added is none of the saver's choice.
    { idDispositif: 'P1', idFonds: 'F10', montantNet: 50, origineAvoirs: 'ABD' },
  ] as Instruction[];
  TestBed.inject(ChoixEffaces).noter({ ...lettre, instructions });
  const { reponse } = provider;
  reponse.ouvrir('L');
  await firstValueFrom(provider.lettre.relire());
  provider.partager(0);
  reponse.repondrePlans(provider.planParDefaut());
  const proposes = reponse.destinations().map((un) => [reponse.getMontant(un.cle), reponse.proposer(un).lignes]);
  expect(proposes).toEqual([
    [100, { 'P0-F00': 100 }],
    [200, {}],
  ]);
});
