import {
  afterRenderEffect,
  Component,
  computed,
  type ElementRef,
  inject,
  input,
  signal,
  viewChild,
} from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { type SafeHtml } from '@angular/platform-browser';
import { TemplateService } from '@app/core/template';
import { catchError, map, type Observable, of, startWith, switchMap } from 'rxjs';
import { EventSSODirective } from './event-sso.directive';
import { PanneauxDirective } from './panneaux.directive';
import { TradComponent } from './trad.component';

interface Etat {
  html?: SafeHtml;
  failed?: boolean;
}

/** A page that the account keeper writes, filled in for the saver. */
@Component({
  selector: 'app-contenu',
  imports: [EventSSODirective, PanneauxDirective, TradComponent],
  template: `
    @if (etat().html; as html) {
      <div #page class="texte" appEventSSO appPanneaux [innerHTML]="html"></div>
    } @else if (etat().failed) {
      <p class="message message--erreur" role="alert"><trad key="ui.component.contenu.erreur" /></p>
      <div>
        <button type="button" class="bouton bouton--clair" (click)="essai.set(essai() + 1)">
          <trad key="ui.button.reessayer" />
        </button>
      </div>
    } @else {
      <div class="attente" style="height: 240px" aria-busy="true"></div>
    }
  `,
  host: { class: 'carte formulaire' },
})
export class ContenuComponent {
  private readonly template = inject(TemplateService);

  readonly nom = input.required<string>();
  readonly donnees = input<object>({});
  /** The id, or the name, of the place that is shown first. */
  readonly ancre = input<string | null>();

  protected readonly essai = signal(0);
  private readonly demande = computed(() => ({ nom: this.nom(), donnees: this.donnees(), essai: this.essai() }));
  protected readonly etat = toSignal(toObservable(this.demande).pipe(switchMap((demande) => this.load(demande))), {
    initialValue: {},
  });
  private readonly page = viewChild<ElementRef<HTMLElement>>('page');

  constructor() {
    let isPlaced = false;
    afterRenderEffect(() => {
      const [page, ancre] = [this.page()?.nativeElement, this.ancre()];
      if (!page || isPlaced) return;
      isPlaced = true;
      if (ancre) page.querySelector(`[id="${CSS.escape(ancre)}"], [name="${CSS.escape(ancre)}"]`)?.scrollIntoView();
    });
  }

  private load({ nom, donnees }: { nom: string; donnees: object }): Observable<Etat> {
    return this.template.loadPage(nom, donnees).pipe(
      map((html) => ({ html })),
      catchError(() => of({ failed: true })),
      startWith({}),
    );
  }
}
