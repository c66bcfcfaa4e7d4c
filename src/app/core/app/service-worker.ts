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
  // The first worker of a browser replaces nothing.
  const offer = () => workers.controller && registration.waiting && offerUpdate(update);

  offer();
  registration.addEventListener('updatefound', () => registration.installing?.addEventListener('statechange', offer));
}

/** Shows a notification if the saver allows it. */
export async function showNotification(title: string, options?: NotificationOptions): Promise<void> {
  if (!workers || !('Notification' in window)) return;
  const permission = await Notification.requestPermission();
  if (permission === 'denied') console.log('SW: User denied notifications...Damn!');
  if (permission !== 'granted') return;
  console.log('SW: User granted notifications...Good!');
  const registration = await workers.ready;
  await registration.showNotification(title, {
    icon: '/assets/icons/check.svg',
    tag: 'installation-success',
    ...{ vibrate: [200, 100, 200, 100, 200, 100, 200] },
    ...options,
  });
}
