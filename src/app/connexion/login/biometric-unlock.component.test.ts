import { TestBed } from '@angular/core/testing';
import { AppProvider } from '@app/core/app/app.provider';
import { IdentityService } from '@app/core/biometrie';
import { AuthenticateWithBioTokenRequest, ClearBioTokenRequest } from '@app/core/security/auth.actions';
import { Store } from '@ngxs/store';
import { of } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { ConnexionProvider } from '../connexion.provider';
import { BiometricUnlockComponent } from './biometric-unlock.component';

test.each([
  ['the saver whom the phone remembers', '12345678', '12345678', [AuthenticateWithBioTokenRequest]],
  ['somebody else, whom the vault has not forgotten', '87654321', '12345678', [ClearBioTokenRequest]],
  ['nobody, since a finger was changed', undefined, '12345678', [ClearBioTokenRequest]],
  ['the saver whom the phone remembers, once a link has named another', '12345678', '80123456', []],
])('biometrics with the session of %s', async (_, username, nomme, demandes) => {
  const dispatch = vi.fn((_action: object) => of(undefined));
  const identity = {
    unlock: async () => fixture.componentRef.setInput('identifiant', nomme),
    isLocked: async () => false,
    restoreSession: async () => username && { username, token: 't' },
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: Store, useValue: { dispatch, selectSignal: () => () => true, selectSnapshot: () => undefined } },
      { provide: IdentityService, useValue: identity },
      { provide: AppProvider, useValue: { setLoading: () => of(undefined) } },
      { provide: ConnexionProvider, useValue: {} },
    ],
  });
  const fixture = TestBed.createComponent(BiometricUnlockComponent);
  fixture.componentRef.setInput('identifiant', '12345678');
  const page = fixture.componentInstance;
  page['available'].set(true);
  page['stored'].set('12345678');
  await page['unlock']();
  expect(dispatch.mock.calls).toEqual(demandes.map((demande) => [expect.any(demande)]));
});
