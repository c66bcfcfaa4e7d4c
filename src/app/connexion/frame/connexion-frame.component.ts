import { NgTemplateOutlet } from '@angular/common';
import { Component, contentChild, inject, TemplateRef } from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import { LexivoDirective } from '@app/shared/texte';
import { TraficComponent } from '@app/shared/page/trafic.component';
import { LiensUtilesComponent } from '@app/shared/page/liens-utiles.component';
import { ConfigState } from '@app/core/config';
import { Store } from '@ngxs/store';
import { LexivoProvider } from '@vek/texts';
import { filter, fromEvent, skip } from 'rxjs';
import { ConnexionProvider } from '../connexion.provider';

/** The frame of the login pages. Without a configuration it says that the service is not available. */
@Component({
  selector: 'app-connexion-frame',
  imports: [LexivoDirective, LiensUtilesComponent, NgTemplateOutlet, TraficComponent],
  template: `
    <ng-container *lexivo="'default,connexion'">
      <main class="page page--etroite">
        @if (isUnavailable()) {
          @if (infoTrafic(); as info) {
            <app-trafic [info]="info" />
          }
          <div class="message message--attention" role="alert">
            <span>
              Service indisponible. Veuillez vous reconnecter ultérieurement<br />
              <span lang="en">Services are unavailable, please try again later.</span>
            </span>
            <button type="button" class="bouton bouton--clair" (click)="reload()">Réessayer / Try again</button>
          </div>
        } @else {
          <ng-container [ngTemplateOutlet]="page()" />
        }
      </main>
      <app-liens-utiles />
    </ng-container>
  `,
  styles: `
    :host {
      display: flex;
      flex: 1;
      flex-direction: column;
    }
  `,
})
export class ConnexionFrameComponent {
  protected readonly page = contentChild.required(TemplateRef);
  protected readonly isUnavailable = inject(Store).selectSignal(ConfigState.hasFailed);

  private readonly provider = inject(ConnexionProvider);
  protected readonly infoTrafic = this.provider.infoTrafic;

  constructor() {
    if (this.infoTrafic() === undefined) this.provider.loadInfoTrafic();
    // The notice about the service speaks the language of the page.
    toObservable(inject(LexivoProvider).langue)
      .pipe(skip(1), takeUntilDestroyed())
      .subscribe(() => this.provider.loadInfoTrafic());
    fromEvent(document, 'visibilitychange')
      .pipe(
        filter(() => !document.hidden),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.provider.renouveler());
  }

  protected reload() {
    location.reload();
  }
}
