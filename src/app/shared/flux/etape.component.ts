import {
  afterEveryRender,
  Component,
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  input,
  linkedSignal,
  type OnInit,
  output,
  signal,
} from '@angular/core';
import { Router } from '@angular/router';
import { type PageTag } from '@app/core/atinternet';
import { type Chemin } from '@app/core/flux/chemin';
import { type Interpolation } from '@vek/texts';
import { ChampsMontant } from '../champs/champ-montant.component';
import { RetourDirective } from '../page/retour.directive';
import { TradComponent, TranslatePipe } from '../texte';
import { AbandonComponent } from './abandon.component';
import { AppProvider } from '@app/core/app/app.provider';
import { PARCOURS } from './parcours';
import { ReposComponent } from './repos.component';
import { SecurisationService } from './securisation/securisation.service';

const ALERTE = '[role=alert]';
/** Nothing on the page changes who may send it. */
const RESERVE = 'ui.component.envoi.conseiller';
/** What the saver has still to choose, to agree to, to correct or to add. */
const A_REMPLIR =
  'main :is(:is(input, select, textarea):is(:invalid, [aria-invalid=true]), button[data-a-remplir]:enabled)';
/** Where that is no field of its own: an amount to share out. */
const A_REPARTIR = 'main [data-a-remplir] input:enabled';

/**
 * The frame of a step: how far the saver is, the question, and the ways back and on. A line under the question is given
 * as `<p sousTitre>`; figures that must stay in view while typing, such as the rest of an amount, as `<p pied>`.
 */
@Component({
  selector: 'app-etape',
  imports: [AbandonComponent, ReposComponent, RetourDirective, TradComponent, TranslatePipe],
  providers: [ChampsMontant],
  template: `
    <main class="page">
      <header class="colonne colonne--serree">
        @if (chemin(); as chemin) {
          <div
            id="etapes"
            class="etapes"
            role="img"
            [attr.aria-label]="'ui.component.etape' | translate: { numero: chemin.numero(), total: chemin.total() }"
          >
            @for (question of chemin.questions(); track $index) {
              <span [class.faite]="$index < chemin.numero()"></span>
            }
          </div>
        }
        <h1 id="question" [attr.aria-describedby]="chemin() ? 'etapes' : null"><trad [key]="titre()" /></h1>
        <ng-content select="[sousTitre]" />
      </header>
      <app-repos [isAttendu]="isAttendu() || (isPressee() && isAttente())">
        <!-- Chrome draws a fieldset anew as its own children come or go, and a slider would slip out of the hand. -->
        <div class="colonne"><ng-content /></div>
      </app-repos>
      <app-abandon class="centre" [style.visibility]="pending() ? 'hidden' : null" [url]="sortie()" [tagInfo]="tag()" />
    </main>
    <footer class="pied">
      <ng-content select="[pied]" />
      <div class="boutons">
        <div id="raison" class="petit doux" [attr.role]="isCommencee() && !isDitAuChamp() ? 'status' : null">
          @if (obstacle(); as raison) {
            @if (lieu()) {
              <button type="button" class="bouton bouton--lien" (click)="allerAuLieu()"><trad [key]="raison" /></button>
            } @else {
              <trad [key]="raison" />
            }
          }
        </div>
        <a class="bouton bouton--clair" [appRetour]="retour() ?? chemin()?.retour()"
          ><trad key="ui.button.precedent"
        /></a>
        <button
          type="button"
          class="bouton"
          [class]="'bouton--' + (isDiscret() ? 'clair' : 'fort')"
          [disabled]="!!obstacle() || isEnAttente()"
          [attr.aria-describedby]="obstacle() ? 'raison' : null"
          (click)="goOn($event)"
        >
          @if (isEnAttente()) {
            <span class="roue" aria-hidden="true"></span>
          }
          <trad [key]="action()" [interpolation]="actionValeurs()" />
        </button>
      </div>
    </footer>
  `,
  styles: `
    :host {
      container-type: inline-size;
    }
    .boutons {
      display: flex;
      flex: 1 1 100%;
      flex-wrap: wrap;
      justify-content: inherit;
      gap: inherit;
    }
    #raison:empty {
      position: absolute;
    }
    #raison .bouton {
      min-width: 0;
      min-height: 32px;
      color: inherit;
    }
    #raison,
    .pied ::ng-deep > [pied] {
      flex: 1 1 100%;
      margin: 0;
      text-align: center;
    }
    @media (min-width: 860px) {
      #raison,
      .pied ::ng-deep > [pied] {
        text-align: right;
      }
    }
    /* With large letters the whole of it would cover what is being typed: only the buttons stay fast, and why one is off. */
    @container (max-width: 18rem) {
      .pied {
        display: contents;
      }
      .pied ::ng-deep > [pied],
      .boutons {
        flex: none;
        padding: var(--e2) var(--e4);
      }
      .boutons {
        position: sticky;
        bottom: -1px;
        z-index: 2;
        padding-bottom: calc(var(--e2) + env(safe-area-inset-bottom));
        background: var(--carte);
        border-top: 1px solid var(--trait);
      }
      /* Side by side, also on a small phone. */
      .boutons > .bouton {
        font-size: min(1rem, 8vw);
      }
    }
  `,
  host: {
    class: 'avec-pied',
    '(input)': 'objections.disconnect(); isCommencee.set(true); isPressee.set(false)',
    // There it goes when the next question opens, also within the same page.
    '(focusout)': "isCommencee.set($any($event).relatedTarget?.id !== 'contenu')",
  },
})
export class EtapeComponent implements OnInit {
  private readonly app = inject(AppProvider);
  private readonly router = inject(Router);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /** Shows how far the saver is, and leads back. */
  readonly chemin = input<Chemin | undefined>(inject(PARCOURS, { optional: true })?.provider.chemin);
  readonly titre = input.required<string>();
  /** Where back leads, when not to the page before. */
  readonly retour = input<string>();
  readonly tag = input.required<PageTag>();
  /** Where giving up leads. */
  readonly sortie = input('/dashboard');
  /** Why the saver can't go on yet, as a translation key. */
  readonly raison = input('');
  readonly pending = input(false);
  /** What was pressed on the page itself waits for its answer. */
  readonly isAttendu = input(false);
  readonly action = input('ui.button.continuer');
  /** Something on the page comes first, and has the strong button. */
  readonly isDiscret = input(false);
  /** The values in the text of the button, such as the amount that it moves. */
  readonly actionValeurs = input<Interpolation>({});
  readonly suivant = output();

  /** An account that is being changed here is not there yet: who went on would give that up. */
  private readonly securisation = inject(SecurisationService);
  protected readonly isEnAttente = computed(() => this.pending() || this.isAttendu() || this.securisation.isEnCours());

  /** The answer is not there yet, or the next page. */
  protected readonly isAttente = computed(() => this.pending() || !!this.router.currentNavigation());
  /** "Continuer" was pressed last, and has not been answered. */
  protected readonly isPressee = linkedSignal<boolean, boolean>({
    source: this.isAttente,
    computation: (isAttente, avant) => isAttente && !!avant?.value,
  });

  private readonly champs = inject(ChampsMontant);
  /** Heard there, it would be heard here once more. */
  protected readonly isDitAuChamp = computed(() => this.champs.isFaux() || this.champs.isRefuse());
  protected readonly obstacle = computed(() => {
    const illisible = 'ui.component.montant_illisible';
    // The page takes such an amount for none.
    if (this.champs.isFaux()) return illisible;
    if (this.champs.isRefuse()) return 'ui.component.repartition.limite.plein';
    return this.raison() || (this.champs.isIllisible() ? illisible : '');
  });

  /** An objection to going on may stand out of sight. A saver who types in the meantime is not moved away. */
  protected readonly objections = new MutationObserver((changes) => {
    const ajoutes = changes.flatMap(({ addedNodes }) => [...addedNodes]);
    const alertes = [...this.element.querySelectorAll(ALERTE)];
    const premiere = alertes.find((alerte) => ajoutes.some((ajoute) => ajoute.contains(alerte)));
    if (!premiere) return;
    premiere.scrollIntoView({ block: 'center' });
    // What the page draws anew below has alerts of its own.
    this.objections.disconnect();
  });

  /** A page that opens is heard by its question alone: what is missing is news once the focus has left that. */
  protected readonly isCommencee = signal(false);
  /** The place that the reason is about. */
  protected readonly lieu = signal<HTMLElement | null>(null);

  constructor() {
    afterEveryRender({
      read: () => {
        const canLever = !['', RESERVE].includes(this.obstacle());
        this.lieu.set(canLever ? (this.trouver(A_REMPLIR) ?? this.trouver(A_REPARTIR)) : null);
      },
    });
    inject(DestroyRef).onDestroy(() => this.objections.disconnect());
    effect(() => this.app.titre.set(this.titre()));
  }

  ngOnInit() {
    this.app.setTc_vars(this.tag());
  }

  private trouver(lieu: string) {
    return this.element.querySelector<HTMLElement>(lieu);
  }

  protected allerAuLieu() {
    this.lieu()?.scrollIntoView({ block: 'center' });
    this.lieu()?.focus({ preventScroll: true });
  }

  /** The second click of a double click was meant for the page before. */
  protected goOn({ detail }: MouseEvent) {
    if (detail > 1) return;
    this.objections.observe(this.element, { childList: true, subtree: true });
    this.isPressee.set(true);
    this.suivant.emit();
  }
}
