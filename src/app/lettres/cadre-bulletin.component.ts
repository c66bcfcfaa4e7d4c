import { Component, DestroyRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { type ActivatedRouteSnapshot } from '@angular/router';
import { OperationsChangees } from '@app/core/operation';
import { Actions, ofActionDispatched } from '@ngxs/store';
import { catchError, EMPTY, switchMap } from 'rxjs';
import { HttpCancelService } from '@vek/calls';
import { CadreFluxComponent } from '@app/shared/flux/cadre-flux.component';
import { getParametre } from '@app/shared/flux/gardes';
import { BulletinProvider } from './bulletin.provider';

/** Stands around the steps of an answer to a letter. Another letter begins anew. */
@Component({
  selector: 'app-cadre-bulletin',
  imports: [CadreFluxComponent],
  template: `@for (id of [provider.id()]; track id) {
    <app-cadre-flux
      [ns]="provider.textes().join()"
      [accueil]="provider.accueil()"
      [flux]="provider.flux"
      [charger]="charger"
      [isOffert]="isOffert"
    />
  }`,
})
export class CadreBulletinComponent {
  protected readonly provider = inject(BulletinProvider);
  protected readonly charger = () => this.provider.load();
  /** The employer's letter can be read at any time. */
  protected readonly isOffert = () =>
    this.provider.isOffert() || this.provider.chemin.isOuverte(this.provider.adresse('lettre'));

  constructor() {
    const httpCancel = inject(HttpCancelService);
    // An answer that was taken back: the same letter asks for another. One that was refused may find it changed.
    inject(Actions)
      .pipe(
        ofActionDispatched(OperationsChangees),
        switchMap(() => httpCancel.untilAnswered(() => this.provider.loadLettre()).pipe(catchError(() => EMPTY))),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.provider.quitterSiChange());
    inject(DestroyRef).onDestroy(() => this.provider.fermer());
  }
}

/** For the route around the steps: the letter is the one in the address. */
export const ouvrirBulletin = (route: ActivatedRouteSnapshot) => {
  inject(BulletinProvider).ouvrir(getParametre(route, 'id'));
  return true;
};
