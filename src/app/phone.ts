import { App } from '@capacitor/app';
import { Capacitor } from '@capacitor/core';
import { Keyboard, KeyboardResize, KeyboardStyle } from '@capacitor/keyboard';
import { oublierFichiers } from './aide/messagerie/fichiers';

/** What the session storage keeps once the link that opened the application has served. */
const SERVI = 'lien-suivi';
/** Milliseconds in which nobody opens a link again: an iPhone may hand over twice the one that starts the application. */
const REDITE = 3_000;

/** Fits the page to the phone it runs on. `open` shows the route of a link that opened the application: then this ends. */
export async function initPhone(open: (route: string) => void) {
  const recents = new Set<string>();
  const follow = (url = '') => {
    const route = url.split('#')[1];
    if (!route?.startsWith('/') || recents.has(url)) return;
    recents.add(url);
    setTimeout(() => recents.delete(url), REDITE);
    open(route);
  };
  const suivreLiens = async () => {
    // The page is loaded anew after a logout, and on the way back from the bank.
    if (!sessionStorage.getItem(SERVI)) {
      sessionStorage.setItem(SERVI, 'true');
      follow((await App.getLaunchUrl())?.url);
    }
    await App.addListener('appUrlOpen', ({ url }) => follow(url));
  };
  const isIos = Capacitor.getPlatform() === 'ios';
  const lien = suivreLiens();
  // Each for itself: not every phone can do all of it.
  void Promise.allSettled([
    oublierFichiers(),
    isIos && Keyboard.setAccessoryBarVisible({ isVisible: false }),
    isIos && Keyboard.setResizeMode({ mode: KeyboardResize.Native }),
    isIos && Keyboard.setScroll({ isDisabled: false }),
    isIos && Keyboard.setStyle({ style: KeyboardStyle.Dark }),
    // Bars that are fixed at the foot would cover the field being filled in.
    Keyboard.addListener('keyboardWillShow', () => document.body.classList.add('clavier-ouvert')),
    Keyboard.addListener('keyboardDidHide', () => document.body.classList.remove('clavier-ouvert')),
  ]);
  await lien.catch(() => undefined);
}
