import { Directive, effect, inject, input } from '@angular/core';
import { Router, RouterLink, type UrlTree } from '@angular/router';
import { commeQuittee } from '@app/core/app/page-quittee';

/** A link back, to a page that is found as it was left: `<a [appRetour]="chemin.retour()">`. */
@Directive({ selector: 'a[appRetour]', hostDirectives: [RouterLink] })
export class RetourDirective {
  readonly appRetour = input.required<string | UrlTree | undefined>();

  constructor() {
    const lien = inject(RouterLink);
    const router = inject(Router);
    effect(() => {
      const page = `${this.appRetour() ?? ''}`;
      // The link itself would take what follows "?" for a part of the path.
      Object.assign(lien, { ...commeQuittee(page), routerLink: page ? router.parseUrl(page) : undefined });
    });
  }
}
