import { Component, DestroyRef, inject, signal } from '@angular/core';
import { Router, RouterLink, RouterOutlet } from '@angular/router';
import { ClearArbitrage } from '@app/core/arbitrage';
import { MessagesService } from '@app/shared/messages/messages.service';
import { LexivoComponent, TradComponent } from '@app/shared/texte';
import { Store } from '@ngxs/store';
import { ARBITRAGE_PROVIDER } from './arbitrage.provider';

/** Stands around the steps of a switch: they open once what they all need is there. */
@Component({
  selector: 'app-arbitrage',
  imports: [LexivoComponent, RouterLink, RouterOutlet, TradComponent],
  template: `<lexivo ns="arbitrage"
    ><ng-template>
      @if (isReady()) {
        <router-outlet (activate)="refresh()" />
      } @else {
        <main class="page">
          @if (failed()) {
            <p class="message message--erreur" role="alert"><trad key="arbitrage#ui.page.arbitrage.erreur" /></p>
            <button type="button" class="bouton bouton--clair" (click)="load()">
              <trad key="ui.button.reessayer" />
            </button>
            <a class="bouton bouton--lien" routerLink="/dashboard"><trad key="ui.button.back_dashboard" /></a>
          } @else {
            <div class="attente" style="height: 48px" aria-busy="true"></div>
            <div class="attente" style="height: 240px"></div>
          }
        </main>
      }
    </ng-template>
  </lexivo>`,
  styles: `
    :host,
    lexivo {
      display: flex;
      flex: 1;
      flex-direction: column;
    }
  `,
})
export class ArbitrageComponent {
  private readonly provider = inject(ARBITRAGE_PROVIDER);
  private readonly store = inject(Store);
  private readonly router = inject(Router);
  private readonly messagesService = inject(MessagesService);
  protected readonly isReady = signal(false);
  protected readonly failed = signal(false);

  constructor() {
    this.load();
    // Nothing of a switch that was left is sent with the next one.
    inject(DestroyRef).onDestroy(() => this.store.dispatch(new ClearArbitrage()));
  }

  /** Once an order has left, the next switch starts from what is held then. */
  protected refresh() {
    if (this.provider.isCleared()) this.load();
  }

  protected load() {
    this.isReady.set(false);
    this.failed.set(false);
    this.provider.load().subscribe({
      next: async () => {
        // After a reload, what was chosen may no longer be offered.
        if (this.provider.reponses().source && !this.provider.ligneSource()) {
          this.provider.repondre({ depart: undefined });
          await this.router.navigateByUrl('/arbitrage');
        }
        this.isReady.set(true);
        const popin = this.provider.messages()?.popin[0];
        if (popin) this.messagesService.showPopin(popin);
      },
      error: () => this.failed.set(true),
    });
  }
}
