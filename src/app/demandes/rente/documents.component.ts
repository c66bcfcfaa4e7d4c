import { Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { EnvoiPapiersComponent } from '@app/shared/flux/envoi-papiers.component';
import { TradComponent } from '@app/shared/texte';
import { RENTE_PROVIDER } from './rente.provider';
import { ETAPES, tagRente } from './tag';

/** The papers that the answers call for, and the request itself. */
@Component({
  selector: 'app-demande-rente-documents',
  imports: [EnvoiPapiersComponent, TradComponent],
  template: `@if (provider.base(); as base) {
      <app-envoi-papiers
        [numero]="etapes"
        [total]="etapes"
        titre="demande-rente#demande_rente.upload_page.title"
        retour="/demande-rente/donnees-personnelles"
        suite="/demande-rente/synthese"
        [tag]="tag"
        [flux]="provider.flux"
        [base]="base"
        [isPartiel]="true"
        [envoyer]="provider.envoyer"
        [chercher]="provider.chercher"
      >
        <p sousTitre class="doux"><trad key="demande-rente#demande_rente.upload_page.suite" /></p>
      </app-envoi-papiers>
    } @else {
      <main class="page"><div class="attente" style="height: 240px" aria-busy="true"></div></main>
    }`,
})
export class RenteDocumentsComponent {
  protected readonly provider = inject(RENTE_PROVIDER);
  protected readonly etapes = ETAPES;
  protected readonly tag = tagRente('documents');

  constructor() {
    this.provider.noterAnciennes();
    // What an earlier answer called for is not asked for now.
    this.provider.base.set(undefined);
    this.provider.loadBase().pipe(takeUntilDestroyed()).subscribe();
  }
}
