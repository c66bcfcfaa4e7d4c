import { Directive, ElementRef, inject } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { isOnTheWay } from '@app/core/app/app.model';
import { ConfigState } from '@app/core/config';
import { HandOffService } from '@app/core/security';
import { Store } from '@ngxs/store';
import { filter, take } from 'rxjs';
import { Dialogs } from '../dialog/dialogs';
import { AppProvider } from '@app/core/app/app.provider';

const withoutSlash = (url?: string) => url?.replace(/\/$/, '');

/**
 * On an element that shows HTML from outside: opens what was clicked, in the application, in the sister site with the
 * saver's session, or outside. Panels of the text (`data-toggle="collapse"`, which names the panel's id) open and close,
 * and links to a place in it lead there.
 */
@Directive({ selector: '[appEventSSO]', host: { '(click)': 'open($event)' } })
export class EventSSODirective {
  private readonly app = inject(AppProvider);
  private readonly store = inject(Store);
  private readonly handOff = inject(HandOffService);
  private readonly router = inject(Router);
  private readonly dialogs = inject(Dialogs);
  private readonly text = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  protected open(event: MouseEvent) {
    // What lies further inside may have opened it already, and the browser opens another tab or window.
    if (event.defaultPrevented || event.ctrlKey || event.metaKey || event.shiftKey) return;
    const target = event.target as Element | null;
    const idOp = target?.closest?.('[data-operation]')?.getAttribute('data-operation');
    if (idOp) {
      event.preventDefault();
      this.openBulletin(idOp);
      return;
    }
    const control = target?.closest?.('a, [data-toggle="collapse"]');
    const place = control?.getAttribute('data-target') ?? control?.getAttribute('href');
    if (control && place && /^#(?!\/)/.test(place)) {
      event.preventDefault();
      this.openPlace(control, place.slice(1));
      return;
    }
    const link = target?.closest?.('a');
    // Phone numbers and mail addresses are the device's own business.
    if (!link?.getAttribute('href') || !/^https?:/.test(link.protocol) || /\/(pdf|image)\//.test(link.href)) return;
    event.preventDefault();
    const page = link.href.split('#', 1)[0];
    // It may name a place on its page, after a second "#".
    const route = link.hash.slice(1);
    const config = this.store.selectSnapshot(ConfigState.config);
    const isKiv = withoutSlash(page) === withoutSlash(config?.kivBaseUrl);
    // Other sites have routes behind "#" as well.
    const isOurs = link.host === location.host || config?.hosts.includes(link.hostname);
    if (link.href.includes('kb?')) this.openQuestions(new URLSearchParams(route.split('?')[1]).get('codeArticle'));
    else if (isKiv) this.handOff.openKiv(route);
    else if (link.classList.contains('rolfinsso')) this.handOff.openPartner(link.href);
    else if (isOurs && route.startsWith('/')) this.router.navigateByUrl(route);
    else this.app.navigateExternal(link.href);
  }

  private openPlace(control: Element, id: string) {
    const place = id && this.text.querySelector(`[id="${CSS.escape(id)}"], [name="${CSS.escape(id)}"]`);
    if (!place) return;
    if (control.matches('[data-toggle="collapse"]')) {
      const isOpen = control.getAttribute('aria-expanded') !== 'true';
      control.setAttribute('aria-expanded', String(isOpen));
      place.classList.toggle('show', isOpen);
    } else {
      place.scrollIntoView();
    }
  }

  private openBulletin(idOp: string) {
    if (!this.app.isAuthenticated) return this.seConnecter(() => this.openBulletin(idOp));
    this.dialogs.open(
      import('../operation/bo-modifier.component').then((m) => m.BoModifierComponent),
      { data: { idOp } },
    );
  }

  private openQuestions(topic: string | null) {
    if (!this.app.isAuthenticated) return this.seConnecter(() => this.openQuestions(topic));
    this.dialogs.open(
      import('../messages/questions-frequentes/faq-dialog.component').then((m) => m.FaqDialogComponent),
      { data: topic ?? '' },
    );
  }

  /** What opens only for a saver leads a visitor to the login, then back to this page, and opens there. */
  private seConnecter(ouvrir: () => void) {
    const page = this.router.url;
    this.app.setRedirectUrl(page);
    this.router.navigateByUrl('/connexion');
    this.router.events
      .pipe(
        filter((event) => event instanceof NavigationEnd && !isOnTheWay(event.urlAfterRedirects)),
        take(1),
      )
      .subscribe(() => {
        if (this.router.url === page && this.app.isAuthenticated) ouvrir();
      });
  }
}
