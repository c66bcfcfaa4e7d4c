import { Location } from '@angular/common';
import { type HttpErrorResponse } from '@angular/common/http';
import { Component, DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, type Params, Router, RouterLink } from '@angular/router';
import {
  type Authentication,
  AuthLoginSuccess,
  AuthState,
  isMemeCompte,
  SecurityService,
  SessionService,
} from '@app/core/security';
import { isOnTheWay } from '@app/core/app/app.model';
import { SpinnerComponent } from '@app/shared/page/spinner.component';
import { TradComponent } from '@app/shared/texte';
import { Store } from '@ngxs/store';
import { LexivoProvider } from '@vek/texts';
import { catchError, EMPTY, exhaustMap, map, type Observable, startWith, Subject, switchMap } from 'rxjs';

/** A session that another site's link opens, and where it leads. */
interface Entree {
  session: Authentication;
  route: string;
}

/**
 * Opens a session for a saver whom another site sends, and leads to the route that the site asked for. An account that is
 * open already stays open until its saver agrees.
 */
@Component({
  selector: 'app-sso-page',
  imports: [RouterLink, SpinnerComponent, TradComponent],
  template: `
    <main class="page page--etroite">
      @if (autre(); as entree) {
        <h1><trad key="ui.page.sso.autre.titre" /></h1>
        <p>
          <trad key="ui.page.sso.autre.texte" [interpolation]="{ ouvert: nom(ouvert()!), lien: nom(entree.session) }" />
        </p>
        <button type="button" class="bouton bouton--fort" (click)="rester()">
          <trad key="ui.page.sso.autre.rester" [interpolation]="{ compte: nom(ouvert()!) }" />
        </button>
        <button type="button" class="bouton bouton--clair" (click)="changer(entree)">
          <trad key="ui.page.sso.autre.changer" [interpolation]="{ compte: nom(entree.session) }" />
        </button>
      } @else if (echec(); as echec) {
        @let compte = ouvert();
        @let suite = echec === 'refus' ? 'fort' : 'clair';
        <h1><trad key="ui.page.sso.title" /></h1>
        @if (echec === 'panne') {
          <p role="alert"><trad key="ui.page.sso.sans_reponse" /></p>
          <button type="button" class="bouton bouton--fort" (click)="essais.next()">
            <trad key="ui.button.reessayer" />
          </button>
        } @else if (compte) {
          <p role="alert"><trad key="ui.page.sso.sans_effet" [interpolation]="{ compte: nom(compte) }" /></p>
        } @else {
          <p role="alert"><trad key="ui.page.sso.failed" /></p>
        }
        @if (compte) {
          <button type="button" [class]="'bouton bouton--' + suite" (click)="rester()">
            <trad key="ui.page.sso.autre.rester" [interpolation]="{ compte: nom(compte) }" />
          </button>
        } @else {
          <a [class]="'bouton bouton--' + suite" routerLink="/connexion"><trad key="ui.page.sso.login" /></a>
        }
      } @else {
        <h1>Connecting...</h1>
        <app-spinner />
      }
    </main>
  `,
})
export class SsoPageComponent {
  private readonly router = inject(Router);
  private readonly location = inject(Location);
  private readonly store = inject(Store);
  private readonly lexivo = inject(LexivoProvider);
  private readonly security = inject(SecurityService);
  private readonly sessions = inject(SessionService);

  /** The link was followed from a page of the application. */
  private readonly isSuite = this.router.navigated;
  protected readonly ouvert = this.store.selectSignal(AuthState.authentication);
  /** Only a refusal says that the link is worth nothing. */
  protected readonly echec = signal<'refus' | 'panne' | undefined>(undefined);
  protected readonly essais = new Subject<void>();
  /** The link opens another account than the one that is open. */
  protected readonly autre = signal<Entree | undefined>(undefined);

  constructor() {
    // A phone may follow a second link while this page is open.
    inject(ActivatedRoute)
      .queryParams.pipe(
        switchMap((params) =>
          this.essais.pipe(
            startWith(undefined),
            // The token serves once: the second click of two would find it refused.
            exhaustMap(() => this.entrer(params)),
          ),
        ),
        takeUntilDestroyed(),
      )
      .subscribe((entree) => this.ouvrir(entree));
    inject(DestroyRef).onDestroy(() => this.refuser());
  }

  private entrer({ authToken, callbackUrl = '', loginClone }: Params): Observable<Entree> {
    const route = decodeRoute(callbackUrl);
    this.refuser();
    this.echec.set(undefined);
    if (!authToken) {
      this.router.navigateByUrl(this.ouvert() ? route : '/', { replaceUrl: true });
      return EMPTY;
    }
    return this.security.getSsoLoginFromAuthToken({ authToken, loginClone }).pipe(
      map((session) => ({ session, route })),
      catchError((failure: HttpErrorResponse) => {
        this.echec.set(failure.status === 403 ? 'refus' : 'panne');
        return EMPTY;
      }),
    );
  }

  private ouvrir(entree: Entree) {
    const ouvert = this.ouvert();
    if (!ouvert) {
      this.store.dispatch(new AuthLoginSuccess(entree.session));
      this.router.navigateByUrl(entree.route, { replaceUrl: true });
    } else if (isMemeCompte(ouvert, entree.session)) {
      this.changer(entree);
    } else {
      this.autre.set(entree);
    }
  }

  protected changer({ session, route }: Entree) {
    this.autre.set(undefined);
    this.sessions.replace(session, route);
  }

  protected rester() {
    if (this.isSuite) this.location.back();
    else this.router.navigateByUrl('/dashboard', { replaceUrl: true });
  }

  /** The session that a link offered, and nobody took. */
  private refuser() {
    const entree = this.autre();
    if (entree) this.security.refuseSession(entree.session);
    this.autre.set(undefined);
  }

  protected nom({ login, agentCloneur }: Authentication): string {
    return agentCloneur ? this.lexivo.translateKey('ui.page.sso.autre.conseiller', { login }) : login;
  }
}

/**
 * Reads a page address of another site. These put Base64 into the address as it is, so that its "+" arrives as a space.
 * Pages of the login are refused: the saver is logged in.
 */
function decodeRoute(callbackUrl: string): string {
  try {
    const route = Location.stripTrailingSlash(atob(callbackUrl.replaceAll(' ', '+')));
    return route && !isOnTheWay(route) ? route : '/dashboard';
  } catch {
    return '/dashboard';
  }
}
