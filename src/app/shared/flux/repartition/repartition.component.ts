import { Component, computed, input, model, output, signal } from '@angular/core';
import { getReste, getSomme } from '@app/core/utils/money';
import { ChampMontantComponent } from '../../champs/champ-montant.component';
import { TradComponent, TranslatePipe } from '../../texte';
import { FormatPipe } from '../../texte/format.pipe';
import {
  changerUnite,
  getResteARepartir,
  getTotal,
  type LigneRepartition,
  type Repartition,
} from '@app/core/utils/repartition';

/** Shares an amount out over lines, by hand or with the rest at one touch. What is left stays in view. */
@Component({
  selector: 'app-repartition',
  imports: [ChampMontantComponent, FormatPipe, TradComponent, TranslatePipe],
  templateUrl: './repartition.component.html',
  styleUrl: './repartition.component.css',
})
export class RepartitionComponent {
  /** Euros. */
  readonly total = input.required<number>();
  readonly lignes = input.required<LigneRepartition[]>();
  readonly repartition = model.required<Repartition>();
  /** The saver may also share out in percent. */
  readonly offersPourcentage = input(false);
  /** Lines are funds that can be looked at. */
  readonly offersFiche = input(false);
  readonly fiche = output<string>();
  /** A line is about to take something. */
  readonly approche = output<string>();

  protected readonly unites: Repartition['unite'][] = ['euros', 'pourcentage'];
  /** The line that takes the rest: the one touched last. */
  private readonly touchee = signal<string | undefined>(undefined);
  protected readonly cible = computed(
    () => this.lignes().find(({ cle }) => cle === this.touchee()) ?? this.lignes().at(-1),
  );
  protected readonly plafond = computed(() => getTotal(this.total(), this.repartition()));
  protected readonly reste = computed(() => getResteARepartir(this.total(), this.repartition()));
  protected readonly reparti = computed(() => getSomme(Object.values(this.repartition().lignes)));
  protected readonly jauge = computed(() => Math.min(100, (this.reparti() * 100) / this.plafond()));
  protected readonly unite = computed(() => (this.repartition().unite === 'euros' ? '€' : '%'));

  /** What a line can take besides the others. */
  protected max(cle: string) {
    return getReste(this.plafond(), [this.reparti(), -(this.repartition().lignes[cle] ?? 0)]);
  }

  protected approcher(cle: string) {
    this.touchee.set(cle);
    this.approche.emit(cle);
  }

  protected change(cle: string, valeur?: number) {
    const { unite, lignes } = this.repartition();
    this.repartition.set({ unite, lignes: { ...lignes, [cle]: valeur ?? 0 } });
  }

  protected ajouterRestant(cle: string) {
    this.approcher(cle);
    this.change(cle, getSomme([this.repartition().lignes[cle], this.reste()]));
  }

  protected changerUnite(unite: Repartition['unite']) {
    if (unite !== this.repartition().unite) this.repartition.set(changerUnite(this.total(), this.repartition()));
  }
}
