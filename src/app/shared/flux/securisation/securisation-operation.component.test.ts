import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';
import { Store } from '@ngxs/store';
import { LexivoState } from '@vek/texts';
import { of } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { type Issue } from '@app/core/envoi';
import { IndividuState } from '@app/core/individu';
import { AuthState } from '@app/core/security';
import { textesParCle } from '../../texte/lexivo.testing';
import { SecurisationOperationComponent } from './securisation-operation.component';

const refus = (isPreuveFausse: boolean): Issue<unknown> => {
  return { etat: 'refuse', refus: new HttpErrorResponse({}), isPreuveFausse };
};

const confirmation = { numeroOperation: 1 };

async function confirmer(
  submit: () => Promise<Issue<unknown> | undefined>,
  individuProfilDto = {},
  isConseiller = false,
  isMobileChangedFromProfile?: boolean,
) {
  const etats = new Map<unknown, unknown>([
    [AuthState.isAgentCloneur, isConseiller],
    [IndividuState.individu, { prenom: 'Camille', individuProfilDto, isMobileChangedFromProfile }],
    [LexivoState.activeLng, 'fr-FR'],
  ]);
  const lire = (quoi: unknown) => etats.get(quoi);
  const close = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      { provide: MatDialogRef, useValue: { close } },
      {
        provide: MAT_DIALOG_DATA,
        useValue: { confirmation, confirmer: () => of(confirmation), submit, onOuverte: vi.fn() },
      },
      { provide: Store, useValue: { selectSnapshot: lire, selectSignal: (quoi: unknown) => () => lire(quoi) } },
      textesParCle,
    ],
  });
  const fixture = TestBed.createComponent(SecurisationOperationComponent);
  await fixture.whenStable();
  const page: HTMLElement = fixture.nativeElement;
  const code = page.querySelector('input')!;
  code.value = '123 456.';
  code.dispatchEvent(new Event('input'));
  await fixture.whenStable();
  expect(code.value).toBe('123456');
  page.querySelector<HTMLElement>('app-effacable button')!.click();
  await fixture.whenStable();
  expect([code.value, document.activeElement]).toEqual(['', code]);
  code.value = '654321';
  code.dispatchEvent(new Event('input'));
  await fixture.whenStable();
  page.querySelector<HTMLElement>('.bouton--fort')!.click();
  await fixture.whenStable();
  return { close, fixture, page };
}

test.each<[string, Issue<unknown> | undefined, boolean]>([
  ['an answer', { etat: 'accepte', reponse: 'reçu' }, true],
  ['an end without answer', { etat: 'inconnu' }, true],
  ['a refusal', refus(false), true],
  ['the end of the session', undefined, true],
  ['a wrong code', refus(true), false],
])('%s ends the wait', async (_case, issue, isClosed) => {
  const { close, page } = await confirmer(() => Promise.resolve(issue));
  expect(close.mock.calls).toEqual(isClosed ? [[issue]] : []);
  expect(!!page.querySelector('[role=alert]')).toBe(!isClosed);
});

test('a new code takes back what was said of the last one', async () => {
  const { fixture, page } = await confirmer(() => Promise.resolve(refus(true)));
  expect(page.querySelector('[role=alert]')).not.toBeNull();
  page.querySelector<HTMLElement>('.bouton--lien')!.click();
  await fixture.whenStable();
  expect(page.querySelector('[role=alert]')).toBeNull();
  expect(page.querySelector('[role=status]')?.textContent).toContain('renvoi_fait');
});

test.each([
  ['INTEG', false, 'code_sms', 'changer_numero'],
  ['A_INTEG', true, 'code_confirme', 'confirmer_numero'],
  ['A_INTEG', false, 'code_recu', 'changer_numero'],
])('a number with the state %s, after a confirmed one %s: %s, %s', async (statut, hasConfirme, texte, numero) => {
  const profil = { telPortable: '+33612345678', statutTelPortable: statut };
  const { page } = await confirmer(() => Promise.resolve(undefined), profil, false, hasConfirme);
  expect(page.querySelector('label')?.textContent).toContain(`.${texte}`);
  expect(page.textContent).toContain(`.${numero}`);
});

test.each([false, true])(
  'the code is for nobody else, but for an advisor who asks for it: %s',
  async (isConseiller) => {
    const { page } = await confirmer(() => Promise.resolve(undefined), {}, isConseiller);
    expect(!!page.textContent?.includes('code_secret')).toBe(!isConseiller);
    expect(!!page.textContent?.includes('changer_numero')).toBe(!isConseiller);
    expect(!!page.textContent?.includes('conseiller.pour')).toBe(isConseiller);
  },
);

test('a long wait says that nothing has to be done', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
  try {
    const { fixture, page } = await confirmer(() => new Promise(() => undefined));
    expect(page.querySelector('[role=status]')).toBeNull();
    vi.advanceTimersByTime(10_000);
    fixture.detectChanges();
    expect(page.querySelector('[role=status]')?.textContent).toContain('securisation.long');
  } finally {
    vi.useRealTimers();
  }
});
