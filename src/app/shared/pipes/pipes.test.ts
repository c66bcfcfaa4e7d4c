import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideStore } from '@ngxs/store';
import { LEXIVO_PROVIDER, LexivoState } from '@vek/comp';
import { beforeEach, expect, test } from 'vitest';
import { PriceDirective } from '../directives/price.directive';
import { GroupByPipe } from './group-by.pipe';
import { NoSpaceAndSpecCharPipe } from './no-space-and-spec-char.pipe';
import { OrderByPipe } from './order-by.pipe';
import { SumPipe } from './sum.pipe';
import { ThemeDispositifPipe } from './theme-dispositif.pipe';
import { ThemeMaterialPipe } from './theme-material.pipe';

beforeEach(() =>
  TestBed.configureTestingModule({
    providers: [provideStore([LexivoState]), ThemeMaterialPipe, { provide: LEXIVO_PROVIDER, useValue: {} }],
  }),
);

test.each([
  ['PERCO', ['pink', 'per', 'c-per', 'accent']],
  ['PEE', ['blue', 'peg', 'c-peg', 'primary']],
  ['CTO', ['gold', 'hes', 'c-hes', 'warn']],
])('a plan of type %s has the theme %j', (type, expected) => {
  const theme = TestBed.inject(ThemeDispositifPipe);
  const material = TestBed.inject(ThemeMaterialPipe);
  const color = theme.transform(type, 'color');
  expect([color, theme.transform(type, 'gen'), theme.transform(type), material.transform(type)]).toEqual(expected);
  expect(material.transform(color, 'color')).toBe(material.transform(type));
});

test.each([
  [[10, 9, 100], true, [9, 10, 100]],
  [['b', 'A', 'c'], true, ['A', 'b', 'c']],
  [['b', 'A', 'c'], false, ['c', 'b', 'A']],
  [['x', '10'], true, ['10', 'x']],
])('%j ordered (ascending: %s) is %j', (values, ascending, expected) => {
  const list = Object.freeze(values.map((n) => ({ n })));
  expect(new OrderByPipe().transform(list, 'n', ascending).map(({ n }) => n)).toEqual(expected);
});

test('groups, sums and keys', () => {
  const list = [
    { c: 'B', n: 10 },
    { c: 'A', n: '2.5' },
    { c: 'B', n: null },
    { c: 'A', n: 'abc' },
  ];
  expect(new GroupByPipe().transform(list, 'c')?.map(({ key, value }) => [key, value.length])).toEqual([
    ['B', 2],
    ['A', 2],
  ]);
  expect(new GroupByPipe().transform(null, 'length' as never)).toBeNull();
  expect(new SumPipe().transform(list, 'n')).toBe(12.5);
  expect(new SumPipe().transform([0.1, 0.2])).toBe(0.3);
  expect(new NoSpaceAndSpecCharPipe().transform('Prudent & Équilibré')).toBe('PrudentEquilibre');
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
  price.set(0);
  expect(await shown()).toBe('0,00\u00a0€');
  price.set(null);
  expect(await shown()).toBe('');
});
