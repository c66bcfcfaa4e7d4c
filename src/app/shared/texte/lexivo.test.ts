import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideStore, Store } from '@ngxs/store';
import { LexivoProvider, LexivoState } from '@vek/texts';
import { API_CONFIG } from '@vek/calls';
import { LexivoDirective, TradComponent, TranslatePipe } from './';

const bundles: Record<string, unknown> = {
  'fr-FR/default': { bonjour: 'Bonjour <b>{{ nom }}</b>', vide: '' },
  'fr-FR/profil': { titre: 'Profil' },
  'fr-FR/marque': { titre: 'Mon profil' },
  'en-GB/default': { bonjour: 'Hello {{ nom }}' },
  'en-GB/profil': { autre: 'Other' },
  'en-GB/marque': { autre: 'Other' },
};

@Component({
  imports: [LexivoDirective, TradComponent, TranslatePipe],
  template: `<p [attr.title]="'bonjour' | translate: { nom: 'A' }">
    <ng-container *lexivo="'profil, marque'">
      <trad [key]="key()" [interpolation]="{ nom: 'A<i>&B' }" [fallback]="fallback()" />
      - <trad key="profil#titre" />
    </ng-container>
  </p>`,
})
class Host {
  readonly key = signal('bonjour');
  readonly fallback = signal<string | string[]>('vide.aussi');
}

async function host() {
  sessionStorage.clear();
  vi.stubGlobal('fetch', async (url: string) => {
    const [lng, ns] = url.split('/').slice(-2);
    const bundle = bundles[`${lng}/${ns}`];
    return Response.json({ [lng]: { [ns]: bundle } }, { status: bundle ? 200 : 404 });
  });
  TestBed.configureTestingModule({
    providers: [
      provideStore([LexivoState]),
      { provide: API_CONFIG, useValue: { url: '', web: true, basicAuth: null } },
      LexivoProvider,
    ],
  });
  await TestBed.inject(LexivoProvider).initiI18NOptions();
  const fixture = TestBed.createComponent(Host);
  const shown = async (text: string) => {
    await vi.waitFor(async () => {
      await fixture.whenStable();
      expect(fixture.nativeElement.textContent.replace(/\s+/g, ' ').trim()).toBe(text);
    });
  };
  return { fixture, shown };
}

test('shows the texts once they are loaded, values escaped', async () => {
  const { fixture, shown } = await host();
  await shown('Bonjour A<i>&B - Profil');
  expect(fixture.nativeElement.querySelector('i')).toBeNull();
  expect(fixture.nativeElement.querySelector('b')).not.toBeNull();
});

test('follows the language and the key; a key without text shows itself', async () => {
  const { fixture, shown } = await host();
  await TestBed.inject(LexivoProvider).changeLanguage('en-GB');
  expect(TestBed.inject(Store).selectSnapshot(LexivoState.activeLng)).toBe('en-GB');
  await shown('Hello A<i>&B - titre');
  expect(fixture.nativeElement.querySelector('p').title).toBe('Hello A');
  fixture.componentInstance.key.set('inconnu');
  await shown('vide.aussi - titre');
  fixture.componentInstance.fallback.set(['vide.aussi', 'bonjour']);
  await shown('Hello A<i>&B - titre');
  fixture.componentInstance.fallback.set('vide.aussi');
  TestBed.inject(Store).reset({ LexivoState: { ...TestBed.inject(Store).snapshot().LexivoState, display: true } });
  await fixture.whenStable();
  expect(fixture.nativeElement.querySelectorAll('.key_error')).toHaveLength(2);
});

test('a name from outside in place of a key is shown as it is', async () => {
  const { fixture, shown } = await host();
  fixture.componentInstance.key.set('');
  for (const name of ['Fonds $t(bonjour)', 'A & {{ nom }} <i>', 'Fonds#1#<i>a</i>', 'Fonds#<i>$t(bonjour)']) {
    fixture.componentInstance.fallback.set(name);
    fixture.componentInstance.key.set('inconnu');
    await shown(`${name} - Profil`);
  }
});

test('a language that cannot be loaded changes nothing', async () => {
  const { shown } = await host();
  await expect(TestBed.inject(LexivoProvider).changeLanguage('de-DE')).rejects.toThrow();
  expect(TestBed.inject(Store).selectSnapshot(LexivoState.activeLng)).toBe('fr-FR');
  await shown('Bonjour A<i>&B - Profil');
});

test('plain texts do not show escaped values', async () => {
  await host();
  expect(TestBed.inject(TranslatePipe).transform('bonjour', { nom: "l'ami" })).toBe("Bonjour <b>l'ami</b>");
});
