import { Component, computed, input, model } from '@angular/core';
import { getNomPer } from '@app/core/operation';
import { getAujourdhui } from '@app/core/utils/dates';
import { TradComponent, TranslatePipe } from '@app/shared/texte';
import { DOCUMENTS } from './evenements';
import { CATEGORIES, type Filtre } from './filtre';

const ANNEES = 31;

/** The filter of the journal: all, or one kind of news, documents or operations. */
@Component({
  selector: 'app-journal-filtre',
  imports: [TradComponent, TranslatePipe],
  templateUrl: './journal-filtre.component.html',
  styleUrl: './journal-filtre.component.css',
})
export class JournalFiltreComponent {
  readonly filtre = model.required<Filtre>();
  /** The kinds of operations of savings plans, and of retirement contracts. */
  readonly typesVek = input<string[]>([]);
  readonly typesPer = input<string[]>([]);

  protected readonly categories = CATEGORIES;
  protected readonly documents = DOCUMENTS;
  protected readonly annees = Array.from({ length: ANNEES }, (_, i) => String(getAujourdhui().getUTCFullYear() - i));
  protected readonly types = computed(() => (this.filtre().famille === 'per' ? this.typesPer() : this.typesVek()));
  protected readonly hasFamilles = computed(() => !!this.typesVek().length && !!this.typesPer().length);
  protected readonly isDocumentChoisi = computed(() => !!this.filtre().typeDoc || !!this.filtre().annee);

  protected getNom(type: string) {
    return this.filtre().famille === 'per' ? getNomPer(type) : `suivi#genre.${type}`;
  }

  protected change(change: Partial<Filtre>) {
    this.filtre.update((filtre) => ({ ...filtre, ...change }));
  }
}
