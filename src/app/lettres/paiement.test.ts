import { TestBed } from '@angular/core/testing';
import { addDaysToDate, getAujourdhui, getJour } from '@app/core/utils/dates';
import { ComptePaiementService } from '@app/shared/identite/iban/compte-paiement.service';
import { expect, test } from 'vitest';
import { type Lettre } from './lettre';
import { PaiementLettre } from './paiement';

const [DANS_DIX_JOURS, DANS_UN_MOIS] = [10, 30].map((jours) => getJour(addDaysToDate(getAujourdhui(), jours)));

test.each([
  ['an account that stays', 'FR76', '', DANS_DIX_JOURS, { pages: [], isSansJour: false }],
  ['an account that is being changed', 'FR76', 'verifie', DANS_DIX_JOURS, { pages: ['reglement'], isSansJour: true }],
  ['one that is checked weeks before', 'FR76', 'verifie', DANS_UN_MOIS, { pages: ['reglement'], isSansJour: false }],
  ['one whose documents are missing', 'FR76', 'papiers', DANS_UN_MOIS, { pages: ['reglement'], isSansJour: true }],
  ['an account in another country', 'BE68', '', DANS_DIX_JOURS, { pages: [], isSansJour: false }],
  ['no account', '', '', DANS_DIX_JOURS, { pages: ['reglement'], isSansJour: false }],
])('money that a letter pays out, with %s', (_, compte, changement, reglement, attendu) => {
  const service = {
    compte: () => compte && { iban: compte },
    masque: () => compte,
    manque: () => '',
    isEnChangement: () => !!changement,
    isSansPapiers: () => changement === 'papiers',
    isInconnu: () => false,
  };
  TestBed.configureTestingModule({ providers: [{ provide: ComptePaiementService, useValue: service }] });
  const lettre = {
    page: 'amed',
    options: () => ({ cheque: true }),
    isRetenue: () => false,
    jours: () => ({ reglement }),
    limite: () => '2027-01-15',
    adresse: (page: string) => page,
  } as unknown as Lettre;
  const paiement = TestBed.runInInjectionContext(() => new PaiementLettre(lettre, () => true));
  expect({ pages: paiement.pages(), isSansJour: paiement.isSansJour() }).toEqual(attendu);
  expect(!!paiement.dates()).toBe(!attendu.isSansJour);
  expect(!!paiement.dates()?.arrivee).toBe(!attendu.isSansJour && compte !== 'BE68');
});
