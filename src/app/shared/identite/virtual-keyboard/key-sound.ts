import { Injectable, signal } from '@angular/core';

/** Milliseconds after which a key speaks. */
export const ATTENTE = 1200;

/** Speaks the key that was reached last, once the saver stays on it. One voice for all keypads. */
@Injectable({ providedIn: 'root' })
export class KeySound {
  /** The saver wants to hear the digits, on the next keypad too. */
  readonly isVoulu = signal(false);
  /** Nothing can be heard. */
  readonly isMuet = signal(false);
  private pending?: ReturnType<typeof setTimeout>;
  /** An iPhone lets only that one speak later on which a press has loaded. */
  private readonly voix = new Audio();

  /** Called in the press itself. */
  preparer() {
    this.voix.load();
  }

  play(source: string | undefined) {
    clearTimeout(this.pending);
    if (source) this.pending = setTimeout(() => this.speak(source), ATTENTE);
  }

  private speak(source: string) {
    this.voix.src = source;
    this.voix.play().then(
      () => this.isMuet.set(false),
      () => this.isMuet.set(true),
    );
  }
}
