/*
 * Checks which postal addresses the contact card shows for each mix of contracts, and in which
 * order. A stub store answers from a fixed map, and the expected texts are mostly parts of text
 * keys, not sentences.
 */
import { TestBed } from '@angular/core/testing';
import { ConfigState, EDITIONS } from '@app/core/config';
import { IndividuState } from '@app/core/individu';
import { textesParCle } from '@app/shared/texte/lexivo.testing';
import { Store } from '@ngxs/store';
import { expect, test } from 'vitest';
import { ContactsComponent } from './contacts.component';

const organisationTCCPDto = {
  libelle: 'Teneur',
  adresse: { lieuDit: '1 quai Neuf', codePostal: '75999', ville: 'Paris', pays: 'France' },
};
const epargne = 'Teneur, 1 quai Neuf, 75999 Paris, France';
const retraite = 'contact.adressePer';

const PAR_COURRIER = 'contact.mail.title1';

// The names of the two keepers are expected in the third row alone, where two addresses have to be
// told apart.
test.each<[string, boolean, boolean, string[]]>([
  ['savings', true, false, [PAR_COURRIER, epargne]],
  ['a retirement contract', false, true, [PAR_COURRIER, retraite]],
  ['both', true, true, [PAR_COURRIER, 'contact.mail.vek', epargne, 'contact.mail.per', retraite]],
  ['neither', false, false, []],
])('a saver with %s writes to whoever keeps the money', async (_name, estIndividuVEK, estIndividuPER, adresses) => {
  // The selectors themselves are the keys. One that is not listed gives undefined, so
  // `hasMessagerie` counts as false and the message button stays away.
  const slices = new Map<unknown, unknown>([
    [IndividuState.individu, { estIndividuVEK, estIndividuPER, organisationTCCPDto }],
    [ConfigState.edition, EDITIONS.kor],
  ]);
  const selectSnapshot = (slice: unknown) => slices.get(slice);
  const store = { selectSnapshot, selectSignal: (slice: unknown) => () => slices.get(slice) };
  TestBed.configureTestingModule({ providers: [textesParCle, { provide: Store, useValue: store }] });
  const fixture = TestBed.createComponent(ContactsComponent);
  await fixture.whenStable();
  const text = fixture.nativeElement.textContent;
  const toutes = [PAR_COURRIER, 'contact.mail.vek', epargne, 'contact.mail.per', retraite];
  // `indexOf` gives -1 for a text that is not shown; those are dropped before the order is
  // compared.
  const places = toutes.map((texte) => text.indexOf(texte)).filter((place) => place >= 0);
  // This proves which texts are there, but not their order on the page, since `filter` keeps the
  // order of `toutes`.
  expect(toutes.filter((texte) => text.includes(texte))).toEqual(adresses);
  expect(places, 'each address below its name').toEqual([...places].sort((a, b) => a - b));
});
