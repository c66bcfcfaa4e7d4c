import { Injectable } from '@angular/core';

const DELAY = 1200;

/** Speaks the key that was reached last, once the saver stays on it. One voice for all keypads. */
@Injectable({ providedIn: 'root' })
export class KeySound {
  private pending?: ReturnType<typeof setTimeout>;

  play(source: string | undefined) {
    clearTimeout(this.pending);
    if (source) this.pending = setTimeout(() => void new Audio(source).play().catch(() => undefined), DELAY);
  }
}
