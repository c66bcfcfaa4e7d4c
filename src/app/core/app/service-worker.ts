import { environment } from '@env';

/** The files that a page names with their hash. */
const FILES = /[\w.-]+-[\w-]{8}\.(?:js|css)/g;
/** Milliseconds after which a worker that does not take over is left alone. On a slow site it needs five seconds. */
const PATIENCE = 6_000;

const change = (worker: ServiceWorker) =>
  new Promise((resolve) => worker.addEventListener('statechange', resolve, { once: true }));

/**
 * Installs the service worker of a site's production build, and tells once when the site holds another version than this
 * page. That one opens after `takeOver`, also where the site is slow by then. Call it when the first screen stands.
 */
export async function followVersions(tellNewVersion: (takeOver: () => Promise<void>) => void): Promise<void> {
  if (!environment.production || environment.name !== 'web') return;
  const registration = await navigator.serviceWorker?.register('vek-worker.js').catch(() => undefined);
  let isTold = false;

  const takeOver = async () => {
    const worker = registration?.waiting;
    if (!worker) return;
    const end = new Promise((resolve) => setTimeout(resolve, PATIENCE));
    worker.postMessage({ type: 'SKIP_WAITING' });
    // Until it is active no page loads.
    await Promise.race([end, change(worker).then(() => change(worker))]);
  };
  const look = async () => {
    if (isTold || document.hidden) return;
    const site = await fetch('./', { cache: 'no-cache' }).catch(() => Response.error());
    const files = site.ok && (await site.text()).match(FILES);
    // A site that does not answer, or another that answers in its place, says nothing of versions.
    if (!files) return;
    if (files.some((file) => !document.querySelector(`[src="${file}"], [href="${file}"]`))) {
      isTold = true;
      // The browser may not have looked for the worker of that version yet.
      await registration?.update().catch(() => undefined);
      if (registration?.installing) await change(registration.installing);
      tellNewVersion(takeOver);
    } else {
      // From now on, this version opens where the site does not answer.
      (registration?.installing ?? registration?.waiting)?.postMessage({ type: 'SKIP_WAITING' });
    }
  };
  document.addEventListener('visibilitychange', look);
  registration?.addEventListener('updatefound', look);
  await look();
}
