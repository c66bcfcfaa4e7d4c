import { Directive, effect, inject, input } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import { commeQuittee } from '@app/core/app/page-quittee';

/** A link back, to a page that is found as it was left: `<a [appRetour]="chemin.retour()">`. */
@Directive({ selector: 'a[appRetour]', hostDirectives: [RouterLink] })
export class RetourDirective {
  /** The address, with all that follows its path. */
  readonly appRetour = input.required<string | undefined>();

  constructor() {
    const lien = inject(RouterLink);
    const router = inject(Router);
    effect(() => {
      const adresse = this.appRetour();
      const page = adresse && router.parseUrl(adresse);
      Object.assign(lien, { ...commeQuittee(`${page}`), routerLink: page });
    });
  }
}
