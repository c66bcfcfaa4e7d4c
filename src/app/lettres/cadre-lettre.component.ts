import { Component, DestroyRef, inject } from '@angular/core';
import { type ActivatedRouteSnapshot } from '@angular/router';
import { CadreFluxComponent } from '@app/shared/flux/cadre-flux.component';
import { getParametre } from '@app/shared/flux/gardes';
import { ANNONCES } from '@app/shared/messages/annonces.component';
import { apresOrdre } from '@app/shared/operation/apres-ordre';
import { tap } from 'rxjs';
import { LettreProvider } from './lettre.provider';

/** Stands around the steps of an answer to a letter. Another letter begins anew. */
@Component({
  selector: 'app-cadre-lettre',
  imports: [CadreFluxComponent],
  providers: [{ provide: ANNONCES, useFactory: () => inject(LettreProvider).messages }],
  template: `@for (id of [lettre.id()]; track id) {
    <app-cadre-flux
      [ns]="lettre.textes().join()"
      [accueil]="lettre.accueil()"
      [flux]="provider.reponse.flux"
      [load]="load"
      [isOffert]="isOffert"
    />
  }`,
})
export class CadreLettreComponent {
  protected readonly provider = inject(LettreProvider);
  protected readonly lettre = this.provider.lettre;
  protected readonly load = () => this.provider.load();
  /** The employer's letter can be read at any time. */
  protected readonly isOffert = () =>
    this.provider.parcours.isOffert() || this.provider.parcours.chemin.isOuverte(this.lettre.adresse('lettre'));

  constructor() {
    // An answer that was taken back: the same letter asks for another. One that was refused may find it changed.
    apresOrdre(() => this.lettre.relire().pipe(tap(() => this.provider.parcours.quitterSiChange())));
    inject(DestroyRef).onDestroy(() => this.lettre.fermer());
  }
}

/** For the route around the steps: the letter is the one in the address. */
export const ouvrirLettre = (route: ActivatedRouteSnapshot) => {
  inject(LettreProvider).reponse.ouvrir(getParametre(route, 'id'));
  return true;
};
