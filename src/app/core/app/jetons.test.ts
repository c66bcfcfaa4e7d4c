import { Location } from '@angular/common';
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router, withRouterConfig } from '@angular/router';
import { expect, test } from 'vitest';
import { oterJetons } from './jetons';

@Component({ template: '' })
class PageComponent {}

test.each([
  ['/connexion?help=true&token=T', '/connexion?help=true'],
  ['/connexion/login-recovery?token=T', '/connexion/login-recovery'],
  ['/connexion/pwd-reset/T', '/connexion/pwd-reset'],
  ['/sso?authToken=T&callbackUrl=L3g%2B&loginClone=12345678', '/sso?callbackUrl=L3g%2B'],
  ['/operations?filtreOp=per', '/operations?filtreOp=per'],
])('%s is %s once it is open, and once it is opened again', async (lien, adresse) => {
  TestBed.configureTestingModule({
    providers: [
      provideRouter(
        [{ path: '**', component: PageComponent }],
        withRouterConfig({ onSameUrlNavigation: 'reload', canceledNavigationResolution: 'computed' }),
      ),
    ],
  });
  const [router, location] = [TestBed.inject(Router), TestBed.inject(Location)];
  oterJetons(router, location);
  for (let fois = 0; fois < 2; fois++) {
    await router.navigateByUrl(lien);
    expect(location.path()).toBe(adresse);
  }
});
