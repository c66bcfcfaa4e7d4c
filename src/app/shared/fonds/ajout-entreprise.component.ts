import { Component, computed, input } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { getSomme } from '@app/core/utils/money';
import { type SimulationAbondement } from '@app/core/versement/abondement.model';
import { type Observable, switchMap, timer } from 'rxjs';
import { TradComponent } from '../texte';
import { FormatPipe } from '../texte/format.pipe';

/** Time that a saver has to go on typing before the employer's part is asked for. */
export const PAUSE = 300;

/**
 * What the employer adds to money that was shared out. What else it could add stands inside, reading `ajout.montant()`:
 * `<app-ajout-entreprise #ajout textes="…" [lignes]="lignes()" [simuler]="simuler" [place]="400">`
 */
@Component({
  selector: 'app-ajout-entreprise',
  imports: [FormatPipe, TradComponent],
  template: `@if (lignes().length) {
    <p role="status">
      @if (simulation.error()) {
        <trad [key]="inconnu()" />
      } @else if (simulation.isLoading()) {
        <trad key="ui.component.ajout_entreprise.attente" />
      } @else {
        <span>
          <trad
            [key]="textes() + (montant() ? 'ajout' : rien())"
            [interpolation]="{ montant: montant() | format: 'amount', total: total() | format: 'amount' }"
          />
          <ng-content />
        </span>
      }
    </p>
  }`,
})
export class AjoutEntrepriseComponent<Lignes extends readonly unknown[]> {
  /** What is placed in each fund. */
  readonly lignes = input.required<Lignes>();
  readonly simuler = input.required<(lignes: Lignes) => Observable<SimulationAbondement>>();
  /** All of it, after fees. */
  readonly place = input.required<number>();
  /** Where the texts stand; `rien` says that nothing is added. */
  readonly textes = input.required<string>();
  readonly rien = input('aucun');
  readonly inconnu = input('ui.component.envoi.inconnus.ajout');

  protected readonly simulation = rxResource({
    params: () => (this.lignes().length ? this.lignes() : undefined),
    stream: ({ params }) => timer(PAUSE).pipe(switchMap(() => this.simuler()(params))),
  });
  private readonly ajout = computed(() => (this.simulation.hasValue() ? this.simulation.value() : undefined));
  readonly montant = computed(() => this.ajout()?.mtAbondementNet ?? 0);
  readonly details = computed(() => this.ajout()?.listeAbondementSimulationDetails ?? []);
  protected readonly total = computed(() => getSomme([this.place(), this.montant()]));
}
