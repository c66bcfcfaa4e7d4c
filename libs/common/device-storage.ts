import { Capacitor } from '@capacitor/core';
import type { PreferencesPlugin } from '@capacitor/preferences';

const GROUP = 'vek';

/** Key-value storage of the device: the phone bridge's in the phone app, the browser's own elsewhere. */
export const deviceStorage = {
  async get(key: string): Promise<string | null> {
    if (!Capacitor.isNativePlatform()) return browserStorage((storage) => storage.getItem(`${GROUP}.${key}`));
    return (await phoneStorage((storage) => storage.get({ key })))?.value ?? null;
  },
  async set(key: string, value: string): Promise<void> {
    if (!Capacitor.isNativePlatform()) browserStorage((storage) => storage.setItem(`${GROUP}.${key}`, value));
    else await phoneStorage((storage) => storage.set({ key, value }));
  },
  async remove(key: string): Promise<void> {
    if (!Capacitor.isNativePlatform()) browserStorage((storage) => storage.removeItem(`${GROUP}.${key}`));
    else await phoneStorage((storage) => storage.remove({ key }));
  },
};

/** A browser may refuse its storage (private window, blocked cookies): the application then works without it. */
function browserStorage<T>(use: (storage: Storage) => T): T | null {
  try {
    return use(localStorage);
  } catch {
    return null;
  }
}

/** The plug-in itself must not be awaited: the bridge takes `then` for one of its calls. */
let configured: Promise<Pick<typeof import('@capacitor/preferences'), 'Preferences'>> | undefined;

/** Works without it too where the phone refuses. */
async function phoneStorage<T>(use: (storage: PreferencesPlugin) => Promise<T>): Promise<T | null> {
  configured ??= import('@capacitor/preferences').then(async ({ Preferences }) => {
    await Preferences.configure({ group: GROUP });
    // Keys that an older version of the application kept elsewhere.
    await Preferences.migrate();
    return { Preferences };
  });
  try {
    return await use((await configured).Preferences);
  } catch {
    configured = undefined;
    return null;
  }
}
