import { Component, computed, DestroyRef, ElementRef, inject, Injectable, input, model, signal } from '@angular/core';
import { DECLARATION_US } from '@app/core/individu';
import { type Interpolation } from '@vek/texts';
import { TelephoneComponent } from '../messages/telephone.component';
import { TradComponent } from '../texte';

const RAISON = 'ui.component.accord.raison';
/** Why an order waits for its boxes. Who has ticked one hears that another is meant. */
export function getRaisonAccords(...donnes: readonly boolean[]): string {
  const manquants = donnes.filter((donne) => !donne).length;
  if (!manquants) return '';
  return RAISON + (manquants === donnes.length ? '' : manquants > 1 ? '_autres' : '_autre');
}

/** The boxes of an order, whichever component draws them: `<app-envoi>` waits for all, and forgets them with another order. */
@Injectable()
export class AccordsOrdre {
  /** Whether the order waits for them, and not for something that no box changes. */
  readonly isAttendu = signal(true);
  private readonly tous = signal<readonly AccordComponent[]>([]);
  readonly raison = computed(() => {
    const places = [...this.tous()].sort((a, b) => (a.lieu.compareDocumentPosition(b.lieu) & 4 ? -1 : 1));
    const propre = places.find((accord) => !accord.donne() && accord.raison())?.raison();
    return propre ?? getRaisonAccords(...places.map(({ donne }) => donne()));
  });

  suivre(accord: AccordComponent, destroyRef: DestroyRef) {
    this.tous.update((autres) => [...autres, accord]);
    destroyRef.onDestroy(() => this.tous.update((autres) => autres.filter((autre) => autre !== accord)));
  }
  oublier() {
    for (const { donne } of this.tous()) donne.set(false);
  }
}

/** What the saver agrees to or declares: `<app-accord [texte]="key" [(donne)]="donne" />`. */
@Component({
  selector: 'app-accord',
  imports: [TelephoneComponent, TradComponent],
  template: `<label class="case">
      <input
        type="checkbox"
        [required]="ordre?.isAttendu() ?? true"
        aria-invalid="false"
        [checked]="donne()"
        (change)="donne.set($any($event.target).checked)"
      />
      <trad [key]="texte()" [fallback]="general()" [interpolation]="valeurs()" />
    </label>
    @if (texte() === declarationUs) {
      <p><app-telephone question="ui.component.declaration_us.sinon" /></p>
    }`,
  host: { style: 'display: contents' },
})
export class AccordComponent {
  protected readonly declarationUs = DECLARATION_US;
  readonly texte = input.required<string>();
  /** The text that holds where an edition has none of its own. */
  readonly general = input('');
  readonly valeurs = input<Interpolation>();
  readonly donne = model(false);
  /** Why the order waits for it, where the box alone does not say so. */
  readonly raison = input('');
  readonly lieu = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  protected readonly ordre = inject(AccordsOrdre, { optional: true });

  constructor() {
    this.ordre?.suivre(this, inject(DestroyRef));
  }
}
