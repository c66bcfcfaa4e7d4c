import { Component, computed, input, model, type ResourceRef } from '@angular/core';
import { getNomPer } from '@app/core/operation';
import { getAujourdhui } from '@app/core/utils/dates';
import { AttenteComponent } from '@app/shared/page/attente.component';
import { TradComponent, TranslatePipe } from '@app/shared/texte';
import { DOCUMENTS } from './evenements';
import { CATEGORIES, type FamilleJournal, type Filtre } from './filtre';

const ANNEES = 31;

/** The filter of the journal: all, or one kind of news, documents or operations. */
@Component({
  selector: 'app-journal-filtre',
  imports: [AttenteComponent, TradComponent, TranslatePipe],
  templateUrl: './journal-filtre.component.html',
  styleUrl: './journal-filtre.component.css',
})
export class JournalFiltreComponent {
  readonly filtre = model.required<Filtre>();
  /** The kinds of operations, by family. */
  readonly types = input.required<Record<FamilleJournal, ResourceRef<string[] | undefined>>>();

  protected readonly categories = CATEGORIES;
  protected readonly documents = DOCUMENTS;
  protected readonly annees = Array.from({ length: ANNEES }, (_, i) => String(getAujourdhui().getUTCFullYear() - i));
  protected readonly sesTypes = computed(() => this.types()[this.filtre().famille]);
  /** An address may ask for a kind of which the saver has none. */
  protected readonly choisissables = computed(() => {
    const [types = [], { typeOp }] = [this.sesTypes().value(), this.filtre()];
    return !typeOp || types.includes(typeOp) ? types : [...types, typeOp];
  });
  /** A family whose kinds can't be had is there all the same. */
  protected readonly hasFamilles = computed(() =>
    Object.values(this.types()).every((types) => types.error() ?? (types.hasValue() && types.value().length)),
  );
  protected readonly isDocumentChoisi = computed(() => !!this.filtre().typeDoc || !!this.filtre().annee);

  protected getNom(type: string) {
    return this.filtre().famille === 'per' ? getNomPer(type) : `suivi#genre.${type}`;
  }

  protected change(change: Partial<Filtre>) {
    this.filtre.update((filtre) => ({ ...filtre, ...change }));
  }
}
