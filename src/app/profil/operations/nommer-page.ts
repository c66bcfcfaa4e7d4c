import { effect, inject, type Signal } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CadrePagesComponent } from '@app/shared/page/cadre-pages.component';
import { type TypeProgramme } from './programmes';

/**
 * Names the page after the payments or withdrawals that it shows, as the menu does. It may be opened from the end of an
 * order: its way back leads up, never into another one.
 */
export function nommerPage(type: Signal<TypeProgramme>, isDetail = false) {
  const cadre = inject(CadrePagesComponent);
  const { data } = inject(ActivatedRoute).snapshot;
  effect(() =>
    cadre.page.set({
      ...data,
      titre: `profil#ui.page.profil.main_page.programmes_${type()}`,
      ...(isDetail ? { backLink: '/profil/operations', backParams: { type: type() } } : { backLink: '/profil' }),
    }),
  );
}
