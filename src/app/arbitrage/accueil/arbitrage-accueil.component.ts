import { Component, computed, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { AlerteComponent } from '@app/shared/messages/alerte.component';
import { BlocageOperationComponent } from '@app/shared/operation/blocage-operation.component';
import { MessagesComponent } from '@app/shared/messages/messages.component';
import { CartesChoixComponent } from '@app/shared/champs/cartes-choix.component';
import { TradComponent } from '@app/shared/texte';
import { finalize } from 'rxjs';
import { ARBITRAGE_PROVIDER, ETAPES } from '../arbitrage.provider';

/** The first step: from which plan? */
@Component({
  selector: 'app-arbitrage-accueil',
  imports: [
    AlerteComponent,
    BlocageOperationComponent,
    CartesChoixComponent,
    EtapeComponent,
    MessagesComponent,
    TradComponent,
  ],
  templateUrl: './arbitrage-accueil.component.html',
})
export class ArbitrageAccueilComponent {
  private readonly router = inject(Router);
  protected readonly provider = inject(ARBITRAGE_PROVIDER);
  protected readonly total = ETAPES;
  protected readonly tag = { name: 'choix_dispositifs_depart', chapter1: 'modifier_mes_placements', level2: 2 };

  protected readonly entreprise = signal('');
  protected readonly entreprises = computed(() => [...new Set(this.provider.departs().map((d) => d.entreprise))]);
  protected readonly departs = computed(() =>
    this.provider.departs().filter((depart) => !this.entreprise() || depart.entreprise === this.entreprise()),
  );
  protected readonly choix = computed(() =>
    this.departs().map(({ cle, libelle, entreprise }) => ({ valeur: cle, text: libelle, detail: entreprise })),
  );
  /** A choice that the filter hides is none. */
  protected readonly choisi = computed(() => this.departs().find(({ cle }) => cle === this.provider.reponses().depart));
  protected readonly pending = signal(false);
  protected readonly failed = signal(false);

  protected next() {
    const depart = this.choisi();
    if (!depart || this.pending()) return;
    this.pending.set(true);
    this.failed.set(false);
    this.provider
      .loadAvoirs(depart)
      .pipe(finalize(() => this.pending.set(false)))
      .subscribe({
        // Another plan may have been chosen meanwhile.
        next: () => this.choisi() === depart && this.router.navigateByUrl('/arbitrage/choix-source'),
        error: () => this.failed.set(true),
      });
  }
}
