import { Component, computed, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { type CanDeactivateFn, NavigationEnd, Router } from '@angular/router';
import { filter, skip } from 'rxjs';
import { TransfertChoixComponent } from './choix.component';
import { TransfertDocumentsComponent } from './documents.component';
import { TransfertSyntheseComponent } from './synthese.component';
import { TransfertEntrantProvider } from './transfert-entrant.provider';

/** The step that the saver has reached: all of them have one address. */
@Component({
  selector: 'app-demande-transfert-etapes',
  imports: [TransfertChoixComponent, TransfertDocumentsComponent, TransfertSyntheseComponent],
  template: `@if (provider.flux.isAccepte()) {
      <app-demande-transfert-synthese />
    } @else if (isDocuments()) {
      <app-demande-transfert-upload-files />
    } @else {
      <app-demande-transfert-accueil />
    }`,
})
export class TransfertEtapesComponent {
  protected readonly provider = inject(TransfertEntrantProvider);
  protected readonly isDocuments = computed(() => {
    const { etape } = this.provider.reponses();
    // What was chosen may no longer be offered.
    return this.provider.flux.isEnvoye() || (etape === 'documents' && !!this.provider.base());
  });

  constructor() {
    const router = inject(Router);
    // The link back leads to the same address. The way here may still have to end.
    router.events
      .pipe(
        filter((event) => event instanceof NavigationEnd),
        skip(router.currentNavigation() ? 1 : 0),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.reculer());
  }

  /** To the first question, from the papers. */
  reculer(): boolean {
    if (this.provider.flux.isEnvoye() || !this.isDocuments()) return false;
    this.provider.flux.repondre({ etape: 'choix' });
    return true;
  }
}

/** The browser's Back leads to the first question before it leaves. */
export const reculerDabord: CanDeactivateFn<TransfertEtapesComponent> = (etapes) =>
  inject(Router).currentNavigation()?.trigger !== 'popstate' || !etapes.reculer();
