/*
 * Serializes the simulated window's live document into standalone HTML and posts it to a drawing
 * service, whose refusal fails the journey.
 */
import { expect, type Page } from '@playwright/test';
import { inject } from 'vitest';
import { PAUSE } from './page.ts';
import { STYLES } from './style.ts';

/**
 * Taken at load, before a `Page` stubs the global one to call the application in-process.
 */
const { fetch } = globalThis;

/** The page as it stands, with what was typed and chosen. */
function photographier(): string {
  const copie = document.documentElement.cloneNode(true) as Element;
  // Serialized markup carries attributes, not live state, so this is written into the copy. Both
  // lists pair by index and must use the same selector.
  const champs = [...document.querySelectorAll<HTMLInputElement>('input, textarea, option')];
  for (const [i, champ] of copie.querySelectorAll('input, textarea, option').entries()) {
    const { value, checked, selected } = champs[i] as HTMLInputElement & HTMLOptionElement;
    if (champ.localName === 'textarea') champ.textContent = value;
    else champ.setAttribute('value', value);
    champ.toggleAttribute('checked', !!checked);
    champ.toggleAttribute('selected', !!selected);
  }
  // Otherwise the drawn copy could run them again.
  for (const script of copie.querySelectorAll('script')) script.remove();
  const styles = document.createElement('style');
  styles.textContent = STYLES;
  // First in the head, so that at equal specificity later component styles still win.
  copie.querySelector('head')!.prepend(styles);
  return `<!doctype html>${copie.outerHTML}`;
}

/** A browser draws the page, and looks at it as in all other journeys. */
const dessiner = (regard: string) => async (page: Page) => {
  await expect(page.getByRole('progressbar')).toHaveCount(0);
  await page.waitForTimeout(PAUSE);
  const { width, height } = page.viewportSize()!;
  const adresse = `${inject('dessinateur')}/${regard}?width=${width}&height=${height}`;
  const reponse = await fetch(adresse, { method: 'POST', body: photographier() });
  // The answer's body becomes the error message.
  if (!reponse.ok) throw new Error(await reponse.text());
};

export const expectReadable = dessiner('expectReadable');
export const expectAccessible = dessiner('expectAccessible');
