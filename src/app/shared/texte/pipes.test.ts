import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideStore } from '@ngxs/store';
import { LexivoState, LexivoProvider } from '@vek/texts';
import { beforeEach, expect, test, vi } from 'vitest';
import { FormatPipe } from './format.pipe';
import { PriceDirective } from './price.directive';
import { ThemeDispositifPipe } from './theme-dispositif.pipe';
import { TradComponent } from './trad.component';

beforeEach(() =>
  TestBed.configureTestingModule({
    providers: [provideStore([LexivoState]), { provide: LexivoProvider, useValue: {} }],
  }),
);

test.each([
  ['PERCO', ['pink', 'per', 'c-per']],
  ['PEE', ['blue', 'peg', 'c-peg']],
  ['CTO', ['gold', 'hes', 'c-hes']],
])('a plan of type %s has the theme %j', (type, expected) => {
  const theme = new ThemeDispositifPipe();
  expect([theme.transform(type, 'color'), theme.transform(type, 'gen'), theme.transform(type)]).toEqual(expected);
});

test('a large price shows the same cents as any other amount', async () => {
  const price = signal<number | null>(2.675);
  @Component({ imports: [PriceDirective], template: `<p appPrice [price]="price()"></p>` })
  class Host {
    readonly price = price;
  }
  const fixture = TestBed.createComponent(Host);
  const shown = async () => {
    await fixture.whenStable();
    return fixture.nativeElement.textContent;
  };
  expect(await shown()).toBe('2,68\u00a0€');
  price.set(48236.17);
  expect(await shown()).toBe('48\u202f236,17\u00a0€');
  // Heard in one piece.
  expect(fixture.nativeElement.querySelector('.sr').dataset.dit).toBe('48\u202f236,17\u00a0€');
  price.set(0);
  expect(await shown()).toBe('0,00\u00a0€');
  price.set(null);
  expect(await shown()).toBe('');
});

test('a name from outside is shown as it is written', async () => {
  const lexivo = { langue: () => 'fr-FR', debug: () => false, translateKey: () => '' };
  TestBed.overrideProvider(LexivoProvider, { useValue: lexivo });
  const fixture = TestBed.createComponent(TradComponent);
  fixture.componentRef.setInput('key', "L'Atelier d'Été & Fils <Lyon>");
  await fixture.whenStable();
  expect(fixture.nativeElement.textContent.trim()).toBe("L'Atelier d'Été & Fils <Lyon>");
});

test.each([
  ['Europe/Paris', '30 décembre 2026'],
  ['Europe/Lisbon', '30 décembre 2026'],
  ['America/Guadeloupe', '30 décembre 2026 (heure de Paris)'],
])('in %s a deadline is told as "%s"', (zone, expected) => {
  vi.stubEnv('TZ', zone);
  const translateText = (_: string, { date }: { date: string }) => `${date} (heure de Paris)`;
  TestBed.overrideProvider(LexivoProvider, { useValue: { translateText } });
  const pipe = TestBed.inject(FormatPipe);
  expect(pipe.transform('2026-12-30', 'date', 'limite')).toBe(expected);
  expect(pipe.transform('2026-12-30', 'date')).toBe('30 décembre 2026');
  vi.unstubAllEnvs();
});
