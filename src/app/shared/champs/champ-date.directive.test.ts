import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, test } from 'vitest';
import { textesParCle } from '../texte/lexivo.testing';
import { ChampDateDirective } from './champ-date.directive';

@Component({
  imports: [ChampDateDirective],
  template: `
    <input type="date" max="2027-03-10" [(appDate)]="jour" />
    <input type="date" autocomplete="bday" max="2027-03-10" [(appDate)]="jour" />
    <input type="date" [(appDate)]="jour" />
  `,
})
class PageComponent {
  readonly jour = signal('');
}

const [EVENEMENT, NAISSANCE, VALIDITE] = [0, 1, 2];

test.each([
  ['an event', EVENEMENT, '0026-12-13', '2026-12-13'],
  ['an event of next month', EVENEMENT, '0027-04-01', '2027-04-01'],
  ['a retirement long ago', EVENEMENT, '0098-04-01', '1998-04-01'],
  ['a retirement to come', EVENEMENT, '0041-04-01', '2041-04-01'],
  ['a birth', NAISSANCE, '0080-02-29', '1980-02-29'],
  ['a birth long ago', NAISSANCE, '0031-04-01', '1931-04-01'],
  ['a birth almost a hundred years ago', NAISSANCE, '0027-04-01', '1927-04-01'],
  ['a birth this year', NAISSANCE, '0027-02-01', '2027-02-01'],
  ['a paper that is valid for long', VALIDITE, '0060-04-01', '2060-04-01'],
  ['"20", which may be on the way to "2026"', EVENEMENT, '0020-04-01', '2020-04-01', '0020-04-01'],
  ['"00", which browsers take for the year 1', NAISSANCE, '0001-04-01', '0001-04-01'],
  ['a whole year', EVENEMENT, '2026-04-01', '2026-04-01'],
])(
  '%s: its year counts as it is typed, and stands there once the field is left',
  async (_, i, tape, lu, avant = lu) => {
    TestBed.configureTestingModule({ providers: [textesParCle] });
    const fixture = TestBed.createComponent(PageComponent);
    document.body.append(fixture.nativeElement);
    await fixture.whenStable();
    const { jour } = fixture.componentInstance;
    const champ = fixture.nativeElement.querySelectorAll('input')[i] as HTMLInputElement;
    champ.focus();
    champ.value = tape;
    champ.dispatchEvent(new Event('input'));
    await fixture.whenStable();
    expect([jour(), champ.value]).toEqual([avant, tape]);
    champ.blur();
    expect([jour(), champ.value]).toEqual([lu, lu]);
  },
);
