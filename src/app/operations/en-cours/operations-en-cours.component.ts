import { Component, computed, effect, inject, signal, untracked } from '@angular/core';
import { NewDispositifRequest } from '@app/core/dispositifs';
import { nomEmployeur } from '@app/core/entreprise/nom-employeur';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, RouterLink } from '@angular/router';
import {
  distinguer,
  type EtapeOperation,
  type GenreOrdre,
  getEtapesOperation,
  getSuivi,
  isEnCours,
  OperationsChangees,
  OperationService,
  sansAnnulations,
  type Suivi,
} from '@app/core/operation';
import { ChronologieOperationComponent } from '@app/shared/operation/detail/chronologie-operation.component';
import { ContexteOperationService, getInconnus } from '@app/shared/operation/detail/contexte-operation.service';
import { LigneSuiviComponent } from '@app/shared/operation/ligne-suivi.component';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { SubnavComponent } from '@app/shared/page/subnav.component';
import { LexivoDirective, TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { Actions, ofActionDispatched, Store } from '@ngxs/store';
import { LexivoProvider } from '@vek/texts';
import { map, type Subscription, switchMap, tap } from 'rxjs';
import { joindre } from '../jours';

interface Carte {
  date?: string;
  suivi: Suivi;
  etapes: EtapeOperation[];
  inconnus: string[];
}

/** The withdrawals, or the switches, that are under way, each with its stages. */
@Component({
  selector: 'app-operations-en-cours',
  imports: [
    ChronologieOperationComponent,
    FormatPipe,
    InconnusComponent,
    LexivoDirective,
    LigneSuiviComponent,
    RouterLink,
    SubnavComponent,
    TradComponent,
  ],
  templateUrl: './operations-en-cours.component.html',
  styleUrl: './operations-en-cours.component.css',
})
export class OperationsEnCoursComponent {
  private readonly operationService = inject(OperationService);
  private readonly contexteService = inject(ContexteOperationService);

  private readonly data = inject(ActivatedRoute).snapshot.data;
  protected readonly titre = { text: { key: this.data['title'] as string } };
  protected readonly cartes = signal<Carte[] | undefined>(undefined);
  private readonly store = inject(Store);
  private readonly lexivo = inject(LexivoProvider);
  private readonly nomEmployeur = this.store.selectSignal(nomEmployeur);
  protected readonly jours = computed(() => {
    const cartes = this.cartes() ?? [];
    const suivis = distinguer(
      cartes.map(({ suivi }) => suivi),
      this.nomEmployeur(),
      (cles) => this.lexivo.translateText(cles),
    );
    const nommees = cartes.map((carte, i) => ({ ...carte, suivi: suivis[i] }));
    return joindre([], nommees, ({ date }) => date).sort((a, b) => b.jour.localeCompare(a.jour));
  });
  protected readonly failed = signal(false);
  /** What was booked last could not be asked for. */
  protected readonly isIncomplet = signal(false);
  protected readonly essai = signal(1);

  constructor() {
    effect((onCleanup) => {
      this.essai();
      const wait = untracked(() => this.load());
      onCleanup(() => wait.unsubscribe());
    });
    // They name the employers: without them the lines stand all the same.
    this.store.dispatch(new NewDispositifRequest()).subscribe({ error: () => undefined });
    inject(Actions)
      .pipe(ofActionDispatched(OperationsChangees), takeUntilDestroyed())
      .subscribe(() => this.essai.update((essai) => essai + 1));
  }

  private load(): Subscription {
    this.failed.set(false);
    return this.operationService
      .getOperationsEnCours(this.data['ordre'] as GenreOrdre)
      .pipe(
        tap(({ isIncomplet }) => this.isIncomplet.set(isIncomplet)),
        map(({ operations }) => operations.map(sansAnnulations)),
        switchMap((operations) =>
          this.contexteService.load(operations).pipe(
            map((contextes) =>
              operations.flatMap((operation) => {
                const contexte = this.contexteService.getContexteRachat(operation, contextes);
                if (!isEnCours(operation, contexte)) return [];
                const suivi = getSuivi(operation, contexte);
                const etapes = getEtapesOperation(operation, contexte);
                const isDite = etapes.some(({ lignes }) => lignes.some(({ key }) => key === suivi.suite?.key));
                return {
                  date: operation.dateDeLaDemande,
                  // The day stands above it.
                  suivi: { ...suivi, suite: isDite ? undefined : suivi.suite, demande: undefined },
                  etapes,
                  inconnus: getInconnus(contexte, suivi),
                };
              }),
            ),
          ),
        ),
      )
      .subscribe({ next: (cartes) => this.cartes.set(cartes), error: () => this.failed.set(true) });
  }
}
