import '@angular/compiler';
import { webcrypto } from 'node:crypto';
import { beforeEach } from 'vitest';
import { avancerHorloge, getAvanceTests } from '../demo-backend/commun/horloge';

// They say the same on every day.
avancerHorloge(getAvanceTests());

/** Each test begins with nothing stored. */
beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
});

/** A page that is not drawn does not scroll. */
Element.prototype.scrollIntoView ??= () => undefined;

/** The window of a test can't hash. */
Object.defineProperty(crypto, 'subtle', { value: webcrypto.subtle });
