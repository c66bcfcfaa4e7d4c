import { Component, signal } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { beforeEach, expect, test } from 'vitest';
import { suivreTraduction } from './traduction';

@Component({
  template: `@if (isTotal()) {
      Total
    }
    {{ montant() }} € <b>sur {{ reste() }} €</b>
    @for (fonds of liste(); track fonds) {
      {{ fonds }},
    }
    fin`,
})
class MontantComponent {
  readonly isTotal = signal(true);
  readonly montant = signal(0);
  readonly reste = signal(900);
  readonly liste = signal(['A', 'B']);
}

let fixture: ComponentFixture<MontantComponent>;
let page: HTMLElement;
let isSuivi = false;

beforeEach(async () => {
  if (!isSuivi) TestBed.runInInjectionContext(suivreTraduction);
  isSuivi = true;
  fixture = TestBed.createComponent(MontantComponent);
  page = fixture.nativeElement;
  document.body.append(page);
  await fixture.whenStable();
});

const lire = () => page.textContent.replace(/\s+/g, ' ').trim();

const font = (...nodes: (Node | string)[]) => {
  const element = document.createElement('font');
  element.append(...nodes);
  return element;
};

const enAnglais = (text: string) => text.replace('Total', 'Sum').replace('sur', 'of').replace('fin', 'end');

const getTextes = (place: Element) => [...place.childNodes].filter((node) => node instanceof Text);

/** As a browser does it to the page, after its own scripts. */
async function changer(traduire: (place: Element) => void) {
  for (const place of [page, page.querySelector('b')!]) traduire(place);
  await Promise.resolve();
}

function parTexte(place: Element) {
  for (const text of getTextes(place)) {
    place.insertBefore(font(font(enAnglais(text.data))), text);
    text.remove();
  }
}

test.each<[string, (place: Element) => void]>([
  ['each text in its own <font>', parTexte],
  [
    'neighbours in one <font>',
    (place) => {
      for (const text of getTextes(place)) {
        const { previousSibling } = text;
        if (previousSibling instanceof HTMLFontElement) previousSibling.append(enAnglais(text.data));
        else text.before(font(enAnglais(text.data)));
        text.remove();
      }
    },
  ],
  [
    'one text in several',
    (place) => {
      for (const text of getTextes(place))
        text.replaceWith(
          ...enAnglais(text.data)
            .split(/(?= )/)
            .map((mot) => font(mot)),
        );
    },
  ],
  [
    'the same text within a <font>',
    (place) => {
      for (const text of getTextes(place)) {
        const autour = font();
        text.before(autour);
        autour.append(text);
        text.data = enAnglais(text.data);
      }
    },
  ],
  [
    'other texts, and no comments',
    (place) => {
      const avant = [...place.childNodes];
      place.replaceChildren();
      for (const node of avant) {
        if (node instanceof Text) place.append(enAnglais(node.data));
        if (node instanceof Element) place.append(node);
      }
    },
  ],
])('a page that a browser translates goes on: %s', async (_, traduire) => {
  const { isTotal, montant, reste, liste } = fixture.componentInstance;
  await changer(traduire);
  expect(lire()).toBe('Sum 0 € of 900 € A, B, end');
  const suites: [() => void, string][] = [
    [() => montant.set(250), 'Sum 250 € of 900 € A, B, end'],
    [() => reste.set(650), 'Sum 250 € of 650 € A, B, end'],
    [() => liste.set(['B', 'C', 'A']), 'Sum 250 € of 650 € B, C, A, end'],
    [() => isTotal.set(false), '250 € of 650 € B, C, A, end'],
    [() => liste.set([]), '250 € of 650 € end'],
    [() => isTotal.set(true), 'Sum 250 € of 650 € end'],
  ];
  for (const [agir, attendu] of suites) {
    agir();
    await fixture.whenStable();
    await changer(traduire);
    expect(lire()).toBe(attendu);
  }
});

test.each([
  ['its own texts', (text: Text) => text],
  ['copies of them', (text: Text) => new Text(text.data)],
])('who has the original shown again goes on with it, also when the browser puts back %s', async (_, rendre) => {
  const textes = [page, page.querySelector('b')!].flatMap(getTextes);
  await changer(parTexte);
  await changer((place) => {
    for (const traduit of place.querySelectorAll(':scope > font')) traduit.replaceWith(rendre(textes.shift()!));
  });
  expect(lire()).toBe('Total 0 € sur 900 € A, B, fin');
  const { isTotal, montant } = fixture.componentInstance;
  montant.set(250);
  isTotal.set(false);
  await fixture.whenStable();
  expect(lire()).toBe('250 € sur 900 € A, B, fin');
});
