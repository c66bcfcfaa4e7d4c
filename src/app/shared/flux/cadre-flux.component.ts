import { Component, computed, DestroyRef, effect, inject, type OnInit, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router, RouterLink, RouterOutlet } from '@angular/router';
import { AppProvider } from '@app/core/app/app.provider';
import { enHaut, isParRetour } from '@app/core/app/page-quittee';
import { isPreuveReservee } from '@app/core/individu/preuve';
import { AuthState, hasDroit } from '@app/core/security';
import { Store } from '@ngxs/store';
import { HttpCancelService } from '@vek/calls';
import { filter } from 'rxjs';
import { TelephoneComponent } from '../messages/telephone.component';
import { LexivoDirective, TradComponent } from '../texte';
import { getDroit, PARCOURS } from './parcours';

const VERSION = 'ui.component.cadre.version';

/**
 * Stands around the steps of an operation: they open once what they all need is there. Nothing of an operation that was
 * given up is sent with the next one, and each starts from what is held then. One of which nobody knows whether it arrived
 * is kept.
 */
@Component({
  selector: 'app-cadre-flux',
  imports: [LexivoDirective, RouterLink, RouterOutlet, TelephoneComponent, TradComponent],
  template: `<ng-container *lexivo="parcours.ns">
    @if (isReady()) {
      @if (reserve(); as reserve) {
        <p class="message message--attention reserve"><trad [key]="'ui.component.conseiller.' + reserve" /></p>
      }
      <router-outlet (activate)="ouvrirEtape()" />
    } @else {
      <main class="page">
        @if (failed()) {
          <p class="message message--erreur" role="alert">
            <trad [key]="'ui.component.cadre.erreur' + (flux.isEnvoye() ? '_envoye' : '')" />
          </p>
          <button type="button" class="bouton bouton--clair" (click)="charger()">
            <trad key="ui.button.reessayer" />
          </button>
          <app-telephone />
          <a class="bouton bouton--lien" routerLink="/dashboard"><trad key="ui.button.back_dashboard" /></a>
        } @else {
          <div class="attente" style="height: 48px" aria-busy="true"></div>
          <div class="attente" style="height: 240px"></div>
        }
      </main>
    }
  </ng-container>`,
  styles: `
    :host {
      display: flex;
      flex: 1;
      flex-direction: column;
    }
    .reserve {
      justify-content: center;
      border-radius: 0;
    }
  `,
})
export class CadreFluxComponent implements OnInit {
  private readonly app = inject(AppProvider);
  private readonly router = inject(Router);
  private readonly httpCancel = inject(HttpCancelService);
  private readonly destroyRef = inject(DestroyRef);

  protected readonly parcours = inject(PARCOURS);
  private readonly provider = this.parcours.provider;
  protected readonly flux = this.provider.flux;
  private readonly accueil = this.parcours.accueil ?? '';

  private readonly store = inject(Store);
  private readonly session = this.store.selectSnapshot(AuthState.authentication);
  private readonly isPreuveReservee = this.store.selectSignal(isPreuveReservee);
  /** Why an advisor can't send it: the end of its translation key. */
  protected readonly reserve = computed(() => {
    if (!hasDroit(this.session, getDroit(this.provider))) return 'preparer';
    return this.parcours.avecPreuve !== false && this.isPreuveReservee() ? 'preparer_sans_mobile' : '';
  });
  protected readonly isReady = signal(false);
  protected readonly failed = signal(false);
  /** The id of the operation to which the last step belonged. */
  private avant?: string;

  constructor() {
    this.destroyRef.onDestroy(() => {
      this.quitter();
      this.provider.quitter?.();
    });
    effect(() => this.app.isEnSaisie.set(!this.flux.isEnvoye()));
    this.destroyRef.onDestroy(() => this.app.isEnSaisie.set(false));
    // An order of a former version that turns out to be lost can leave again, but not as it was filled in there.
    effect(() => this.isReady() && this.flux.isPerime() && untracked(() => this.preparer()));
    // Data that one step has loaded anew may have closed a choice of the next one.
    this.router.events
      .pipe(
        filter((event) => event instanceof NavigationEnd && this.isReady() && this.hasChoisi()),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.verifier());
  }

  ngOnInit() {
    this.flux.ouvrir();
    void this.preparer();
  }

  private async preparer() {
    const { perdu = VERSION } = this.parcours;
    if (this.flux.isPerime()) await this.revenirAuDebut(this.flux.isPerdu() ? perdu : VERSION);
    // The first step may stand in another frame.
    if (!this.destroyRef.destroyed) this.charger();
  }

  charger() {
    this.isReady.set(false);
    this.failed.set(false);
    const charge$ = this.httpCancel.untilAnswered(() => this.provider.load());
    charge$.pipe(takeUntilDestroyed(this.destroyRef)).subscribe({
      next: async () => {
        await this.verifier();
        this.isReady.set(true);
      },
      error: () => this.failed.set(true),
    });
  }

  /** Starts anew where what was answered is no longer offered. */
  private async verifier() {
    if (this.flux.isEnvoye() || (this.provider.isOffert?.() ?? true)) return;
    await this.revenirAuDebut('ui.component.cadre.change');
    this.isReady.set(true);
  }

  /** From the first step, and says why. */
  private async revenirAuDebut(message: string) {
    const hasChoisi = this.hasChoisi();
    this.isReady.set(false);
    this.flux.recommencer();
    if (hasChoisi) this.app.showSnackBar({ message, opts: { isSort: true } });
    // The parameters in the address of the first step stay.
    if (this.accueil && !this.isAccueil()) await this.router.navigateByUrl(this.accueil, enHaut);
  }

  /**
   * Who follows a link to another page than the home, and comes back, finds the answers again; and so does who goes back to a
   * first step that stands in another frame.
   */
  private quitter() {
    const { flux } = this;
    if (flux.isEnDoute() || (this.isAccueil() && !flux.isAccepte())) return;
    const isAilleurs = !isParRetour(this.router) && this.router.url !== '/dashboard';
    if (isAilleurs && !flux.isAccepte()) flux.laisser();
    else flux.recommencer();
  }

  private hasChoisi() {
    return Object.keys(this.flux.reponses()).length > 0;
  }

  private isAccueil() {
    return this.router.url.split('?')[0] === this.accueil.split('?')[0];
  }

  /** The first step after an order, or after one that was given up, is a new operation. */
  protected ouvrirEtape() {
    this.flux.situer();
    const { avant } = this;
    this.avant = this.flux.id();
    const isFinie = this.flux.isAccepte() || (avant && !this.avant);
    if (!isFinie || !this.isAccueil()) return;
    this.avant = undefined;
    this.flux.recommencer();
    this.flux.ouvrir();
    this.charger();
  }
}
