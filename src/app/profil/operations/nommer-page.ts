import { effect, inject, type Signal } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CadrePagesComponent } from '@app/shared/page/cadre-pages.component';
import { type TypeProgramme } from './programmes';

/** Names the page after the payments or withdrawals that it shows, as the menu does, or after the one of them. */
export function nommerPage(type: Signal<TypeProgramme>, nom: 'programmes' | 'programme' = 'programmes') {
  const cadre = inject(CadrePagesComponent);
  const { data } = inject(ActivatedRoute).snapshot;
  effect(() => cadre.page.set({ ...data, titre: `profil#ui.page.profil.main_page.${nom}_${type()}` }));
}
