import { Capacitor } from '@capacitor/core';
import { readAsDataUrl } from '@vek/calls';

/** Hands a file to the saver: among the downloads, or on a phone to the app that is to open it. False where a phone can't. */
export async function enregistrerFichier(contenu: Blob, nom: string): Promise<boolean> {
  // Downloads lead nowhere there.
  if (Capacitor.isNativePlatform()) return remettre(contenu, nom);
  const href = URL.createObjectURL(contenu);
  Object.assign(document.createElement('a'), { href, download: nom }).click();
  setTimeout(() => URL.revokeObjectURL(href), 60_000);
  return true;
}

const DOSSIER = 'documents';

async function remettre(contenu: Blob, nom: string): Promise<boolean> {
  if (!Capacitor.isPluginAvailable('Share')) return false;
  const [{ Directory, Filesystem }, { Share }] = await Promise.all([
    import('@capacitor/filesystem'),
    import('@capacitor/share'),
  ]);
  const { uri } = await Filesystem.writeFile({
    path: `${DOSSIER}/${nom.replace(/[\\/]/g, '_')}`,
    data: (await readAsDataUrl(contenu)).split(',')[1],
    directory: Directory.Cache,
    recursive: true,
  });
  await Share.share({ files: [uri] }).catch((refus: Error) => {
    // The saver has closed the list of apps.
    if (!refus.message.includes('cancel')) throw refus;
  });
  return true;
}

/** The other app may read a file long after it was handed over: those of a session go when the next page starts. */
export async function oublierFichiers(): Promise<void> {
  const { Directory, Filesystem } = await import('@capacitor/filesystem');
  await Filesystem.rmdir({ path: DOSSIER, directory: Directory.Cache, recursive: true });
}
