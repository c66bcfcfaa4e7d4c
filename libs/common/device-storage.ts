import { Capacitor } from '@capacitor/core';

const GROUP = 'vek';

/** Key-value storage of the device: the phone bridge's in the phone app, the browser's own elsewhere. */
export const deviceStorage = {
  async get(key: string): Promise<string | null> {
    if (!Capacitor.isNativePlatform()) return browserStorage((storage) => storage.getItem(`${GROUP}.${key}`));
    return (await (await phoneStorage()).Preferences.get({ key })).value;
  },
  async set(key: string, value: string): Promise<void> {
    if (!Capacitor.isNativePlatform()) browserStorage((storage) => storage.setItem(`${GROUP}.${key}`, value));
    else await (await phoneStorage()).Preferences.set({ key, value });
  },
  async remove(key: string): Promise<void> {
    if (!Capacitor.isNativePlatform()) browserStorage((storage) => storage.removeItem(`${GROUP}.${key}`));
    else await (await phoneStorage()).Preferences.remove({ key });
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

function phoneStorage() {
  configured ??= import('@capacitor/preferences').then(async ({ Preferences }) => {
    await Preferences.configure({ group: GROUP });
    // Keys that an older version of the application kept elsewhere.
    await Preferences.migrate();
    return { Preferences };
  });
  return configured;
}
