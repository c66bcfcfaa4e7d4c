import { type Tirage } from '../../demo-backend/savers/tirage.ts';
import { serrer } from '../jsdom/style.ts';

type Champ = HTMLInputElement | HTMLSelectElement;

const BOUTONS = 'button:not(app-abandon *, app-help-tabs *)';
const FORTS = ':is(.bouton--fort, .boutons > button)';

/** What has opened over the page. */
export const getDessus = () => [...document.querySelectorAll('mat-dialog-container')].at(-1);

/** What can be touched: in what is open over the page, or in the page. */
const trouver = <E extends Element>(selecteur: string) =>
  [...(getDessus() ?? document).querySelectorAll<E>(selecteur)].filter(
    (element) => !element.matches(':disabled, fieldset[disabled] *, [inert] *'),
  );

const getNom = (champ: Champ) => {
  const nom = document.getElementById(champ.getAttribute('aria-labelledby')?.split(' ')[0] ?? '') ?? champ.labels?.[0];
  return serrer(champ.getAttribute('aria-label') ?? nom?.textContent ?? champ.name);
};

const isCoche = (champ: Champ) => (champ as HTMLInputElement).checked;
export const getChamps = () => trouver<Champ>('input:not([type=file]), select, textarea');

/** What is chosen there, as the saver sees it. */
export const lireChoix = () =>
  new Set(
    getChamps()
      .filter((champ) => champ.type !== 'radio' || isCoche(champ))
      .map((champ) => `${getNom(champ)}: ${champ.type === 'checkbox' ? isCoche(champ) : champ.value}`),
  );

const SAISIES: readonly [RegExp, (r: Tirage) => string][] = [
  [/^date/, (r) => `${r.entier(1950, 2026)}-0${r.entier(1, 9)}-1${r.entier(0, 9)}`],
  [/decimal/, (r) => `${r.entier(1, 2000)}`],
  [/email/, (r) => `camille${r.entier(1, 99)}@exemple.fr`],
  [/tel/, (r) => `06123456${r.entier(10, 99)}`],
  [/iban/i, () => 'FR7630006000011234567890189'],
  [/numeric/, (r) => `${r.entier(10_000, 99_999)}`],
  [/^/, (r) => r.un(['Lyon', 'Rue du Port', 'Merci'])],
];

/** Another choice, or another text. */
export function changer(champ: Champ, r: Tirage, code = '') {
  if (/radio|checkbox/.test(champ.type)) return champ.click();
  const genre = `${champ.type} ${champ.getAttribute('inputmode')} ${champ.autocomplete} ${champ.id}`;
  if (champ instanceof HTMLSelectElement) champ.selectedIndex = (champ.selectedIndex + 1) % champ.options.length;
  else champ.value = champ.autocomplete === 'one-time-code' ? code : SAISIES.find(([quoi]) => quoi.test(genre))![1](r);
  for (const quoi of ['input', 'change', 'blur', 'focusout']) champ.dispatchEvent(new Event(quoi, { bubbles: true }));
}

const isVide = (champ: Champ) => {
  if (champ.type === 'checkbox') return champ.required && !isCoche(champ);
  if (champ.type === 'radio') return !getChamps().some((autre) => autre.name === champ.name && isCoche(autre));
  return !champ.value;
};

/** Answers something that has no answer yet, or presses a button: more often the one that leads on. */
export function toucher(r: Tirage, code?: string) {
  const vides = getChamps().filter(isVide);
  if (vides.length && r.parfois(80)) return changer(r.un(vides), r, code);
  const forts = trouver<HTMLElement>(BOUTONS + FORTS);
  r.un(forts.length && r.parfois(60) ? forts : trouver<HTMLElement>(BOUTONS))?.click();
}
