import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { HandOffService } from '@app/core/security';
import { Store } from '@ngxs/store';
import { NEVER } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { Dialogs } from '../dialog/dialogs';
import { EventSSODirective } from './event-sso.directive';
import { AppProvider } from '@app/core/app/app.provider';

@Component({ imports: [EventSSODirective], template: `<div appEventSSO></div>` })
class Host {}

test.each([
  ['#/operations?x=a%20b', 'inside', '/operations?x=a%20b'],
  ['https://vek.example/#/profil', 'inside', '/profil'],
  ['#/info-utiles/cgu#callback', 'inside', '/info-utiles/cgu#callback'],
  ['https://other.example/#/profil', 'outside', 'https://other.example/#/profil'],
  ['https://kiv.example/#/documents', 'sister site', '/documents'],
  ['https://kiv.example#/documents', 'sister site', '/documents'],
  ['tel:0199001001', 'nowhere', undefined],
  ['#more', 'nowhere', undefined],
])('%s opens %s', (href, place, address) => {
  const { text, opened } = show('<a>lien</a>');
  const link = text.querySelector('a')!;
  link.setAttribute('href', href);
  click(link);
  expect(opened.mock.calls).toEqual(place === 'nowhere' ? [] : [[place, address]]);
});

test('with a key that opens another tab, the click is the browser’s', () => {
  const { text, opened } = show('<a href="https://vek.example/#/profil">lien</a>');
  for (const touche of ['ctrlKey', 'metaKey', 'shiftKey'])
    expect(click(text.querySelector('a')!, { [touche]: true })).toBe(false);
  expect(opened).not.toHaveBeenCalled();
});

test('panels open and close, and a place in the text is shown', () => {
  const { text } = show(`
    <button data-toggle="collapse" data-target="#more">Plus</button> <a href="#more">Voir</a>
    <p id="more" class="collapse"></p>`);
  const [button, link, panel] = ['button', 'a', 'p'].map((name) => text.querySelector(name)!);
  const isOpen = () => [panel.classList.contains('show'), button.getAttribute('aria-expanded')];
  expect(click(button)).toBe(true);
  expect(isOpen()).toEqual([true, 'true']);
  click(button);
  expect(isOpen()).toEqual([false, 'false']);
  panel.scrollIntoView = vi.fn();
  expect(click(link)).toBe(true);
  expect(panel.scrollIntoView).toHaveBeenCalled();
});

test.each(['<a href="#/kb?codeArticle=A1">Question</a>', '<button data-operation="4711">Réponse</button>'])(
  '%s opens a dialog for a saver, and leads a visitor to the login and back',
  async (html) => {
    for (const [isAuthenticated, attendu] of [
      [true, [['dialog']]],
      [
        false,
        [
          ['after the login', '/info-utiles/faq'],
          ['inside', '/connexion'],
        ],
      ],
    ] as const) {
      const { text, opened } = show(html, isAuthenticated);
      click(text.firstElementChild!);
      await vi.waitFor(() => expect(opened.mock.calls).toEqual(attendu), 10_000);
      TestBed.resetTestingModule();
    }
  },
);

function show(html: string, isAuthenticated = true) {
  const opened = vi.fn();
  const config = { kivBaseUrl: 'https://kiv.example', hosts: ['vek.example'] };
  TestBed.configureTestingModule({
    providers: [
      { provide: Store, useValue: { selectSnapshot: () => config } },
      { provide: HandOffService, useValue: { openKiv: (route: string) => opened('sister site', route) } },
      {
        provide: Router,
        useValue: { url: '/info-utiles/faq', events: NEVER, navigateByUrl: (url: string) => opened('inside', url) },
      },
      {
        provide: AppProvider,
        useValue: {
          isAuthenticated,
          navigateExternal: (url: string) => opened('outside', url),
          setRedirectUrl: (url: string) => opened('after the login', url),
        },
      },
      { provide: Dialogs, useValue: { open: async (page: unknown) => (await page) && opened('dialog') } },
    ],
  });
  const text: HTMLElement = TestBed.createComponent(Host).nativeElement.querySelector('div');
  text.innerHTML = html;
  return { text, opened };
}

/** Whether the click was taken from the browser. */
const click = (element: Element, touche: MouseEventInit = {}) =>
  !element.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, ...touche }));
