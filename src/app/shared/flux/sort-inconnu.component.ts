import { Component, inject, input, type OnInit, signal } from '@angular/core';
import { ApresChangement } from '@app/core/app/apres-changement';
import { RouterLink } from '@angular/router';
import { type Operation, OperationService } from '@app/core/operation';
import { getJour } from '@app/core/utils/dates';
import { type Observable } from 'rxjs';
import { TelephoneComponent } from '../messages/telephone.component';
import { TradComponent } from '../texte';
import { FormatPipe } from '../texte/format.pipe';

/** What an order leaves behind it. */
export type Trace = Pick<Operation, 'idOpeInd' | 'dateDeLaDemande' | 'montantBrut' | 'montantNet'> &
  Partial<Pick<Operation, 'statut'>>;

/** The order left, and nobody knows whether it arrived: looks for it among the operations since then. */
@Component({
  selector: 'app-sort-inconnu',
  imports: [FormatPipe, RouterLink, TelephoneComponent, TradComponent],
  template: `<main class="page">
    <h1><trad key="ui.component.envoi.inconnu.titre" /></h1>
    <p class="message message--attention" role="alert"><trad key="ui.component.envoi.inconnu.texte" /></p>
    @if (precision(); as precision) {
      <p><trad [key]="precision" /></p>
    }
    @if (typeOI() || chercher()) {
      <section class="carte formulaire" aria-live="polite">
        <p>
          <trad [key]="'ui.component.envoi.inconnu.' + etat()" />
        </p>
        @if (operations().length) {
          <ul class="lignes">
            @for (operation of operations(); track operation.idOpeInd) {
              <li>
                <span>{{ operation.idOpeInd }}</span>
                @if (operation.montantBrut ?? operation.montantNet; as montant) {
                  <span class="montant">{{ montant | format: 'amount' }}&nbsp;€</span>
                }
              </li>
            }
          </ul>
        }
        <button type="button" class="bouton bouton--clair" [disabled]="etat() === 'recherche'" (click)="look()">
          <trad key="ui.component.envoi.inconnu.verifier" />
        </button>
      </section>
    }
    <a class="bouton bouton--clair" routerLink="/operations"><trad key="ui.button.operations" /></a>
    <a class="bouton bouton--fort" routerLink="/dashboard"><trad key="ui.button.back_dashboard" /></a>
    <app-telephone class="centre" />
  </main>`,
})
export class SortInconnuComponent implements OnInit {
  private readonly operationService = inject(OperationService);
  private readonly apresChangement = inject(ApresChangement);

  readonly typeOI = input<string>();
  /** For an order that makes no operation: where else it would show. */
  readonly chercher = input<() => Observable<Trace[]>>();
  /** What else holds for this order, as a text's key. */
  readonly precision = input('');
  /** When the order left: midnight may have passed since. */
  readonly partiLe = input<string>();
  protected readonly operations = signal<Trace[]>([]);
  protected readonly etat = signal<'recherche' | 'trouve' | 'absent' | 'echec'>('recherche');

  ngOnInit() {
    this.look();
  }

  protected look() {
    this.apresChangement.recharger('operation');
    const typeOI = this.typeOI();
    const traces$ =
      this.chercher()?.() ?? (typeOI && this.operationService.getOperations({ typeOI, offset: 0, limit: 20 }));
    if (!traces$) return;
    this.etat.set('recherche');
    traces$.subscribe({
      next: (operations) => {
        const depuis = getJour(this.partiLe() ?? new Date());
        // One that was given up before is not the one looked for.
        const vivantes = operations.filter(({ statut }) => statut !== 'ANNULE');
        // Days begin earlier where the accounts are kept.
        this.operations.set(vivantes.filter(({ dateDeLaDemande }) => getJour(dateDeLaDemande) >= depuis));
        this.etat.set(this.operations().length ? 'trouve' : 'absent');
      },
      error: () => this.etat.set('echec'),
    });
  }
}
