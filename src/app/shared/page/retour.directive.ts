import { Directive, effect, inject, input } from '@angular/core';
import { RouterLink, type UrlTree } from '@angular/router';
import { commeQuittee } from '@app/core/app/page-quittee';

/** A link back, to a page that is found as it was left: `<a [appRetour]="chemin.retour()">`. */
@Directive({ selector: 'a[appRetour]', hostDirectives: [RouterLink] })
export class RetourDirective {
  readonly appRetour = input.required<string | UrlTree | undefined>();

  constructor() {
    const lien = inject(RouterLink);
    effect(() => {
      const page = this.appRetour();
      Object.assign(lien, { ...commeQuittee(`${page}`), routerLink: page });
    });
  }
}
