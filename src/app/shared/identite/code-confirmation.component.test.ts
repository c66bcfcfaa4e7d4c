import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { type Issue, Envois } from '@app/core/envoi';
import { Store } from '@ngxs/store';
import { expect, test, vi } from 'vitest';
import { EmailComponent } from './email/email.component';
import { textesParCle } from '../texte/lexivo.testing';
import { CodeConfirmationComponent } from './code-confirmation.component';
import { IndividuProvider } from '@app/core/individu/individu.provider';

async function send(
  widget: typeof CodeConfirmationComponent | typeof EmailComponent,
  text: string,
  etat: Issue<unknown>['etat'],
  statutEmail = 'A_INTEG',
) {
  const call = vi.fn((..._sent: unknown[]) => ({}));
  const individu = signal({ individuProfilDto: { email: 'a@exemple.fr', statutEmail } });
  TestBed.configureTestingModule({
    providers: [
      {
        provide: IndividuProvider,
        useValue: { individu: individu(), validateOperation: call, changerCoordonnee: call },
      },
      { provide: Envois, useValue: { envoyer: () => Promise.resolve({ etat }), isEnRoute: () => false } },
      {
        provide: Store,
        useValue: { selectSignal: () => individu, selectSnapshot: () => ({ permissions: ['individuEmail.modifier'] }) },
      },
      textesParCle,
    ],
  });
  const fixture = TestBed.createComponent<CodeConfirmationComponent | EmailComponent>(widget);
  if (widget === CodeConfirmationComponent) fixture.componentRef.setInput('confirms', 'email');
  const success = vi.fn();
  fixture.componentInstance.success.subscribe(success);
  await fixture.whenStable();
  const page: HTMLElement = fixture.nativeElement;
  const field = page.querySelector('input')!;
  const submit = async (text: string) => {
    field.value = text;
    field.dispatchEvent(new Event('input'));
    await fixture.whenStable();
    page.querySelector<HTMLElement>('.bouton--fort')!.click();
    await fixture.whenStable();
  };
  await submit(text);
  return {
    fixture,
    individu,
    submit,
    sent: call.mock.calls,
    succeeded: success.mock.calls.length === 1,
    field: field.value,
    waits: !!page.querySelector('.roue'),
    alert: page.querySelector('[role=alert]')?.textContent.trim(),
  };
}

test.each<[Issue<unknown>['etat'], string, boolean, string | undefined]>([
  ['accepte', 'A_INTEG', true, undefined],
  ['refuse', 'A_INTEG', false, 'ui.component.mobile_confirm.validation_error'],
  ['refuse', 'INTEG', false, 'ui.component.mobile_confirm.abandonne'],
  ['inconnu', 'A_INTEG', false, 'ui.component.envoi.sans_reponse'],
])('a code that is %s, of an address that is %s, does not stay in the page', async (etat, statut, succeeded, alert) => {
  expect(await send(CodeConfirmationComponent, ' 1234 ', etat, statut)).toMatchObject({
    sent: [['1234', 'email', 'a@exemple.fr']],
    succeeded,
    field: '',
    waits: false,
    alert,
  });
});

test('what came of another request takes the place of what was said of the last code', async () => {
  const { fixture, alert } = await send(CodeConfirmationComponent, '1234', 'refuse');
  expect(alert).toContain('validation_error');
  fixture.componentRef.setInput('suite', 'garde');
  await fixture.whenStable();
  expect(fixture.nativeElement.querySelector('[role=alert]').textContent.trim()).toBe('garde');
});

test('the address that waited last is the one that a code confirms, whoever has changed it', async () => {
  const { fixture, individu, submit, sent } = await send(CodeConfirmationComponent, '1234', 'refuse');
  for (const [email, statutEmail] of [
    ['b@exemple.fr', 'A_INTEG'],
    ['c@exemple.fr', 'INTEG'],
  ]) {
    individu.set({ individuProfilDto: { email, statutEmail } });
    await fixture.whenStable();
  }
  await submit('5678');
  expect(sent.at(-1)).toEqual(['5678', 'email', 'b@exemple.fr']);
});

test('an address that is saved ends the wait', async () => {
  const { sent, succeeded, waits } = await send(EmailComponent, ' Anne@Exemple.FR ', 'accepte');
  expect({ sent, succeeded, waits }).toEqual({ sent: [['email', 'anne@exemple.fr']], succeeded: true, waits: false });
});
