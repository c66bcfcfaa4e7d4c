import '@angular/compiler';
import { beforeEach } from 'vitest';

/** Each test begins with nothing stored. */
beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
});

/** A page that is not drawn does not scroll. */
Element.prototype.scrollIntoView ??= () => undefined;
