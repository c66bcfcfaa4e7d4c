import { TestBed } from '@angular/core/testing';
import { addDaysToDate, getAujourdhui, getJour } from '@app/core/utils/dates';
import { ComptePaiementService } from '@app/shared/identite/iban/compte-paiement.service';
import { Store } from '@ngxs/store';
import { expect, test } from 'vitest';
import { type Lettre } from './lettre';
import { PaiementLettre } from './paiement';

const [DANS_DIX_JOURS, DANS_UN_MOIS] = [10, 30].map((jours) => getJour(addDaysToDate(getAujourdhui(), jours)));

interface Attendu {
  hasPage?: boolean;
  isSansJour: boolean;
  isAVerifier?: boolean;
}
test.each<[string, string, string, string, Attendu]>([
  ['an account that stays', 'FR76', '', DANS_DIX_JOURS, { isSansJour: false }],
  ['an account that is being changed', 'FR76', 'verifie', DANS_DIX_JOURS, { isSansJour: true, isAVerifier: true }],
  ['one that is checked weeks before', 'FR76', 'verifie', DANS_UN_MOIS, { isSansJour: false, isAVerifier: true }],
  ['a first one that is checked weeks before', 'FR76', 'premier', DANS_UN_MOIS, { isSansJour: false }],
  [
    'one whose documents are missing',
    'FR76',
    'papiers',
    DANS_UN_MOIS,
    { hasPage: true, isSansJour: true, isAVerifier: true },
  ],
  ['an account in another country', 'BE68', '', DANS_DIX_JOURS, { isSansJour: false }],
  ['an account that an opposition holds', 'FR76', 'oppose', DANS_DIX_JOURS, { isSansJour: true }],
  ['no account', '', '', DANS_DIX_JOURS, { hasPage: true, isSansJour: false }],
])('money that a letter pays out, with %s', (_, compte, changement, reglement, attendu) => {
  const { hasPage = false, isSansJour, isAVerifier = false } = attendu;
  const isOppose = changement === 'oppose';
  const isChange = !!changement && !isOppose;
  const service = {
    compte: () => compte && { iban: compte },
    masque: () => compte,
    manque: () => '',
    isEnChangement: () => isChange,
    isSansPapiers: () => changement === 'papiers',
    isInconnu: () => false,
    isPremier: () => changement === 'premier',
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: ComptePaiementService, useValue: service },
      { provide: Store, useValue: { selectSignal: () => () => isOppose } },
    ],
  });
  const lettre = {
    page: 'amed',
    options: () => ({ cheque: true }),
    isRetenue: () => false,
    jours: () => ({ reglement }),
    limite: () => '2027-01-15',
    adresse: (page: string) => page,
  } as unknown as Lettre;
  const paiement = TestBed.runInInjectionContext(() => new PaiementLettre(lettre, () => true));
  // Where nothing can be changed, nothing is asked.
  expect(paiement.pages()).toEqual(hasPage ? ['reglement'] : []);
  expect([paiement.isSansJour(), paiement.isCompteAVerifier()]).toEqual([isSansJour, isAVerifier]);
  expect(!!paiement.dates()).toBe(!isSansJour);
  expect(!!paiement.dates()?.arrivee).toBe(!isSansJour && compte === 'FR76');
  // A cheque has only the day on which it leaves.
  expect(paiement.dates()?.envoi).toBe(compte ? undefined : reglement);
});
