import { Component, computed, inject, signal } from '@angular/core';
import { type Data, RouterOutlet } from '@angular/router';
import { APP_PROVIDER } from '@app/core/app/app.model';
import { SubnavComponent } from '@app/shared/page/subnav.component';
import { LexivoComponent } from '@app/shared/texte';

/** The frame of every page about the saver: its texts, its name, the way back. */
@Component({
  selector: 'app-profil',
  imports: [LexivoComponent, RouterOutlet, SubnavComponent],
  template: `<lexivo ns="profil,journal,quor-core:quor,quor-core:country"
    ><ng-template>
      <main class="page" [class.page--lecture]="!page()['large']">
        @if (titre(); as key) {
          <app-subnav [navInfo]="{ text: { key } }" />
        }
        <router-outlet #outlet="outlet" (activate)="show(outlet.activatedRouteData)" />
      </main> </ng-template
  ></lexivo>`,
  host: { style: 'display: contents' },
})
export class ProfilComponent {
  private readonly app = inject(APP_PROVIDER);

  protected readonly page = signal<Data>({});
  protected readonly titre = computed(() => this.page()['titre'] as string | undefined);

  /** The browser names the page as its heading does, now that the texts are there. */
  protected show(page: Data) {
    this.page.set(page);
    this.app.setNavigationData({ ...page, title: page['titre'] });
  }
}
