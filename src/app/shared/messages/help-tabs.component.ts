import { AsyncPipe } from '@angular/common';
import { Component, computed, ElementRef, inject, input, linkedSignal, output } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { AideService } from '@app/core/aide/aide.service';
import { TagService } from '@app/core/atinternet';
import { EgainService } from '@app/core/aide/egain.service';
import { EntrepriseState, GetEntrepriseRequest } from '@app/core/entreprise';
import { IndividuState } from '@app/core/individu';
import { optionnel } from '@app/core/utils/optionnel';
import { Store } from '@ngxs/store';
import { LexivoState } from '@vek/texts';
import { switchMap } from 'rxjs';
import { IconeComponent } from '../page/icone.component';
import { TagDirective } from '../page/tag.directive';
import { TradComponent } from '../texte';
import { EventSSODirective } from '../texte/event-sso.directive';
import { SanitizeHtmlPipe } from '../texte/sanitize-html.pipe';
import { InconnusComponent } from './inconnus.component';
import { ListeQuestionsComponent } from './questions-frequentes/liste-questions.component';
import { getTitreFiche } from './titre-fiche';
import { VideoComponent } from './video.component';

const SORTES = [
  { sorte: 'faq', icone: 'question-circle.svg' },
  { sorte: 'video', icone: 'play_circle_regular.svg' },
  { sorte: 'fiches', icone: 'file-alt.svg' },
  { sorte: 'dossiers', icone: 'books.svg' },
] as const;
type Sorte = (typeof SORTES)[number]['sorte'];

/** Help on one screen: questions, a video, guides, files. One of them is open at a time. */
@Component({
  selector: 'app-help-tabs',
  imports: [
    AsyncPipe,
    SanitizeHtmlPipe,
    EventSSODirective,
    IconeComponent,
    InconnusComponent,
    ListeQuestionsComponent,
    TagDirective,
    TradComponent,
    VideoComponent,
  ],
  template: `
    @if (sortes().length || isInconnue()) {
      <details class="repli" [open]="isDashboard()">
        <summary>
          <h2><trad key="ui.component.aide.titre" /></h2>
        </summary>
        <div class="boites tris">
          @for (choix of sortes(); track choix.sorte) {
            <button
              type="button"
              class="bouton bouton--clair"
              [attr.aria-pressed]="ouverte() === choix.sorte"
              (click)="ouvrir(choix.sorte)"
            >
              <app-icone [nom]="choix.icone" /><trad [key]="'ui.component.aide.' + choix.sorte" />
            </button>
          }
        </div>
        @switch (ouverte()) {
          @case ('faq') {
            <app-liste-questions [type]="faqType()" />
          }
          @case ('video') {
            <app-video
              [video]="aide()!.video!"
              (lance)="videoLancee.emit()"
              [appAtTag]="{
                name: aide()!.video!,
                chapter1: 'pedagogie',
                chapter2: 'videos_explicatives',
                level2: '6',
                type: 'action',
              }"
            />
          }
          @case ('fiches') {
            <ul class="lignes">
              @for (fiche of aide()!.fiches; track fiche) {
                <li>
                  <a
                    class="bouton bouton--lien"
                    target="_blank"
                    rel="noreferrer"
                    [href]="service.getAdresseFiche(fiche, resource())"
                    [appAtTag]="{
                      name: fiche.toLowerCase(),
                      chapter1: 'pedagogie',
                      chapter2: 'fiches_pratiques',
                      level2: '6',
                      type: 'download',
                    }"
                    >{{ getTitre(fiche) }}</a
                  >
                </li>
              }
            </ul>
          }
          @case ('dossiers') {
            <div appEventSSO [innerHTML]="aide()!.dossiers | sanitizeHtml | async"></div>
          }
        }
        <app-inconnus [textes]="isInconnue() ? ['ui.component.aide.inconnue'] : []" (reessayer)="config.reload()" />
      </details>
    }
  `,
  styles: `
    app-video {
      display: block;
      margin-top: var(--e3);
    }
  `,
})
export class HelpTabsComponent {
  protected readonly service = inject(AideService);
  private readonly egain = inject(EgainService);
  private readonly tag = inject(TagService);
  private readonly elem = inject<ElementRef<Element>>(ElementRef).nativeElement;
  private readonly store = inject(Store);
  private readonly langue = this.store.selectSignal(LexivoState.activeLng);
  private readonly masques = this.store.selectSignal(EntrepriseState.displayHelpTabs);
  protected readonly getTitre = getTitreFiche;

  /** The screen, as the account keeper calls it. */
  readonly resource = input.required<string>();
  /** Topic code of its questions. */
  readonly faqType = input.required<string>();
  /** The questions are open at first. */
  readonly isDashboard = input(false);
  /** The video starts, or goes on. */
  readonly videoLancee = output<void>();

  protected readonly config = rxResource({
    params: () => ({ resource: this.resource(), langue: this.langue() }),
    stream: ({ params }) =>
      optionnel(this.loadEmployeur()).pipe(switchMap(() => this.service.getAide(params.resource))),
  });
  protected readonly aide = computed(() => (this.config.hasValue() ? this.config.value() : undefined));
  protected readonly sortes = computed(() => {
    const aide = this.aide();
    // The questions need neither.
    if (this.config.error()) return SORTES.filter(({ sorte }) => sorte === 'faq' && this.egain.getPortail());
    if (!aide) return [];
    // Of an employer that is not known, nobody knows what it hides.
    const masques = this.masques();
    const offertes: Record<Sorte, boolean> = {
      faq: !!this.egain.getPortail(),
      video: !!aide.video && !!masques && !masques.flagMasquerVideo,
      fiches: !!aide.fiches.length && !!masques && !masques.flagMasquerFichePratique,
      dossiers: !!aide.dossiers && !!masques && !masques.flagMasquerDossier,
    };
    return SORTES.filter(({ sorte }) => offertes[sorte]);
  });
  /** There may be more than the questions. */
  protected readonly isInconnue = computed(() => {
    const { video, fiches = [], dossiers } = this.aide() ?? {};
    return !!this.config.error() || (!this.masques() && !!(video ?? fiches.at(0) ?? dossiers));
  });
  private readonly premiere = computed(() =>
    this.isDashboard() && this.sortes().some(({ sorte }) => sorte === 'faq') ? 'faq' : undefined,
  );
  protected readonly ouverte = linkedSignal<{ premiere?: Sorte; langue: string }, Sorte | undefined>({
    source: () => ({ premiere: this.premiere(), langue: this.langue() }),
    computation: ({ premiere }) => premiere,
  });

  /** The employer decides what is shown, and may not be known on a page that is opened first. */
  private loadEmployeur() {
    const { idEntreprise = '' } = this.store.selectSnapshot(IndividuState.individu) ?? {};
    return this.store.dispatch(new GetEntrepriseRequest(idEntreprise));
  }

  protected ouvrir(sorte: Sorte) {
    this.ouverte.set(this.ouverte() === sorte ? undefined : sorte);
    this.tag.click({
      elem: this.elem,
      name: sorte,
      chapter1: 'pedagogie',
      chapter2: 'questions_frequentes',
      level2: '6',
      type: 'action',
    });
  }
}
