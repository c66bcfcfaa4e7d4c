import { App } from '@capacitor/app';
import { Capacitor } from '@capacitor/core';
import { Keyboard, KeyboardResize, KeyboardStyle } from '@capacitor/keyboard';
import { deviceStorage } from '@vek/common';
import { oublierFichiers } from './aide/messagerie/fichiers';
import { hasJeton } from './core/app/jetons';
import { getEmpreinte } from './core/utils/empreinte';

/** What the session storage keeps once the link that opened the application was followed. */
const SUIVI = 'lien-suivi';
/** What the phone keeps of a link whose token has served. */
const SERVI = 'lien-servi';
/** Milliseconds in which nobody opens a link again: an iPhone may hand over twice the one that starts the application. */
const REDITE = 3_000;

const lireLien = async () => (await App.getLaunchUrl())?.url ?? '';

/**
 * Once somebody is logged in, the token of the link that opened the application has served. Android, which ends what rests in
 * the background, gives that link again with each start. One without a token may come in the next mail too, and is followed.
 */
export async function noterLienServi() {
  const url = await lireLien();
  if (hasJeton(url)) await deviceStorage.set(SERVI, await getEmpreinte(url));
}

/** Fits the page to the phone it runs on. `open` shows the route of a link that opened the application: then this ends. */
export async function initPhone(open: (route: string) => void) {
  const recents = new Set<string>();
  const follow = (url: string) => {
    const route = url.split('#')[1];
    if (!route?.startsWith('/') || recents.has(url)) return;
    recents.add(url);
    setTimeout(() => recents.delete(url), REDITE);
    open(route);
  };
  const suivreLiens = async () => {
    // The page is loaded anew after a logout, and on the way back from the bank.
    if (!sessionStorage.getItem(SUIVI)) {
      sessionStorage.setItem(SUIVI, 'true');
      const url = await lireLien();
      if ((await getEmpreinte(url)) !== (await deviceStorage.get(SERVI))) follow(url);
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
