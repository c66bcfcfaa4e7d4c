import { readFileSync } from 'node:fs';
import { TestBed } from '@angular/core/testing';
import { type EffetOrdre } from '@app/core/flux';
import { getEffet, type Operation } from '@app/core/operation';
import { uneInstruction, uneOperation } from '@app/core/operation/operation.testing';
import { isRetraitBloque } from '@app/core/operation/ordres-ouverts';
import { addDaysToDate, getAujourdhui, getJour } from '@app/core/utils/dates';
import { Store } from '@ngxs/store';
import { type Interpolation, LexivoProvider } from '@vek/texts';
import { beforeEach, expect, test } from 'vitest';
import { textesParCle } from '../../texte/lexivo.testing';
import { PhraseOrdreComponent } from '../phrase-ordre.component';
import { AccordsOrdre } from '../accord.component';
import { EffetOrdreComponent } from './effet-ordre.component';

const TEXTES: unknown = JSON.parse(readFileSync('demo-backend/textes/fr-FR/default.json', 'utf8'));

const lire = (key: string, valeurs: Interpolation = {}) => {
  const texte = key.split('.').reduce<unknown>((noeud, nom) => (noeud as Record<string, unknown>)?.[nom], TEXTES);
  return String(texte ?? key).replace(/{{(\w+)}}/g, (_, nom: string) => String(valeurs[nom]));
};

const lireStore = (lu: unknown) => () => lu !== isRetraitBloque && 'fr-FR';

beforeEach(() => {
  const textes = { ...textesParCle.useValue, translateKey: lire, translateText: lire };
  TestBed.configureTestingModule({
    providers: [
      { provide: LexivoProvider, useValue: textes },
      { provide: Store, useValue: { selectSignal: lireStore, selectSnapshot: () => 'fr-FR' } },
    ],
  });
});

const acheter = (changes: object) =>
  uneInstruction({ type: 'SOUS', vlReel: 25, dateVlReel: '2026-03-24', montantNet: 100, nombreDeParts: 4, ...changes });

const vendre = (nomFonds: string, changes: object) =>
  uneInstruction({ indicateurArbitrage: 'Source', idFonds: nomFonds, nomFonds, nombreDeParts: 20, ...changes });

test.each<[string, Partial<Operation>, string[]]>([
  [
    'a payment, with what the employer adds',
    {
      statut: 'CPTA',
      montantBrutAbondement: 55,
      montantNetAbondement: 50,
      reglements: [{ type: 'PRELEV', nomBeneficiaire: 'Camille', montant: 100 }],
      instructions: [acheter({}), acheter({ montantNet: 50, nombreDeParts: 2, origineAvoirs: 'ABD' })],
    },
    [
      'Prélevé sur votre compte Camille 100,00 €',
      'Votre entreprise ajoute 55,00 € moins 5,00 € de prélèvements sociaux + 50,00 €',
      'Placé dans « PEE » 150,00 €',
      'Monétaire dont 50,00 € de votre entreprise' +
        ' 6,0 parts à 25,00 €, le 24 mars 2026, dont 2,0 de votre entreprise 150,00 €',
    ],
  ],
  [
    'money lent to an employer whom the record does not name',
    {
      type: 'RACH_AE',
      montantNet: 80,
      frais: [],
      reglements: [{ type: 'ENTPAY', nomBeneficiaire: 'Camille', montant: 80 }],
    },
    ['Frais Aucun', 'Payé par votre entreprise Camille Demandez-lui sur quel compte. 80,00 €'],
  ],
  [
    'a withdrawal whose costs are not told apart',
    { type: 'RACH_AE', statut: 'CPTA', montantNet: 80, instructions: [uneInstruction({ montantNet: 100 })] },
    ['Vous vendez PEE 100,00 €', 'Monétaire 100,00 €', 'Frais et prélèvements − 20,00 €', 'Sur votre compte 80,00 €'],
  ],
  [
    'savings that fall due, paid out before their levies are known',
    {
      type: 'ECHLEG',
      casDeGestion: 'ECHLEG',
      reglements: [{ type: 'VIROUT', nomBeneficiaire: 'Camille', montant: 500 }],
    },
    ['Sur votre compte Camille moins les prélèvements sociaux environ 500,00 €'],
  ],
  [
    'a switch that waits for its prices, one of which is not known',
    {
      type: 'ARB',
      instructions: [
        vendre('Monétaire', { montantNet: 300, dateVlExecution: '2999-01-04' }),
        vendre('Obligations', { dateVlExecution: '2999-01-08' }),
        uneInstruction({ indicateurArbitrage: 'Cible', idFonds: '2', nomFonds: 'Actions', pourcentage: 100 }),
      ],
    },
    [
      'Vous vendez PEE',
      'Monétaire 20,0 parts au prix du 4 janvier 2999 300,00 €',
      'Obligations au prix du 8 janvier 2999 20,0 parts',
      'Sera placé dans « PEE »',
      'Actions 100,00 %',
    ],
  ],
  [
    'a fund that is bought at the prices of three days, of which one has come',
    {
      reglements: [{ type: 'PRELEV', nomBeneficiaire: 'Camille', montant: 300 }],
      instructions: [
        acheter({}),
        acheter({ vlReel: undefined, dateVlReel: undefined, dateVlExecution: '2999-01-08', nombreDeParts: 0 }),
        acheter({ vlReel: undefined, dateVlReel: undefined, dateVlExecution: '2999-01-04', nombreDeParts: 0 }),
      ],
    },
    [
      'Sera prélevé sur votre compte Camille 300,00 €',
      'Sera placé dans « PEE » 300,00 €',
      'Monétaire au prix du 4 janvier 2999 au prix du 8 janvier 2999 4,0 parts à 25,00 €, le 24 mars 2026 300,00 €',
    ],
  ],
])('%s', async (_, changes, phrases) => {
  const fixture = TestBed.createComponent(EffetOrdreComponent);
  fixture.componentRef.setInput('effet', getEffet(uneOperation(changes)));
  await fixture.whenStable();
  const element = fixture.nativeElement as HTMLElement;
  for (const suite of element.querySelectorAll('br, li > :last-child')) suite.before(' ');
  const lignes = [...element.querySelectorAll('li')].map((ligne) => ligne.textContent.replace(/\s+/g, ' ').trim());
  expect(lignes).toEqual(phrases);
});

test.each([
  [
    'an insurer holds the plan',
    true,
    100,
    ['dont 100,00 € de votre entreprise*', '* Ce plan est tenu par un assureur.'],
  ],
  ['an insurer holds the plan, and the employer adds nothing', true, 0, []],
  ['nobody else holds the plan', false, 100, ['dont 100,00 € de votre entreprise']],
])('what the employer adds: %s', async (_, isAssure, ajout, dits) => {
  const fonds = [{ idFonds: '1', libelleFonds: 'Monétaire', montant: 300, ajout }];
  const fixture = TestBed.createComponent(EffetOrdreComponent);
  fixture.componentRef.setInput('effet', { arrivees: [placer(300, undefined, { isAssure, fonds })] });
  await fixture.whenStable();
  const lignes = [...(fixture.nativeElement as HTMLElement).querySelectorAll('.sous .petit')];
  expect(lignes.map(({ textContent }) => textContent.replace(/\s+/g, ' ').trim())).toEqual(dits);
});

type Arrivee = NonNullable<EffetOrdre['arrivees']>[number];
const placer = (montant: number, blocage?: Arrivee['blocage'], plus: Partial<Arrivee> = {}): Arrivee => ({
  type: 'place',
  montant,
  libelle: 'PEE',
  blocage,
  ...plus,
});
const RETRAITE = "bloqué jusqu'à votre retraite.";
test.each<[string, Arrivee[], string]>([
  ['nothing is locked', [placer(300)], ''],
  ['one lock for two plans', [placer(300, '2031-06-01'), placer(200, '2031-06-01')], " Bloqué jusqu'au 1er juin 2031."],
  [
    'what is paid out is not placed',
    [placer(80, undefined, { type: 'compte' }), placer(9, 'regles')],
    ' Bloqué selon les règles du plan.',
  ],
  [
    'each lock with its money',
    [placer(300, '2031-06-01'), placer(500, 'retraite'), placer(300.5, 'retraite')],
    ` 300,00 € : bloqué jusqu'au 1er juin 2031. 800,50 € : ${RETRAITE}`,
  ],
  [
    'a part stays available, and what is sold first has no price yet',
    [placer(300, undefined, { type: 'garde' }), placer(500, 'retraite', { isEstime: true })],
    ` Environ 500,00 € : ${RETRAITE}`,
  ],
  ['nothing is locked any more', [placer(300, 'disponible')], ' Disponible à tout moment.'],
  [
    'what stays, and what is available elsewhere, are not told apart',
    [placer(300, undefined, { type: 'garde' }), placer(400, 'disponible'), placer(500, 'retraite')],
    ` 500,00 € : ${RETRAITE}`,
  ],
  [
    'days that have no price',
    [placer(0, 'regles', { detail: '3 jours' }), placer(0, 'retraite', { detail: '2 jours' })],
    ` 3 jours : bloqué selon les règles du plan. 2 jours : ${RETRAITE}`,
  ],
])('what is locked is part of what is signed: %s', async (_, arrivees, blocages) => {
  const fixture = TestBed.createComponent(PhraseOrdreComponent);
  fixture.componentRef.setInput('phrase', { key: 'Vous versez.' });
  fixture.componentRef.setInput('arrivees', arrivees);
  await fixture.whenStable();
  const { textContent } = fixture.nativeElement as HTMLElement;
  expect(textContent.replace(/\s+/g, ' ').trim()).toBe(`Vous versez.${blocages}`);
});

test('available money that will be locked is accepted by a tick, and no longer once that is taken away', async () => {
  TestBed.configureTestingModule({ providers: [AccordsOrdre] });
  const fixture = TestBed.createComponent(EffetOrdreComponent);
  fixture.componentRef.setInput('effet', { blocage: { jusque: 'retraite', disponible: 100 } });
  fixture.componentRef.setInput('aComprendre', true);
  const raisons: boolean[] = [];
  for (let clics = 0; clics < 3; clics++) {
    await fixture.whenStable();
    raisons.push(!!TestBed.inject(AccordsOrdre).raison());
    (fixture.nativeElement as HTMLElement).querySelector('input')!.click();
  }
  expect(raisons).toEqual([true, false, true]);
});

test.each([
  ['the last day', 0, "Vous pouvez changer d'avis aujourd'hui seulement."],
  ['a day before', 1, "Vous pouvez changer d'avis jusqu'au"],
])('until when an order can be taken back: %s', async (_, jours, dit) => {
  const fixture = TestBed.createComponent(EffetOrdreComponent);
  fixture.componentRef.setInput('effet', { annulable: getJour(addDaysToDate(getAujourdhui(), jours)) });
  await fixture.whenStable();
  expect((fixture.nativeElement as HTMLElement).textContent).toContain(dit);
});
