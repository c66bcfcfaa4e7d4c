import { type Tirage } from '../../demo-backend/savers/tirage.ts';
import { serrer } from '../jsdom/style.ts';

type Champ = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

const isLibre = (element: Element) => !element.matches(':disabled, fieldset[disabled] *, [inert] *');
const trouver = <E extends Element>(racine: Element, selecteur: string) =>
  [...racine.querySelectorAll<E>(selecteur)].filter(isLibre);

const getNom = (champ: Champ) => {
  const [label] = champ.labels ?? [];
  const lieu = document.getElementById(champ.getAttribute('aria-labelledby')?.split(' ')[0] ?? '');
  return serrer(champ.getAttribute('aria-label') ?? (lieu ?? label)?.textContent ?? champ.name);
};
const isCoche = (champ: Champ): champ is HTMLInputElement => /radio|checkbox/.test(champ.type);

/** What is chosen there, as the saver sees it. */
export const lireChamp = (champ: Champ) =>
  `${getNom(champ)}: ${isCoche(champ) ? champ.checked : champ.value.replace(/,00$/, '')}`;

/** What opens over all others, or the page. */
export const getDevant = () =>
  [...document.querySelectorAll('mat-dialog-container')].at(-1) ?? document.querySelector('app-etape, main') ?? document.body;

export const getChamps = (racine = getDevant()) =>
  trouver<Champ>(racine, 'input:not([type=file], [type=hidden]), select, textarea');

const SAISIES: readonly [RegExp, (r: Tirage) => string][] = [
  [/^date/, (r) => `${r.entier(1950, 2026)}-0${r.entier(1, 9)}-1${r.entier(0, 9)}`],
  [/decimal/, (r) => String(r.euros(1, 2000)).replace('.', ',')],
  [/email/, (r) => `camille${r.entier(1, 99)}@exemple.fr`],
  [/tel/, (r) => `06123456${r.entier(10, 99)}`],
  [/iban/i, () => 'FR7630006000011234567890189'],
  [/numeric/, (r) => `${r.entier(10_000, 99_999)}`],
  [/^/, (r) => r.un(['Lyon', 'Rue du Port', 'Merci'])],
];

/** Another choice, or another text. */
export function changer(champ: Champ, r: Tirage, code?: string) {
  if (isCoche(champ)) return champ.click();
  const genre = `${champ.type} ${champ.inputMode ?? champ.getAttribute('inputmode')} ${champ.autocomplete} ${champ.id}`;
  if (champ instanceof HTMLSelectElement) champ.selectedIndex = (champ.selectedIndex + 1) % champ.options.length;
  else champ.value = code ?? SAISIES.find(([quoi]) => quoi.test(genre))![1](r);
  for (const quoi of ['input', 'change', 'blur', 'focusout']) champ.dispatchEvent(new Event(quoi, { bubbles: true }));
}

/** Answers by chance what is asked there, and has no answer yet. */
export function remplir(racine: Element, r: Tirage, code?: string) {
  const champs = getChamps(racine);
  for (const nom of new Set(champs.flatMap((champ) => (champ.type === 'radio' ? champ.name : [])))) {
    const groupe = champs.filter((champ) => champ.type === 'radio' && champ.name === nom) as HTMLInputElement[];
    if (!groupe.some(({ checked }) => checked) || r.parfois(20)) r.un(groupe).click();
  }
  for (const champ of champs) {
    if (champ.type === 'radio') continue;
    if (champ.id === 'code') changer(champ, r, code);
    else if (champ.type === 'checkbox' ? !(champ as HTMLInputElement).checked && (champ.required || r.parfois(30)) : !champ.value || r.parfois(20))
      changer(champ, r);
  }
}

/** A button by chance: more often the one that leads on. */
export function presser(racine: Element, r: Tirage) {
  const boutons = trouver<HTMLButtonElement>(racine, 'button:not(app-abandon *, app-subnav *, app-help-tabs *)');
  const forts = boutons.filter((bouton) => bouton.matches('.bouton--fort, .pied > button'));
  const bouton = forts.length && r.parfois(60) ? r.un(forts) : r.un(boutons);
  bouton?.click();
  return bouton && serrer(bouton.textContent);
}
