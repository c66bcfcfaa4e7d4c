import { Component, computed, effect, inject, signal } from '@angular/core';
import { ActivatedRoute, type Data, type ResolveFn, RouterOutlet } from '@angular/router';
import { LexivoProvider } from '@vek/texts';
import { ReposComponent } from '../flux/repos.component';
import { LexivoDirective } from '../texte';
import { type NavInfo, SubnavComponent } from './subnav.component';
import { AppProvider } from '@app/core/app/app.provider';

/** For the route of the frame: the texts come while the page's script does. */
export const textes: ResolveFn<void> = ({ data }) =>
  inject(LexivoProvider).loadNamespaces(data['ns'].split(','), () => undefined);

/**
 * The frame of pages that belong together: their texts (`ns` in the data of its route), the way back, and the name of each
 * (`titre`). A page whose name changes while it is open sets `page`.
 */
@Component({
  selector: 'app-cadre-pages',
  imports: [LexivoDirective, ReposComponent, RouterOutlet, SubnavComponent],
  template: `<ng-container *lexivo="ns">
    <main class="page">
      @if (navInfo(); as navInfo) {
        <app-subnav [navInfo]="navInfo" />
      }
      <app-repos><router-outlet #outlet="outlet" (activate)="page.set(outlet.activatedRouteData)" /></app-repos>
    </main>
  </ng-container>`,
  host: { style: 'display: contents' },
})
export class CadrePagesComponent {
  private readonly app = inject(AppProvider);
  protected readonly ns: string = inject(ActivatedRoute).snapshot.data['ns'];

  readonly page = signal<Data>({});
  protected readonly navInfo = computed((): NavInfo | undefined => {
    const { titre } = this.page();
    return titre && { text: { key: titre } };
  });

  constructor() {
    // The texts are there by then.
    effect(() => this.app.titre.set(this.page()['titre'] ?? ''));
  }
}
