import { Component, input } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { type Demande, DemandesService } from '@app/core/demandes';
import { type EffetOrdre } from '@app/core/flux';
import { tirages } from '@app/core/flux/prevision.testing';
import { FondService } from '@app/core/fonds';
import {
  getEffet,
  getSuivi,
  type Operation,
  OperationService,
  signer,
  type StatutOperation,
} from '@app/core/operation';
import { GENRES, uneOperation } from '@app/core/operation/operation.testing';
import { DispositifsState } from '@app/core/dispositifs';
import { nomEmployeur } from '@app/core/entreprise/nom-employeur';
import { isRetraitBloque } from '@app/core/operation/ordres-ouverts';
import { Store } from '@ngxs/store';
import { type Interpolation, LexivoProvider } from '@vek/texts';
import { of } from 'rxjs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { EffetOrdreComponent } from '../flux/effet/effet-ordre.component';
import { textesParCle } from '../texte/lexivo.testing';
import { SuitesService } from './suites.service';
import { AnnulationService } from './annulation.service';
import { DetailOperationComponent } from './detail/detail-operation.component';
import { LigneSuiviComponent } from './ligne-suivi.component';
import { TelechargementService } from './telechargement.service';

/** The request that goes with the operation. */
const DEMANDE = { id: 'D1', activites: [] } as unknown as Demande;

const INDIVIDU = { ibanDto: [{ flux: 'VIR', iban: 'FR76', statut: 'Actif' }] };
/** What the store answers to some selectors. */
const lus = new Map<unknown, unknown>([
  [DispositifsState.allDispositifs, []],
  [nomEmployeur, () => ''],
  [isRetraitBloque, false],
]);

/** The line on the home and in the journal, the details, the confirmation. */
@Component({
  imports: [DetailOperationComponent, EffetOrdreComponent, LigneSuiviComponent],
  template: `<app-ligne-suivi [suivi]="getSuivi(operation(), { ds })" />
    <app-detail-operation [operation]="operation()" />
    <app-effet-ordre [effet]="signer(getEffet(operation()), signe())" />`,
})
class EcransComponent {
  protected readonly ds = DEMANDE;
  protected readonly getSuivi = getSuivi;
  protected readonly getEffet = getEffet;
  protected readonly signer = signer;
  readonly operation = input.required<Operation>();
  readonly signe = input.required<EffetOrdre>();
}

const valeurs = (key: string, interpolation: Interpolation = {}) =>
  `${key} [${Object.values(interpolation)
    .filter((valeur) => valeur !== null && valeur !== undefined && valeur !== '')
    .join(' | ')}]`;

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-03-20T10:00:00Z'), toFake: ['Date'] });
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      {
        provide: LexivoProvider,
        useValue: { ...textesParCle.useValue, translateKey: valeurs, translateText: valeurs },
      },
      ...[OperationService, TelechargementService].map((provide) => ({ provide, useValue: {} })),
      { provide: AnnulationService, useValue: { isEnRoute: () => false, direSuite: () => '' } },
      { provide: SuitesService, useValue: { load: () => of({ versementsReguliers: [] }), getSuites: () => [] } },
      { provide: DemandesService, useValue: { getDemandes: () => of([DEMANDE]) } },
      { provide: FondService, useValue: { getFondsVl: () => of([]) } },
      {
        provide: Store,
        useValue: {
          dispatch: () => of(undefined),
          selectSignal: (selector: unknown) => () => (lus.has(selector) ? lus.get(selector) : 'fr-FR'),
          selectSnapshot: (selector: unknown) => (lus.has(selector) ? lus.get(selector) : INDIVIDU),
        },
      },
    ],
  });
});
afterEach(() => void vi.useRealTimers());

async function dessiner(operation: Operation, signe: EffetOrdre) {
  const fixture = TestBed.createComponent(EcransComponent);
  fixture.componentRef.setInput('operation', operation);
  fixture.componentRef.setInput('signe', signe);
  await fixture.whenStable();
  const lire = (selecteur: string) =>
    (fixture.nativeElement.querySelector(selecteur)?.textContent ?? '').replace(/\s+/g, ' ').trim();
  return lire;
}

const getMontants = (texte: string) => texte.match(/[\d.,]+(?= €)/g) ?? [];
const getChiffres = (texte: string) => texte.replace(/\D/g, '');
const PASSE = '2026-03-12';

const STATUTS: StatutOperation[] = ['FIN_SAISIE', 'VALIDE', 'CPTA', 'ANNULE'];
test.each(Object.keys(GENRES).flatMap((genre) => STATUTS.map((statut) => [genre, statut] as const)))(
  '%s that is %s: line, details and confirmation tell the same amount, top-up, state and days',
  async (genre, statut) => {
    const tirees: Operation[] = [];
    tirages(8, (tirer) => {
      const jours = {
        idDS: 'D1',
        datePrevComptaFCP: '2026-03-26',
        datePrevReglementFCP: tirer(2) ? '2026-03-24' : PASSE,
      };
      tirees.push(uneOperation({ ...jours, ...GENRES[genre](tirer, 1000 + tirer(900_000) / 100), statut }));
    });
    for (const operation of tirees) {
      const signe = getEffet({ ...operation, statut: 'FIN_SAISIE' });
      const lire = await dessiner(operation, signe);
      const montant = getChiffres(lire('app-ligne-suivi .montant'));
      expect(getChiffres(lire('.montant--total'))).toBe(montant);
      expect(lire('app-detail-operation app-etat')).toBe(lire('app-ligne-suivi app-etat'));
      // The slip of a cheque, or the sheet for papers: never once they have come, or are awaited no more.
      expect(!!lire('app-documents-operation')).toBe(statut === 'FIN_SAISIE');
      const chronologie = lire('app-chronologie-operation');
      const jour = /\w+ \d+, \d{4}/.exec(lire('app-ligne-suivi app-ligne-etape'))?.[0];
      expect(jour ? chronologie : '').toContain(jour ?? '');
      expect(lire('app-ligne-suivi') + chronologie).not.toContain('March 12');

      const [detail, confirmation] = ['app-detail-operation app-effet-ordre', 'div > app-effet-ordre'].map(lire);
      if (statut === 'ANNULE') {
        expect(detail).toBe('');
        continue;
      }
      expect(getMontants(detail)).toEqual(getMontants(confirmation));
      // An amount that is received in two parts is not summed there.
      const isEnDeux = operation.reglements?.some(({ type }) => type === 'ENTPAY');
      expect(isEnDeux ? [montant] : getMontants(detail).map(getChiffres)).toContain(montant);
      const ajout = /suivi#abondement \[(.+?)\]/.exec(lire('app-ligne-suivi'))?.[1];
      expect(ajout ? detail : '').toContain(ajout ? `+ ${ajout} €` : '');
      expect(detail).not.toMatch(statut === 'CPTA' ? /effet\.(place|prelevement) \[/ : /_fait/);
    }
  },
);
