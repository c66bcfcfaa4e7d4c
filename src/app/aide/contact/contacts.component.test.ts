import { TestBed } from '@angular/core/testing';
import { ConfigState, EDITIONS } from '@app/core/config';
import { type Teneur } from '@app/core/aide/egain.service';
import { IndividuState } from '@app/core/individu';
import { textesParCle } from '@app/shared/texte/lexivo.testing';
import { Store } from '@ngxs/store';
import { expect, test } from 'vitest';
import { ContactsComponent } from './contacts.component';

const organisationTCCPDto = {
  libelle: 'Teneur',
  adresse: { codePostal: '75999', ville: 'Paris', pays: 'France' },
};
const epargne = 'Teneur - 75999 Paris France';
const retraite = 'contact.adressePer';

test.each<[string, boolean, boolean, Teneur, string | undefined]>([
  ['savings', true, false, 'vek', epargne],
  ['a retirement contract', false, true, 'vek', retraite],
  ['both, asking about savings', true, true, 'vek', epargne],
  ['both, asking about retirement', true, true, 'bqa', retraite],
  ['neither', false, false, 'vek', undefined],
])(
  'a saver with %s writes to whoever keeps the money',
  async (_name, estIndividuVEK, estIndividuPER, teneur, adresse) => {
    const slices = new Map<unknown, unknown>([
      [IndividuState.individu, { estIndividuVEK, estIndividuPER, organisationTCCPDto }],
      [ConfigState.edition, EDITIONS.kor],
    ]);
    const selectSnapshot = (slice: unknown) => slices.get(slice);
    const store = { selectSnapshot, selectSignal: (slice: unknown) => () => slices.get(slice) };
    TestBed.configureTestingModule({ providers: [textesParCle, { provide: Store, useValue: store }] });
    const fixture = TestBed.createComponent(ContactsComponent);
    fixture.componentRef.setInput('teneur', teneur);
    await fixture.whenStable();
    const text = fixture.nativeElement.textContent;
    for (const autre of [epargne, retraite]) expect(text.includes(autre)).toBe(autre === adresse);
    expect(text.includes('contact.mail.title1')).toBe(!!adresse);
  },
);
