import { Component, computed, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { FondService } from '@app/core/fonds';
import { MessagesComponent } from '@app/shared/messages/messages.component';
import { EffetOrdreComponent } from '@app/shared/flux/effet/effet-ordre.component';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { catchError, of, switchMap } from 'rxjs';
import { ARBITRAGE_PROVIDER, ETAPES } from '../arbitrage.provider';

/** The fifth step: what will be done, and at which prices. */
@Component({
  selector: 'app-arbitrage-recap',
  imports: [EffetOrdreComponent, EtapeComponent, FormatPipe, MessagesComponent, TradComponent],
  templateUrl: './arbitrage-recap.component.html',
})
export class ArbitrageRecapComponent {
  private readonly router = inject(Router);
  private readonly fonds = inject(FondService);
  protected readonly provider = inject(ARBITRAGE_PROVIDER);
  protected readonly total = ETAPES;
  protected readonly tag = { name: 'recapitulatif', chapter1: 'modifier_mes_placements', level2: 2 };

  protected readonly source = this.provider.reponses().source!;
  protected readonly retour = computed(() => `/arbitrage/choix-cible/${this.provider.ciblesActives().at(-1)?.code}`);

  /** Sales come first: purchases follow once they are settled. */
  private readonly dates = toSignal(
    this.fonds.getFondsVl(this.provider.ligneSource()!.fonds.map(({ idFonds }) => idFonds)).pipe(
      switchMap((ventes) => {
        const vente = latest(ventes.map(({ dateProchaineVL }) => dateProchaineVL));
        const denouement = latest(ventes.map(({ dateDenouement }) => dateDenouement));
        const cibles = this.provider.ventilation().flatMap(({ fonds }) => fonds.map(({ idFonds }) => idFonds));
        return this.fonds
          .getFondsVl(cibles, denouement)
          .pipe(switchMap((achats) => of({ vente, achat: latest(achats.map((achat) => achat.dateProchaineVL)) })));
      }),
      catchError(() => of(undefined)),
    ),
  );

  /** An order that waits for a price has no days yet. */
  protected readonly effet = computed(() => ({
    ...this.provider.effet(),
    dates: this.source.seuil ? undefined : this.dates(),
  }));
  protected readonly compris = signal<boolean | undefined>(false);

  protected next(raison: string) {
    if (raison) return;
    this.router.navigateByUrl('/arbitrage/validation');
  }
}

const latest = (dates: (string | undefined)[]) => dates.filter(Boolean).sort().at(-1);
