import { inject, Injectable } from '@angular/core';
import { environment } from '@env';
import { Store } from '@ngxs/store';
import { HttpCancelService } from '@vek/calls';
import { AppSetRedirectUrl } from '../app/app.actions';
import { isOnTheWay } from '../app/app.model';
import { AppState } from '../app/app.state';
import { NavigationService } from '../app/navigation.service';
import { TagService } from '../atinternet';
import { fermerSession, getTempsRestant, isSessionOuverte } from './activite';
import { AuthLoginSuccess, SessionEnded } from './auth.actions';
import { type Authentication } from './auth.model';
import { AuthState } from './auth.state';
import { SecurityService } from './security.service';

/**
 * How a session ends, and makes room for another: always with its page. The application is loaded anew, so that nothing
 * that was loaded, typed or opened for one person is there for the next.
 */
@Injectable({ providedIn: 'root' })
export class SessionService {
  private readonly store = inject(Store);
  private readonly security = inject(SecurityService);
  private readonly navigation = inject(NavigationService);
  private readonly httpCancel = inject(HttpCancelService);
  private readonly tags = inject(TagService);

  /** This page has held a session: the next login needs another. */
  hasEnded = false;
  /** The browser has brought the page back after its session: the tab may be the next saver's. */
  private isPassee = false;

  constructor() {
    // The session may have ended in another tab, now or while the browser kept this page.
    addEventListener('storage', () => this.resume());
    addEventListener('pageshow', ({ persisted }) => (persisted ? this.comeBack() : this.resume()));
  }

  /** `comeBackTo`: the page that was open when the time ran out. */
  async logout(comeBackTo?: string): Promise<void> {
    if (this.isPassee) return;
    await this.end(comeBackTo);
    this.navigation.restart('/connexion?logout=true');
  }

  /**
   * Leaves a session that the back end has ended. After a logout in another tab nobody comes back to the page. `isRefuse`: it has
   * told so in place of taking what was sent.
   */
  expire(url?: string, isRefuse = false) {
    if (this.isPassee) return;
    this.forget(isSessionOuverte() ? url : undefined, isRefuse);
    this.navigation.restart('/connexion');
  }

  /** A new page finds out whose tab it is. */
  private comeBack() {
    if (this.isOuverte()) return;
    this.isPassee = true;
    document.documentElement.hidden = true;
    this.navigation.restart();
  }

  private isOuverte(): boolean {
    return isSessionOuverte() && !(environment.production && getTempsRestant() <= 0);
  }

  /** Goes on with the session of this tab, or hides and leaves the page when the session is over. */
  async resume(): Promise<void> {
    if (!this.store.selectSnapshot(AuthState.token) || this.isOuverte()) return;
    document.documentElement.hidden = true;
    if (isSessionOuverte()) await this.logout(location.hash.slice(1) || '/');
    else this.expire();
  }

  /** Puts another session in the place of the one that is open. */
  async replace(authentication: Authentication, route: string): Promise<void> {
    await this.end();
    this.store.dispatch(new AuthLoginSuccess(authentication));
    this.navigation.restart(route);
  }

  /** Here at once, whatever the back end answers: the call has left with the token by then. */
  async end(comeBackTo?: string) {
    const answered = this.security.logout();
    this.forget(comeBackTo);
    await answered;
  }

  /** Forgets the session and its saver. A person who logs in again comes back to the page. */
  private forget(comeBackTo?: string, isRefuse = false) {
    const login = this.store.selectSnapshot(AuthState.authentication)?.login;
    const wanted = this.store.selectSnapshot(AppState.redirectUrl);
    this.hasEnded = true;
    fermerSession(!!comeBackTo);
    this.httpCancel.endSession();
    this.tags.forgetVisitor();
    this.store.dispatch(new SessionEnded(comeBackTo ? { page: comeBackTo, login, isRefuse } : undefined));
    if (comeBackTo) this.store.dispatch(new AppSetRedirectUrl(isOnTheWay(comeBackTo) ? wanted : comeBackTo, login));
  }
}
