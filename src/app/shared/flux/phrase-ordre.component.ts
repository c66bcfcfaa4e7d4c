import { Component, computed, inject, input } from '@angular/core';
import { type EffetOrdre, type Texte } from '@app/core/flux';
import { enMinuscule } from '@app/core/utils/format';
import { groupBy } from '@app/core/utils/lists';
import { getSomme } from '@app/core/utils/money';
import { TradComponent, TranslatePipe } from '../texte';
import { BlocagePipe } from '../texte/blocage.pipe';
import { FormatPipe } from '../texte/format.pipe';

/** An order in whole sentences, as it is signed: under the title, beside the code, and then in the confirmation. */
@Component({
  selector: 'app-phrase-ordre',
  imports: [TradComponent],
  template: `<trad [key]="phrase().key" [interpolation]="phrase().interpolation" />
    @for (blocage of blocages(); track blocage) {
      &ngsp;{{ blocage }}
    }`,
})
export class PhraseOrdreComponent {
  private readonly translate = inject(TranslatePipe);
  private readonly format = inject(FormatPipe);
  private readonly verrous = inject(BlocagePipe);

  readonly phrase = input.required<Texte>();
  readonly arrivees = input<EffetOrdre['arrivees']>([]);

  /** Each lock once; where not all that is placed is locked alike, with its money, and without what stays available. */
  protected readonly blocages = computed(() => {
    const places = (this.arrivees() ?? []).filter(({ type }) => type === 'place' || type === 'garde');
    const groupes = Object.values(
      groupBy(
        places.map((place) => ({ ...place, verrou: place.blocage })),
        'verrou',
      ),
    );
    return groupes.flatMap((siennes) => {
      const verrou = this.verrous.transform(siennes[0].verrou);
      if (!verrou || (groupes.length > 1 && siennes[0].verrou === 'disponible')) return [];
      return groupes.length === 1 ? `${verrou}.` : this.dire(siennes, enMinuscule(verrou));
    });
  });

  private dire(places: NonNullable<EffetOrdre['arrivees']>, blocage: string): string {
    const montant = getSomme(places.map((place) => place.montant));
    const cas = !montant ? 'lieu' : places.some(({ isEstime }) => isEstime) ? 'environ' : 'montant';
    return this.translate.transform(`ui.component.effet.signe_bloque_${cas}`, {
      montant: this.format.transform(montant, 'amount'),
      // Days that have no price are told as days.
      lieu: [...new Set(places.map(({ detail, libelle }) => detail ?? libelle))].join(', '),
      blocage,
    });
  }
}
