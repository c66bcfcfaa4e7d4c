import { Component, computed, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { AlerteComponent } from '@app/shared/messages/alerte.component';
import { BlocageOperationComponent } from '@app/shared/operation/blocage-operation.component';
import { MessagesComponent } from '@app/shared/messages/messages.component';
import { CartesChoixComponent } from '@app/shared/champs/cartes-choix.component';
import { TradComponent } from '@app/shared/texte';
import { QuestionsFrequentesComponent } from '@app/shared/messages/questions-frequentes/questions-frequentes.component';
import { finalize } from 'rxjs';
import { ARBITRAGE_PROVIDER, ETAPES } from '../arbitrage.provider';

/** Plans that need no filter. */
const LISTE_COURTE = 5;

/** The first step: from which plan? */
@Component({
  selector: 'app-arbitrage-accueil',
  imports: [
    AlerteComponent,
    BlocageOperationComponent,
    CartesChoixComponent,
    EtapeComponent,
    MessagesComponent,
    QuestionsFrequentesComponent,
    TradComponent,
  ],
  templateUrl: './arbitrage-accueil.component.html',
})
export class ArbitrageAccueilComponent {
  private readonly router = inject(Router);
  protected readonly provider = inject(ARBITRAGE_PROVIDER);
  protected readonly total = ETAPES;
  protected readonly LISTE_COURTE = LISTE_COURTE;
  protected readonly tag = { name: 'choix_dispositifs_depart', chapter1: 'modifier_mes_placements', level2: 2 };

  protected readonly entreprise = signal('');
  protected readonly entreprises = computed(() => [...new Set(this.provider.departs().map((d) => d.entreprise))]);
  protected readonly departs = computed(() =>
    this.provider.departs().filter((depart) => !this.entreprise() || depart.entreprise === this.entreprise()),
  );
  protected readonly choix = computed(() =>
    this.departs().map(({ cle, libelle, entreprise, montant }) => ({
      valeur: cle,
      text: libelle,
      detail: entreprise,
      montant,
    })),
  );
  /** A choice that the filter hides is none. */
  protected readonly choisi = computed(() => this.departs().find(({ cle }) => cle === this.provider.reponses().depart));
  /** The plans that take money from the chosen one. */
  protected readonly vers = computed(() => {
    const cibles = (this.choisi()?.dispositifs ?? []).flatMap(({ idDispositif, pilote, fonds }) =>
      (pilote ? fonds.slice(0, 1) : fonds).flatMap(({ id }) =>
        this.provider.getCibles({ idDispositif, idFonds: pilote ? undefined : id }),
      ),
    );
    return [...new Set(cibles.map(({ libelle, entreprise }) => `${libelle} (${entreprise})`))].join(', ');
  });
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
