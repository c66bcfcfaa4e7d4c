import { environment } from '@env';

const workers = 'serviceWorker' in navigator ? navigator.serviceWorker : undefined;

/**
 * Installs the service worker of a site's production build. Call it when the first screen stands.
 * `offerUpdate` is called when a new version is ready, with the function that reloads the page into it.
 */
export async function registerServiceWorker(offerUpdate: (update: () => void) => void): Promise<void> {
  if (!workers || !environment.production || environment.name !== 'web') return;
  const registration = await workers.register('vek-worker.js');

  const update = () => {
    // Another tab may have brought the new version in already.
    if (!registration.waiting) return location.reload();
    workers.addEventListener('controllerchange', () => location.reload(), { once: true });
    registration.waiting.postMessage({ type: 'SKIP_WAITING' });
  };
  // The first worker of a browser replaces nothing, though it may control the page before it is active.
  const offer = () => registration.active && registration.waiting && offerUpdate(update);

  offer();
  registration.addEventListener('updatefound', () => registration.installing?.addEventListener('statechange', offer));
}
