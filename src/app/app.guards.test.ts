import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { expect, test, vi } from 'vitest';
import { isOnboarded } from './app.guards';
import { AppProvider } from './core/app/app.provider';
import { OnboardingProvider } from './onboarding/onboarding.provider';

@Component({ template: '' })
class PageComponent {}

test('a page that was given up for the next one is not the one to come back to', async () => {
  let repondre: (isOnboarding: boolean) => void = () => undefined;
  const lente = new Promise<boolean>((resolve) => (repondre = resolve));
  const isOnboarding = vi.fn(async () => false).mockReturnValueOnce(lente);
  const setRedirectUrl = vi.fn();
  const pages = ['journal', 'accueil'].map((path) => ({ path, component: PageComponent }));
  TestBed.configureTestingModule({
    providers: [
      provideRouter([{ path: '', canActivateChild: [isOnboarded], children: pages }]),
      { provide: AppProvider, useValue: { setRedirectUrl } },
      { provide: OnboardingProvider, useValue: { isOnboarding } },
    ],
  });
  const router = TestBed.inject(Router);
  router.navigateByUrl('/journal');
  await vi.waitFor(() => expect(isOnboarding).toHaveBeenCalled());
  await router.navigateByUrl('/accueil');
  repondre(true);
  await lente;
  expect(setRedirectUrl).not.toHaveBeenCalled();
});
