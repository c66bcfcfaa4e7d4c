import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { GetTempToken } from '@app/core/security';
import { Store } from '@ngxs/store';
import { expect, test, vi } from 'vitest';
import { Dialogs } from '../dialog/dialogs';
import { EventSSODirective } from './event-sso.directive';
import { AppProvider } from '@app/core/app/app.provider';

@Component({ imports: [EventSSODirective], template: `<p appEventSSO><a>lien</a></p>` })
class Host {}

test.each([
  ['#/operations?x=a%20b', 'inside', '/operations?x=a%20b'],
  ['https://vek.example/#/profil', 'inside', '/profil'],
  ['https://other.example/#/profil', 'outside', 'https://other.example/#/profil'],
  ['https://kiv.example/#/documents', 'sister site', '/documents'],
  ['https://kiv.example#/documents', 'sister site', '/documents'],
  ['tel:0199001001', 'nowhere', undefined],
  ['#more', 'nowhere', undefined],
])('%s opens %s', (href, place, address) => {
  const opened = vi.fn();
  const config = { kivBaseUrl: 'https://kiv.example', hosts: ['vek.example'] };
  const dispatch = (action: object) => opened('sister site', action instanceof GetTempToken && action.payload);
  TestBed.configureTestingModule({
    providers: [
      { provide: Store, useValue: { dispatch, selectSnapshot: () => config } },
      { provide: Router, useValue: { navigateByUrl: (url: string) => opened('inside', url) } },
      { provide: AppProvider, useValue: { navigateExternal: (url: string) => opened('outside', url) } },
      { provide: Dialogs, useValue: {} },
    ],
  });
  const link: HTMLAnchorElement = TestBed.createComponent(Host).nativeElement.querySelector('a');
  link.setAttribute('href', href);
  link.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }));
  expect(opened.mock.calls).toEqual(place === 'nowhere' ? [] : [[place, address]]);
});
