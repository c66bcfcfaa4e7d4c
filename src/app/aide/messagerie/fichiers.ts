import { Capacitor } from '@capacitor/core';

/** Hands a file to the saver: among the downloads, or on a phone to the app that is to open it. False where a phone can't. */
export async function enregistrerFichier(contenu: Blob, nom: string): Promise<boolean> {
  const file = new File([contenu], nom, { type: contenu.type });
  if (Capacitor.isNativePlatform()) {
    // Downloads lead nowhere there.
    if (!navigator.canShare?.({ files: [file] })) return false;
    await navigator.share({ files: [file] }).catch((refus: Error) => {
      // The saver has closed the list of apps.
      if (refus.name !== 'AbortError') throw refus;
    });
    return true;
  }
  const href = URL.createObjectURL(file);
  Object.assign(document.createElement('a'), { href, download: nom }).click();
  setTimeout(() => URL.revokeObjectURL(href), 60_000);
  return true;
}
