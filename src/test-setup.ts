import '@angular/compiler';
import { beforeEach } from 'vitest';

/** Files that share a worker share its storage. */
beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
});

/** A page that is not drawn does not scroll. */
Element.prototype.scrollIntoView ??= () => undefined;
