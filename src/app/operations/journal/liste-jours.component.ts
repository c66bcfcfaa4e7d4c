import { Component, computed, input, type TemplateRef } from '@angular/core';
import { VisibleDirective } from '@app/shared/page/visible.directive';
import { TradComponent } from '@app/shared/texte';
import { JourComponent } from './jour.component';
import { type ListePaginee } from './liste-paginee';

/** A list by days, which goes on when its end comes on the screen. */
@Component({
  selector: 'app-liste-jours',
  imports: [JourComponent, TradComponent, VisibleDirective],
  template: `@for (jour of jours(); track jour.jour) {
      <app-jour [jour]="jour" [ligne]="ligne()" />
    }
    @switch (liste().etat()) {
      @case ('attente') {
        <div class="attente" style="height: 72px" aria-busy="true"></div>
        @if (!jours().length) {
          <div class="attente" style="height: 160px"></div>
          <div class="attente" style="height: 160px"></div>
        }
      }
      @case ('suite') {
        <div (appVisible)="$event ? liste().load() : undefined"></div>
      }
      @case ('echec') {
        <section class="carte formulaire" role="alert">
          <p>
            <trad
              [key]="jours().length ? 'journal#ui.page.journal.liste.erreur' : 'ui.component.cadre.erreur_partie'"
            />
          </p>
          <button type="button" class="bouton bouton--clair" (click)="liste().load()">
            <trad key="ui.button.reessayer" />
          </button>
        </section>
      }
      @case ('fin') {
        @if (jours().length || isSeule()) {
          <p class="doux" [class.centre]="jours().length" [attr.role]="jours().length ? null : 'status'">
            <trad [key]="'journal#ui.page.journal.liste.' + fin()" />
          </p>
        }
      }
    }`,
  host: { class: 'colonne' },
})
export class ListeJoursComponent<T> {
  readonly liste = input.required<ListePaginee<T>>();
  readonly ligne = input.required<TemplateRef<{ $implicit: T }>>();
  /** Whether the element is told elsewhere on the page. */
  readonly isDit = input<(element: T) => boolean>(() => false);
  /** Nothing else on the page tells of orders: an empty list says so. */
  readonly isSeule = input(true);
  /** It leaves out what stands in the list of operations. */
  readonly isRecente = input(false);

  protected readonly jours = computed(() =>
    this.liste()
      .jours()
      .flatMap((jour) => {
        const elements = jour.elements.filter((element) => !this.isDit()(element));
        // A day that is the same is not drawn again.
        return elements.length === jour.elements.length ? jour : elements.length ? { ...jour, elements } : [];
      }),
  );
  /** What its end says. */
  protected readonly fin = computed(() => {
    if (this.isRecente()) return this.jours().length ? 'fin_tout' : 'vide_tout';
    const hasDits = this.liste()
      .jours()
      .some(({ elements }) => elements.some(this.isDit()));
    return hasDits ? 'en_cours' : this.jours().length ? 'fin' : 'vide';
  });
}
