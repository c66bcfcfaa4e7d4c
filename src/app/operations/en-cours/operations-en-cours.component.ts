import { Component, computed, effect, inject, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, RouterLink } from '@angular/router';
import {
  getAnnoncePaiement,
  getCleLibelle,
  getEtapesArbitrage,
  getEtapesRachat,
  type LigneEtape,
  opArbitrageToTimeline,
  type Operation,
  OperationsChangees,
  OperationService,
  opRachatToTimeline,
  sansAnnulations,
  typeOIArbRequest,
  typeOIRachatRequest,
} from '@app/core/operation';
import { ChronologieOperationComponent } from '@app/shared/operation/detail/chronologie-operation.component';
import {
  ContexteOperationService,
  type ContexteOperations,
} from '@app/shared/operation/detail/contexte-operation.service';
import { DetailsOperation } from '@app/shared/operation/detail/details-operation.service';
import { LigneEtapeComponent } from '@app/shared/operation/detail/ligne-etape.component';
import { getMontantPrincipal } from '@app/shared/operation/detail/lignes-operation';
import { SubnavComponent } from '@app/shared/page/subnav.component';
import { LexivoComponent, TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { Actions, ofActionDispatched } from '@ngxs/store';
import { map, type Subscription, switchMap } from 'rxjs';
import { joindre } from '../jours';

const TIMELINE = 'ui.component.operation_timeline.';

/** The withdrawals, or the switches, that are under way, each with its stages. */
@Component({
  selector: 'app-operations-en-cours',
  imports: [
    ChronologieOperationComponent,
    FormatPipe,
    LexivoComponent,
    LigneEtapeComponent,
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
  protected readonly details = inject(DetailsOperation);

  private readonly genre = inject(ActivatedRoute).snapshot.data['genre'] as 'rachat' | 'arbitrage';

  protected readonly titre = { text: { key: `${TIMELINE}${this.genre}_titre_page` } };
  protected readonly cartes = signal<ReturnType<typeof this.toCarte>[] | undefined>(undefined);
  protected readonly jours = computed(() =>
    joindre([], this.cartes() ?? [], ({ operation }) => operation.dateDeLaDemande).sort((a, b) =>
      b.jour.localeCompare(a.jour),
    ),
  );
  protected readonly failed = signal(false);
  protected readonly essai = signal(1);

  constructor() {
    effect((onCleanup) => {
      this.essai();
      const typeOI = this.genre === 'arbitrage' ? typeOIArbRequest : typeOIRachatRequest;
      const wait = untracked(() => this.load(typeOI));
      onCleanup(() => wait.unsubscribe());
    });
    inject(Actions)
      .pipe(ofActionDispatched(OperationsChangees), takeUntilDestroyed())
      .subscribe(() => this.essai.update((essai) => essai + 1));
  }

  private load(typeOI: string): Subscription {
    this.failed.set(false);
    return this.operationService
      .getOperationsEnCours(typeOI)
      .pipe(
        map((operations) => operations.map(sansAnnulations)),
        switchMap((operations) =>
          this.contexteService
            .load(operations)
            .pipe(map((contexte) => operations.map((operation) => this.toCarte(operation, contexte)))),
        ),
      )
      .subscribe({ next: (cartes) => this.cartes.set(cartes), error: () => this.failed.set(true) });
  }

  private toCarte(operation: Operation, contexte: ContexteOperations) {
    const isArbitrage = operation.type === 'ARB';
    return {
      operation,
      nom: getCleLibelle(operation, 'DUNAREL'),
      ...(isArbitrage ? getArbitrage(operation, contexte) : this.getRachat(operation, contexte)),
    };
  }

  private getRachat(operation: Operation, contexte: ContexteOperations) {
    const contexteRachat = this.contexteService.getContexteRachat(operation, contexte);
    const { ds, warningIban, mtRetentionRachat } = contexteRachat;
    const statut = opRachatToTimeline(operation, ds, warningIban, mtRetentionRachat);
    return {
      montant: getMontantPrincipal(operation),
      annonces: getAnnoncePaiement(statut, contexteRachat),
      etapes: getEtapesRachat(operation, statut, contexteRachat),
    };
  }
}

function getArbitrage(operation: Operation, { fondsVl }: ContexteOperations) {
  const statut = opArbitrageToTimeline(fondsVl, operation);
  const { libellePilote, nbPartSource, montantInitial } = statut;
  const parts: LigneEtape[] = nbPartSource ? [{ key: `${TIMELINE}nb_part`, parts: nbPartSource }] : [];
  const montant = montantInitial
    ? { label: `${TIMELINE}mtbrut_estime`, valeur: montantInitial, isEstime: false }
    : undefined;
  const annonces = libellePilote ? [{ key: `${TIMELINE}pilote`, reference: libellePilote }] : parts;
  return { montant, annonces, etapes: getEtapesArbitrage(operation, statut) };
}
