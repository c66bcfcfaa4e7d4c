import { TestBed } from '@angular/core/testing';
import { provideStore, Store } from '@ngxs/store';
import { API_CONFIG } from '@vek/calls';
import { flattenNS, LexivoProvider } from './lexivo.provider';
import { LexivoState } from './lexivo.state';

/** What a filter on the way answers. */
const PAGE = '<!doctype html><h1>Not found</h1>';
/** Texts of the back end, by language and namespace: null does not exist, any other fails. */
let texts: Record<string, Record<string, unknown> | null>;
let requests: { address: string; headers: Record<string, string> }[];

beforeEach(() => {
  sessionStorage.clear();
  localStorage.clear();
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  requests = [];
  texts = { 'fr-FR/default': { oui: 'Oui' }, 'fr-FR/profil': { nom: 'Nom' }, 'en-GB/default': { oui: 'Yes' } };
  vi.stubGlobal('fetch', async (address: string, { headers }: { headers: Record<string, string> }) => {
    requests.push({ address, headers });
    const [lng, ns] = address.split('/').slice(-2);
    const bundle = texts[`${lng}/${ns}`];
    if (bundle === undefined) return new Response(PAGE, { status: 404 });
    return Response.json({ [lng]: { [ns]: bundle } }, { status: bundle ? 200 : 404 });
  });
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

function lexivo(config = {}) {
  TestBed.resetTestingModule().configureTestingModule({
    providers: [
      provideStore([LexivoState]),
      { provide: API_CONFIG, useValue: { url: '', web: true, basicAuth: null, ...config } },
      LexivoProvider,
    ],
  });
  return TestBed.inject(LexivoProvider);
}

const load = (provider: LexivoProvider, ns: string) =>
  new Promise<unknown>((resolve) => provider.loadNamespaces([ns], resolve));

test.each([
  ['en-GB', 'en-GB'],
  ['de-DE', 'fr-FR'],
  [null, 'fr-FR'],
])('the language kept on the device, %s, starts %s', async (stored, started) => {
  if (stored) localStorage.setItem('vek.langue', stored);
  expect(await lexivo().initiI18NOptions()).toBe(started);
  expect(requests.map(({ address }) => address)).toEqual([`/public/translations/${started}/default`]);
});

test('a name without a text is told by what was given for it', async () => {
  const provider = lexivo();
  await provider.initiI18NOptions();
  expect(provider.translateKey('operation.INT_2026', { defaultValue: 'Intéressement' })).toBe('Intéressement');
  expect(provider.translateKey('operation.INT_2026')).toBe('operation.INT_2026');
});

test('the words of one employer are given back', async () => {
  texts['fr-FR/LAC'] = { nom: 'Nom au Lac', autre: 'Autre' };
  const provider = lexivo();
  await provider.initiI18NOptions();
  await load(provider, 'profil');
  await load(provider, 'LAC');
  const rendre = provider.surcharger('profil', 'LAC');
  expect(['nom', 'autre'].map((nom) => provider.translateKey(`profil#${nom}`))).toEqual(['Nom au Lac', 'Autre']);
  rendre();
  expect(['nom', 'autre'].map((nom) => provider.translateKey(`profil#${nom}`))).toEqual(['Nom', 'autre']);
});

test('without its first texts the application does not start', async () => {
  texts = {};
  await expect(lexivo().initiI18NOptions()).rejects.toThrow();
});

test('a chosen language whose texts are missing leaves the first one, and can come back', async () => {
  localStorage.setItem('vek.langue', 'en-GB');
  const { 'en-GB/default': english, ...french } = texts;
  texts = french;
  const provider = lexivo();
  expect(await provider.initiI18NOptions()).toBe('fr-FR');
  expect(provider.translateKey('oui')).toBe('Oui');
  texts = { ...french, 'en-GB/default': english };
  expect(await lexivo().initiI18NOptions()).toBe('en-GB');
});

test('credentials travel in the header, never in the address', async () => {
  await lexivo({ url: 'https://ana:secret@vek.example', basicAuth: 'ana:secret' }).initiI18NOptions();
  expect(requests[0].address).toBe('https://vek.example/public/translations/fr-FR/default');
  expect(requests[0].headers['Authorization']).toBe(`Basic ${btoa('ana:secret')}`);
});

test.each([
  [59, 1],
  [61, 2],
])('after %s minutes a reload of the tab has asked %s time(s)', async (minutes, asked) => {
  vi.useFakeTimers({ toFake: ['Date'] });
  await lexivo().initiI18NOptions();
  vi.setSystemTime(Date.now() + minutes * 60_000);
  await lexivo().initiI18NOptions();
  expect(requests).toHaveLength(asked);
});

test('a screen whose texts are there does not wait for those of another', async () => {
  texts['fr-FR/LAC'] = { nom: 'Lac' };
  const provider = lexivo();
  await provider.initiI18NOptions();
  const { fetch } = globalThis;
  let answer = () => undefined as void;
  const late = new Promise<void>((resolve) => (answer = resolve));
  vi.stubGlobal('fetch', async (address: string, init: RequestInit) => {
    if (address.endsWith('/LAC')) await late;
    return fetch(address, init);
  });
  const lac = load(provider, 'LAC');
  expect(await load(provider, 'profil')).toBeUndefined();
  expect(provider.translateKey('profil#nom')).toBe('Nom');
  answer();
  expect(await lac).toBeUndefined();
  expect(provider.translateKey('LAC#nom')).toBe('Lac');
});

test('texts that a moving train misses for a second come by themselves', async () => {
  const provider = lexivo();
  await provider.initiI18NOptions();
  const { 'fr-FR/profil': profil } = texts;
  delete texts['fr-FR/profil'];
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const isMissing = load(provider, 'profil');
  await vi.advanceTimersByTimeAsync(999);
  texts['fr-FR/profil'] = profil;
  await vi.advanceTimersByTimeAsync(1_001);
  expect(await isMissing).toBeUndefined();
});

test('texts that could not be loaded are asked for again by the next screen', async () => {
  const provider = lexivo();
  await provider.initiI18NOptions();
  const { 'fr-FR/profil': profil, ...others } = texts;
  texts = others;
  expect(await load(provider, 'profil')).toBeTruthy();
  texts = { ...others, 'fr-FR/profil': profil };
  await load(provider, 'profil');
  expect(provider.translateKey('profil#nom')).toBe('Nom');
});

test('texts that do not exist are asked for once', async () => {
  texts['fr-FR/LAC'] = null;
  const provider = lexivo();
  await provider.initiI18NOptions();
  requests = [];
  await load(provider, 'LAC');
  expect(await load(provider, 'LAC')).toBeTruthy();
  await load(provider, 'profil');
  expect(requests.map(({ address }) => address.split('/').pop())).toEqual(['LAC', 'profil']);
});

test('a language that lacks a part of the texts is refused, and can be chosen once it is there', async () => {
  const provider = lexivo();
  await provider.initiI18NOptions();
  await load(provider, 'profil');
  const store = TestBed.inject(Store);
  const choose = () => provider.changeLanguage('en-GB');

  await expect(choose()).rejects.toThrow();
  expect(store.selectSnapshot(LexivoState.activeLng)).toBe('fr-FR');
  expect(provider.translateKey('oui')).toBe('Oui');

  texts['en-GB/profil'] = { nom: 'Name' };
  await choose();
  expect(store.selectSnapshot(LexivoState.languageCode)).toBe('en');
  expect(provider.translateKey('profil#nom')).toBe('Name');
});

test('a page that opens while the language changes speaks the new one', async () => {
  texts['en-GB/profil'] = { nom: 'Name' };
  const provider = lexivo();
  await provider.initiI18NOptions();
  const chosen = provider.changeLanguage('en-GB');
  await load(provider, 'profil');
  await chosen;
  expect(provider.translateKey('profil#nom')).toBe('Name');
});

test('a bundle as a flat record', () => {
  expect(flattenNS({ a: { b: 'x', vide: {} }, c: 'y', liste: ['z'], rien: null })).toEqual({
    'a.b': 'x',
    c: 'y',
    'liste.0': 'z',
    rien: null,
  });
});
