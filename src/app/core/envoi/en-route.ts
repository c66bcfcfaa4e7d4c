import { inject, Injectable, signal } from '@angular/core';
import { Router } from '@angular/router';

export const getPage = ({ url }: Pick<Router, 'url'>) => url.split('?')[0];

/** The pages that wait for what they have sent. Apart from `Envois`, which the first screen does without. */
@Injectable({ providedIn: 'root' })
export class EnRoute {
  private readonly router = inject(Router);
  readonly pages = signal<readonly string[]>([]);

  /** The open page is one of them. */
  isIci() {
    return this.pages().includes(getPage(this.router));
  }
}
