import { Component, DestroyRef, inject } from '@angular/core';
import { type ActivatedRouteSnapshot } from '@angular/router';
import { CadreFluxComponent } from '@app/shared/flux/cadre-flux.component';
import { getParametre } from '@app/shared/flux/gardes';
import { type Cadre, type Parcours } from '@app/shared/flux/parcours';
import { apresOrdre } from '@app/shared/operation/apres-ordre';
import { tap } from 'rxjs';
import { LettreProvider } from './lettre.provider';

/** Stands around the steps of an answer to a letter. Another letter begins anew. */
@Component({
  selector: 'app-cadre-lettre',
  imports: [CadreFluxComponent],
  template: `@for (id of [lettre.id()]; track id) {
    <app-cadre-flux />
  }`,
})
export class CadreLettreComponent {
  protected readonly provider = inject(LettreProvider);
  protected readonly lettre = this.provider.lettre;

  constructor() {
    // An answer that was taken back: the same letter asks for another. One that was refused may find it changed.
    apresOrdre(() => this.lettre.relire().pipe(tap(() => this.provider.parcours.quitterSiChange())));
    inject(DestroyRef).onDestroy(() => this.lettre.fermer());
  }
}

/** Each letter has its own frame, and its own answers. */
export function getParcoursLettre(): Cadre & { provider: Parcours } {
  const provider = inject(LettreProvider);
  const { lettre, reponse, parcours } = provider;
  return {
    ns: lettre.textes().join(),
    get accueil() {
      return lettre.accueil();
    },
    provider: {
      get flux() {
        return reponse.flux;
      },
      chemin: parcours.chemin,
      load: () => provider.load(),
      messages: provider.messages,
      // The employer's letter can be read at any time.
      isOffert: () => parcours.isOffert() || parcours.chemin.isOuverte(lettre.adresse('lettre')),
    },
  };
}

/** For the route around the steps: the letter is the one in the address. */
export const ouvrirLettre = (route: ActivatedRouteSnapshot) => {
  inject(LettreProvider).reponse.ouvrir(getParametre(route, 'id'));
  return true;
};
