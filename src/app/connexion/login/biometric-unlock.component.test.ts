import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { AppProvider } from '@app/core/app/app.provider';
import { IdentityService } from '@app/core/biometrie';
import { SecurityService } from '@app/core/security';
import { Store } from '@ngxs/store';
import { of, throwError } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { ConnexionProvider } from '../connexion.provider';
import { BiometricUnlockComponent } from './biometric-unlock.component';

const CAMILLE = '12345678';

test.each([
  ['the saver whom the phone remembers', CAMILLE, CAMILLE, 200, [], 1],
  ['somebody else, whom the vault has not forgotten', '87654321', CAMILLE, 200, ['oublier'], 0],
  ['nobody, since a finger was changed', undefined, CAMILLE, 200, ['oublier'], 0],
  ['the saver whom the phone remembers, once a link has named another', CAMILLE, '80123456', 200, [], 0],
  ['a saver whom the back end refuses', CAMILLE, CAMILLE, 403, ['renew'], 0],
  ['a saver whom the back end knows no more', CAMILLE, CAMILLE, 401, ['renew'], 0],
  ['a saver while the back end is broken', CAMILLE, CAMILLE, 500, ['dit'], 0],
  ['a saver without a connection', CAMILLE, CAMILLE, 0, ['dit'], 0],
  ['a saver whose vault stays locked', CAMILLE, CAMILLE, 'locked', ['dit'], 0],
])('biometrics with the session of %s', async (_, username, nomme, status, demandes, entrees) => {
  const faits: string[] = [];
  const land = vi.fn();
  const identity = {
    oublier: async (raison = 'oublier') => void faits.push(raison),
    unlock: async () => fixture.componentRef.setInput('identifiant', nomme),
    isLocked: async () => status === 'locked',
    titulaire: () => CAMILLE,
    type: () => 'touchid',
    restoreSession: async () => username && { username, token: 't' },
  };
  const authenticateWithBioToken = () => (status === 200 ? of({ token: 'a.b.c' }) : throwError(() => ({ status })));
  TestBed.configureTestingModule({
    providers: [
      {
        provide: Store,
        useValue: { dispatch: () => of(undefined), selectSignal: () => () => true, selectSnapshot: () => undefined },
      },
      { provide: IdentityService, useValue: identity },
      { provide: SecurityService, useValue: { authenticateWithBioToken } },
      { provide: AppProvider, useValue: { loading: signal(false), showSnackBar: () => faits.push('dit') } },
      { provide: ConnexionProvider, useValue: { land } },
    ],
  });
  const fixture = TestBed.createComponent(BiometricUnlockComponent);
  fixture.componentRef.setInput('identifiant', CAMILLE);
  const page = fixture.componentInstance;
  page['available'].set(true);
  // Two taps are one login.
  await Promise.all([page['unlock'](), page['unlock']()]);
  expect(faits).toEqual(demandes);
  expect(land).toHaveBeenCalledTimes(entrees);
});
