import { Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { RouterLink } from '@angular/router';
import { getLimite, getPageBulletin } from '@app/core/operation/bulletin.model';
import { OperationsChangees, OperationService } from '@app/core/operation';
import { Actions, ofActionDispatched } from '@ngxs/store';
import { catchError, of, startWith, switchMap } from 'rxjs';
import { LexivoComponent, TradComponent } from '../texte';
import { FormatPipe } from '../texte/format.pipe';

/** The employer's letters that wait for an answer, the most urgent first. Takes no room without any. */
@Component({
  selector: 'app-courriers',
  imports: [FormatPipe, LexivoComponent, RouterLink, TradComponent],
  template: `@if (courriers().length) {
    <lexivo ns="bulletin,quor-core:operations"
      ><ng-template>
        <section class="carte">
          <h2><trad key="bulletin#bulletin.courriers.titre" /></h2>
          <ul class="lignes">
            @for (courrier of courriers(); track courrier.operation.idOpeInd) {
              <li>
                <span>
                  <a class="bouton bouton--lien" [routerLink]="courrier.page">
                    <trad
                      [key]="'quor-core:operations#operation.codeLibelleComm.' + courrier.operation.codeLibelleComm"
                    />
                  </a>
                  <br />
                  <span class="doux petit">
                    <trad
                      key="bulletin#bulletin.accueil.limite"
                      [interpolation]="{ date: courrier.limite | format: 'date' : 'longDate' }"
                    />
                  </span>
                </span>
                @if (courrier.operation.cetNbJoursTransferables; as jours) {
                  <span class="montant"
                    >{{ jours | format: 'jours' }}
                    <trad key="bulletin#bulletin.jours" [interpolation]="{ count: jours }"
                  /></span>
                } @else {
                  <span class="montant">{{ courrier.montant | format: 'amount' }}&nbsp;€</span>
                }
              </li>
            }
          </ul>
        </section></ng-template
      ></lexivo
    >
  }`,
  host: { style: 'display: contents' },
})
export class CourriersComponent {
  private readonly operationService = inject(OperationService);
  private readonly formulaires = toSignal(
    inject(Actions).pipe(
      ofActionDispatched(OperationsChangees),
      startWith(undefined),
      switchMap(() => this.operationService.getBulletinOptions().pipe(catchError(() => of([])))),
    ),
    { initialValue: [] },
  );
  protected readonly courriers = computed(() =>
    this.formulaires()
      .filter(({ statut }) => statut === 'EN_COURS')
      .map((operation) => ({
        operation,
        page: getPageBulletin(operation),
        limite: getLimite(operation) ?? '',
        montant: operation.specifiqueEcheanceLegale?.montantSource ?? operation.montantNet,
      }))
      .filter(({ page }) => page)
      .sort((a, b) => a.limite.localeCompare(b.limite)),
  );
}
