import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, provideRouter, Router } from '@angular/router';
import { AuthLoginSsoRequest } from '@app/core/security';
import { Store } from '@ngxs/store';
import { LexivoProvider } from '@vek/comp';
import { of, throwError } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { SsoPageComponent } from './sso-page.component';
import { AppProvider } from '@app/core/app/app.provider';

function open(queryParams: object, answer = of(undefined)) {
  const login = vi.fn(() => answer);
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      { provide: ActivatedRoute, useValue: { snapshot: { queryParams } } },
      { provide: AppProvider, useValue: { isAuthenticated: false } },
      { provide: Store, useValue: { dispatch: login } },
      {
        provide: LexivoProvider,
        useValue: { translateKey: (key: string) => key, langue: () => 'fr-FR', debug: () => false },
      },
    ],
  });
  const navigate = vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);
  const fixture = TestBed.createComponent(SsoPageComponent);
  return { login, navigate, fixture };
}

test.each([
  [undefined, '/dashboard'],
  ['', '/dashboard'],
  ['not Base64!', '/dashboard'],
  [btoa('/operations?x=1'), '/operations?x=1'],
  // "+" arrives as a space.
  ['L2ZvbmRzP25vbT1 ', '/fonds?nom=~'],
])('the callback %s leads to %s', (callbackUrl, route) => {
  const { login, navigate } = open({ authToken: 'T', callbackUrl });
  expect(login).toHaveBeenCalledWith(new AuthLoginSsoRequest({ authToken: 'T', loginClone: undefined }));
  expect(navigate).toHaveBeenCalledExactlyOnceWith(route, { replaceUrl: true });
});

test('without a token there is no login', () => {
  const { login, navigate } = open({ callbackUrl: btoa('/profil') });
  expect(login).not.toHaveBeenCalled();
  expect(navigate).toHaveBeenCalledExactlyOnceWith('/');
});

test('a refused token leads to the login page', async () => {
  const { fixture } = open(
    { authToken: 'T' },
    throwError(() => new Error('refused')),
  );
  await fixture.whenStable();
  expect(fixture.nativeElement.querySelector('a').getAttribute('href')).toBe('/connexion');
});
