/*
 * Checks IdentityService in two surroundings: a plain browser, where no session can be kept, and a
 * phone, played by a fake vault registered as a Capacitor plug-in. The start helper builds the
 * service with a fixed login, a fixed token and the texts a test gives it. The last test follows a
 * token from the security service to the vault's login and the message shown.
 */
import { TestBed } from '@angular/core/testing';
import { registerPlugin } from '@capacitor/core';
import { Store } from '@ngxs/store';
import { LexivoProvider } from '@vek/texts';
import { firstValueFrom, of } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { ToastService } from '../app/toast.service';
import { SecurityService } from '../security/security.service';
import { IdentityService } from './identity.service';

const dire = vi.fn();

function start(texts: Record<string, string> = {}) {
  // A key that the test didn't give comes back undefined, which lets a test see the fallback text.
  const loadKey = (_ns: string, key: string) => texts[key];
  TestBed.configureTestingModule({
    providers: [
      { provide: LexivoProvider, useValue: { loadKey } },
      {
        provide: Store,
        useValue: { selectSignal: () => () => ({ login: '12345678' }), selectSnapshot: () => undefined },
      },
      { provide: SecurityService, useValue: { getBioToken: () => of({ token: 'bio' }) } },
      { provide: ToastService, useValue: { dire } },
    ],
  });
  return TestBed.inject(IdentityService);
}

test('a browser keeps no token and offers no biometrics', async () => {
  const identity = start();
  await expect(identity.login({ username: '12345678', token: 'bio' })).rejects.toThrow();
  expect(await identity.hasStoredSession()).toBe(false);
  // Nothing kept must read as undefined, not as an empty session, so that a caller can tell the
  // two apart.
  expect(await identity.restoreSession()).toBeUndefined();
  expect(await identity.isBiometricsAvailable()).toBe(false);
  expect(localStorage).toHaveLength(0);
});

test('a phone opens its vault by biometrics, with a prompt in the language of the saver', async () => {
  const vault = {
    configure: vi.fn(async () => undefined),
    unlock: vi.fn(async () => undefined),
    getBiometricType: vi.fn(async () => ({ type: 'TouchID' })),
    getSession: async () => ({ username: '12345678', token: 'bio' }),
  };
  // Registered before start builds the service. Capacitor keeps the first registration of a name
  // and only warns at another.
  registerPlugin('BiometricVault', { web: () => vault });
  vi.spyOn(console, 'warn').mockReturnValue();
  const identity = start({ 'connexion.bio.title': 'Log in' });
  await identity.ready();
  expect(vault.configure, 'whoever finds the phone a moment later needs the finger').toHaveBeenCalledWith(
    expect.objectContaining({ lockAfterBackgrounded: 5_000 }),
  );
  // Only the title was given to start, so it is used as is, while the description falls back to
  // the French text.
  await identity.unlock();
  expect(vault.unlock).toHaveBeenCalledWith({
    title: 'Log in',
    description: "Merci d'utiliser le capteur biométrique afin de vérifier votre identité",
  });
  // Left is what the device reports, right the key of the texts to show. Both names for a face
  // share one key, and an iris, which has no texts of its own, takes those of the finger.
  for (const [type, texts] of [
    ['TouchID', 'touchid'],
    ['FaceID', 'faceid'],
    ['Face', 'faceid'],
    ['Fingerprint', 'touchid'],
    ['Iris', 'touchid'],
    ['None', 'none'],
  ]) {
    // Answers one call only; after that the mock reports TouchID again.
    vault.getBiometricType.mockResolvedValueOnce({ type });
    expect(await identity.getBiometricType()).toBe(texts);
  }
  expect(await identity.restoreSession()).toEqual({ username: '12345678', token: 'bio' });
});

test('a token of its own is kept for the saver who is logged in', async () => {
  const identity = start();
  // Replaced because the real login rejects where there is no vault, as the first test shows.
  const login = vi.spyOn(identity, 'login').mockResolvedValue();
  vi.spyOn(identity, 'getBiometricType').mockResolvedValue('touchid');
  // Nothing need happen before a subscription, so the test subscribes and waits for the first
  // value before it looks at the calls.
  await firstValueFrom(identity.garder());
  expect(login).toHaveBeenCalledWith({ username: '12345678', token: 'bio' });
  // The type of biometrics is part of the text's key, so 'touchid' from the mock above ends up in
  // the message.
  expect(dire).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ message: 'default#ui.token.touchid.saved' }));
});
