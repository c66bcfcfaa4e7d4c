import { Component, inject } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { EnvoiPapiersComponent } from '@app/shared/flux/envoi-papiers.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { catchError, map, of } from 'rxjs';
import { getLibellePeriodicite } from './reponses';
import { ETAPES, tagRente } from './tag';
import { RenteProvider } from './rente.provider';

/** The papers that the answers call for, and the request itself. */
@Component({
  selector: 'app-demande-rente-documents',
  imports: [EnvoiPapiersComponent, FormatPipe, TradComponent],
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
        <section class="carte formulaire">
          <ul class="lignes">
            <li>
              <span>
                {{ provider.contrat()?.nomEntreprise }}<br />
                <span class="doux petit">{{ provider.contrat()?.numeroContrat }}</span>
              </span>
              @if (provider.epargne(); as epargne) {
                <span class="montant">{{ epargne | format: 'amount' }}&nbsp;€</span>
              }
            </li>
            @if (provider.formulaire() !== 'MERU') {
              <li>
                <trad key="demande-rente#demande_rente.upload_page.reversion" />
                <strong>
                  <trad [key]="'demande-rente#demande_rente.' + (provider.choix().flagReversion ? 'yes' : 'no')" />
                </strong>
              </li>
            }
            @if (periodicite(); as periodicite) {
              <li>
                <trad key="demande-rente#demande_rente.upload_page.periodicite" />
                <strong><trad [key]="periodicite" /></strong>
              </li>
            }
          </ul>
          <p class="message message--attention">
            <trad key="demande-rente#demande_rente.main_page.avertissement" />
          </p>
        </section>
      </app-envoi-papiers>
    } @else {
      <main class="page"><div class="attente" style="height: 240px" aria-busy="true"></div></main>
    }`,
})
export class RenteDocumentsComponent {
  protected readonly provider = inject(RenteProvider);
  protected readonly etapes = ETAPES;
  protected readonly tag = tagRente('documents');

  protected readonly periodicite = toSignal(
    this.provider.getPeriodicites().pipe(
      map((periodicites) => periodicites.find(({ nom }) => nom === this.provider.choix().periodicite)),
      map((choisie) => choisie && getLibellePeriodicite(choisie)),
      catchError(() => of(undefined)),
    ),
  );

  constructor() {
    this.provider.noterAnciennes();
    // What an earlier answer called for is not asked for now.
    this.provider.base.set(undefined);
    this.provider.loadBase().pipe(takeUntilDestroyed()).subscribe();
  }
}
