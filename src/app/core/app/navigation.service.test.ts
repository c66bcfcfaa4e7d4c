import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { Capacitor } from '@capacitor/core';
import { Store } from '@ngxs/store';
import { LexivoProvider } from '@vek/texts';
import { firstValueFrom, of, Subject } from 'rxjs';
import { ExternalNavigation } from './app.actions';
import { NavigationService } from './navigation.service';
import { ToastService } from './toast.service';

const dispatch = vi.fn();
const oublierEchec = vi.fn();
const dire = vi.fn();

function service(opened: object | null = null) {
  dispatch.mockClear();
  vi.spyOn(window, 'open').mockReturnValue(opened as Window | null);
  TestBed.configureTestingModule({
    providers: [
      { provide: Store, useValue: { dispatch } },
      { provide: ToastService, useValue: { dire, oublierEchec } },
      { provide: LexivoProvider, useValue: { translateText: () => 'Un instant' } },
    ],
  });
  return TestBed.inject(NavigationService);
}

afterEach(() => vi.restoreAllMocks());

const opened = () => ({
  opener: {} as object | null,
  sessionStorage: { clear: vi.fn() },
  document: document.implementation.createHTMLDocument(),
  location: { href: '' },
  close: vi.fn(),
});

test('a window opens in the click, without a way back to the application or its session', () => {
  const target = opened();
  const url$ = new Subject<string>();
  service(target).navigateExternalLater(url$).subscribe();
  expect(window.open).toHaveBeenCalledOnce();
  expect(target.opener).toBeNull();
  expect(target.document.body.textContent).toBe('Un instant');
  expect(target.sessionStorage.clear).toHaveBeenCalledOnce();
  url$.next('https://partner.example/');
  url$.complete();
  expect(target.location.href).toBe('https://partner.example/');
  expect(target.close).not.toHaveBeenCalled();
});

test('where the browser refuses the window, the address is offered once, without the failure before it', () => {
  service().navigateExternal('https://partner.example/');
  expect(oublierEchec).toHaveBeenCalledOnce();
  expect(dispatch).toHaveBeenCalledExactlyOnceWith(new ExternalNavigation('https://partner.example/'));
});

test.each(['javascript:alert(1)', 'data:text/html,x', 'file:///etc/passwd'])('%s is not opened', (url) => {
  const target = opened();
  const url$ = new Subject<string>();
  const failure = vi.fn();
  service(target).navigateExternalLater(url$).subscribe({ error: failure });
  url$.next(url);
  expect(failure).toHaveBeenCalledOnce();
  expect(target.location.href).toBe('');
  expect(target.close).toHaveBeenCalledOnce();
});

test('a phone keeps the one window that it may have', () => {
  const seule = opened();
  const navigation = service(seule);
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true);
  expect(navigation.openWindow()).toBeNull();
  expect(seule.sessionStorage.clear).not.toHaveBeenCalled();
});

test.each([
  // It would leave the page for an empty one.
  ['Mozilla/5.0 (Linux; Android 14; Pixel 7; wv) AppleWebKit/537.36 Version/4.0 Chrome/140.0.0.0 Mobile', 0],
  ['Mozilla/5.0 (Linux; Android 14; Pixel 7) AppleWebKit/537.36 Chrome/140.0.0.0 Mobile', 1],
])('within another application the page stays, and offers the address: %s', (agent, opened) => {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(agent);
  const page = document.body.appendChild(document.createElement('main'));
  service(window).navigateExternal('https://partner.example/');
  expect(window.open).toHaveBeenCalledTimes(opened);
  expect(page.isConnected).toBe(true);
  expect(dispatch).toHaveBeenCalledExactlyOnceWith(new ExternalNavigation('https://partner.example/'));
});

test('a phone that opens no page says so', async () => {
  const navigation = service();
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true);
  vi.spyOn(window, 'open').mockImplementation(() => {
    throw new Error('No browser');
  });
  const page$ = navigation.navigateExternalLater(of('https://partner.example/'));
  await expect(firstValueFrom(page$)).rejects.toThrow('No browser');
});

test('an address that the configuration lacks is told, and opens nothing', () => {
  const target = opened();
  service(target).navigateExternal('');
  expect(dire).toHaveBeenCalledExactlyOnceWith({ message: 'ui.component.fenetre.sans_adresse' });
  expect(target.close).toHaveBeenCalledOnce();
});

test('a page that is drawn once it was opened still knows what it was opened with', async () => {
  const navigation = service();
  await TestBed.inject(Router).navigateByUrl('/', { state: { url: '/versement' } });
  expect(navigation.state['url']).toBe('/versement');
});
