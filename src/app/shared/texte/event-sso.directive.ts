import { Directive, inject } from '@angular/core';
import { Router } from '@angular/router';
import { ConfigState } from '@app/core/config';
import { GetTempToken, GetTempTokenRolfin } from '@app/core/security';
import { Store } from '@ngxs/store';
import { Dialogs } from '../dialog/dialogs';
import { AppProvider } from '@app/core/app/app.provider';

const withoutSlash = (url?: string) => url?.replace(/\/$/, '');

/**
 * On an element that shows HTML from outside: opens what was clicked, in the application, in the sister site with the
 * saver's session, or outside.
 */
@Directive({ selector: '[appEventSSO]', host: { '(click)': 'open($event)' } })
export class EventSSODirective {
  private readonly app = inject(AppProvider);
  private readonly store = inject(Store);
  private readonly router = inject(Router);
  private readonly dialogs = inject(Dialogs);

  protected open(event: Event) {
    const target = event.target as Element | null;
    const idOp = target?.closest?.('[data-operation]')?.getAttribute('data-operation');
    if (idOp) {
      event.preventDefault();
      this.openBulletin(idOp);
      return;
    }
    const link = target?.closest?.('a');
    const href = link?.getAttribute('href');
    // Phone numbers and mail addresses are the device's own business; a place in the same text is the text's.
    if (!link || !href || /^#(?!\/)/.test(href) || !/^https?:/.test(link.protocol) || /\/(pdf|image)\//.test(link.href))
      return;
    event.preventDefault();
    const [page, route] = link.href.split('#');
    const config = this.store.selectSnapshot(ConfigState.config);
    const isKiv = withoutSlash(page) === withoutSlash(config?.kivBaseUrl);
    // Other sites have routes behind "#" as well.
    const isOurs = link.host === location.host || config?.hosts.includes(link.hostname);
    if (link.href.includes('kb?')) this.openQuestions(new URLSearchParams(route?.split('?')[1]).get('codeArticle'));
    else if (isKiv) this.store.dispatch(new GetTempToken(route));
    else if (link.classList.contains('rolfinsso')) this.store.dispatch(new GetTempTokenRolfin(link.href));
    else if (isOurs && route?.startsWith('/')) this.router.navigateByUrl(route);
    else this.app.navigateExternal(link.href);
  }

  private async openBulletin(idOp: string) {
    this.dialogs.open(
      import('../operation/bo-modifier.component').then((m) => m.BoModifierComponent),
      { data: { idOp } },
    );
  }

  private async openQuestions(topic: string | null) {
    const { FaqDialogComponent } = await import('../messages/questions-frequentes/faq-dialog.component');
    this.dialogs.open(FaqDialogComponent, { data: topic ?? '' });
  }
}
