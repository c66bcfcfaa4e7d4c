import { inject, Injectable, signal } from '@angular/core';
import { Router } from '@angular/router';
import { firstValueFrom, from, type ObservableInput } from 'rxjs';

/**
 * Who has left is not moved, and nothing opens over the next page: what a press waits for is answered only where the saver
 * still is. For who has left, nothing that follows the `await` runs, not even `finally`: what has to end all the same ends
 * inside what is awaited, and what a component shows of a wait begins anew with `page`, where it shows several pages.
 */
@Injectable({ providedIn: 'root' })
export class Presence {
  private readonly router = inject(Router);
  private url = this.router.url;
  /** The number of the opened page. Another address is another page, also with the same component. */
  readonly page = signal(0);

  constructor() {
    this.router.events.subscribe(() => this.suivre());
  }

  private suivre() {
    if (this.url === this.router.url) return;
    this.url = this.router.url;
    this.page.update((page) => page + 1);
  }

  async attendre<T>(reponse: ObservableInput<T>): Promise<T> {
    // A page that asks while it is being drawn is there before its move has ended.
    this.suivre();
    const page = this.page();
    const promesse = firstValueFrom(from(reponse));
    await promesse.catch(() => undefined);
    return (await this.isQuittee(page)) ? new Promise(() => undefined) : promesse;
  }

  /** For who has to be told. The next page may be long in coming, and the saver may stay here after all. */
  async isQuittee(page: number): Promise<boolean> {
    while (this.router.currentNavigation()) await firstValueFrom(this.router.events);
    return page !== this.page();
  }
}
