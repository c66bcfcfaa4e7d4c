import { TestBed } from '@angular/core/testing';
import { ComptePaiementService } from '@app/shared/identite/iban/compte-paiement.service';
import { expect, test } from 'vitest';
import { type Lettre } from './lettre';
import { PaiementLettre } from './paiement';

test.each([
  ['an account that stays', 'FR76', false, { pages: [], isSansJour: false }],
  ['an account that is being changed', 'FR76', true, { pages: ['reglement'], isSansJour: true }],
  ['no account', '', false, { pages: ['reglement'], isSansJour: false }],
])('money that a letter pays out, with %s', (_, compte, isChange, attendu) => {
  const service = {
    compte: () => compte,
    masque: () => compte,
    manque: () => '',
    isEnChangement: () => isChange,
    isInconnu: () => false,
  };
  TestBed.configureTestingModule({ providers: [{ provide: ComptePaiementService, useValue: service }] });
  const lettre = {
    page: 'amed',
    options: () => ({ cheque: true }),
    isRetenue: () => false,
    jours: () => undefined,
    limite: () => '2027-01-15',
    adresse: (page: string) => page,
  } as unknown as Lettre;
  const paiement = TestBed.runInInjectionContext(() => new PaiementLettre(lettre, () => true));
  expect({ pages: paiement.pages(), isSansJour: paiement.isSansJour() }).toEqual(attendu);
  expect(!!paiement.dates()).toBe(!attendu.isSansJour);
});
