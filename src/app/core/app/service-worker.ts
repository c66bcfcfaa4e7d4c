import { environment } from '@env';

/** The files that a page names with their hash. */
const FILES = /[\w.-]+-[\w-]{8}\.(?:js|css)/g;

/**
 * Installs the service worker of a site's production build, and tells once when the site holds another version than this
 * page. Call it when the first screen stands.
 */
export async function followVersions(tellNewVersion: () => void): Promise<void> {
  if (!environment.production || environment.name !== 'web') return;
  const registration = await navigator.serviceWorker?.register('vek-worker.js').catch(() => undefined);
  let isTold = false;

  const look = async () => {
    if (isTold || document.hidden) return;
    const site = await fetch('./', { cache: 'no-cache' }).catch(() => Response.error());
    const files = site.ok && (await site.text()).match(FILES);
    // A site that does not answer, or another that answers in its place, says nothing of versions.
    if (!files) return;
    if (files.some((file) => !document.querySelector(`[src="${file}"], [href="${file}"]`))) {
      isTold = true;
      tellNewVersion();
    } else {
      // From now on, this version opens where the site does not answer.
      (registration?.installing ?? registration?.waiting)?.postMessage({ type: 'SKIP_WAITING' });
    }
  };
  document.addEventListener('visibilitychange', look);
  registration?.addEventListener('updatefound', look);
  await look();
}
