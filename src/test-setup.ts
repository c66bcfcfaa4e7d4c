import '@angular/compiler';
import { beforeEach } from 'vitest';

/** Files that share a worker share its storage. */
beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
});
