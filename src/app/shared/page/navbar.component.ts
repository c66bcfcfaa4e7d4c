import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, type ElementRef, inject, input, signal, viewChild } from '@angular/core';
import { RouterLink, RouterLinkActive } from '@angular/router';
import { ActualitesRequest, ActualitesState } from '@app/core/aide';
import { AlerteState, ReponsesNonLuesRequest } from '@app/core/alerte';
import { AppProvider } from '@app/core/app/app.provider';
import { donnerFocus } from '@app/core/app/focus';
import { ConfigState } from '@app/core/config';
import { injectIsEcranLarge } from '@app/core/utils/ecran';
import { Store } from '@ngxs/store';
import { ActionsProvider } from './button-act/actions.provider';
import { ButtonActComponent } from './button-act/button-act.component';
import { LexivoDirective, TradComponent, TranslatePipe } from '../texte';
import { DehorsDirective } from './dehors.directive';
import { LogoComponent } from './logo.component';

/** Up to this offset the header goes with the page; from there a move up brings it back, and it stays up to the top. */
const FIXED_FROM = 90;

const LINKS = [
  { route: 'operations', key: 'navbar#ui.cmp.navbar.operations' },
  { route: 'profil', key: 'navbar#ui.cmp.navbar.profil' },
  { route: 'actualites', key: 'navbar#ui.cmp.navbar.actualites' },
  { route: 'customerService', key: 'navbar#ui.cmp.navbar.aide' },
];

@Component({
  selector: 'app-navbar',
  imports: [
    ButtonActComponent,
    DehorsDirective,
    LexivoDirective,
    LogoComponent,
    NgTemplateOutlet,
    RouterLink,
    RouterLinkActive,
    TradComponent,
    TranslatePipe,
  ],
  providers: [ActionsProvider],
  template: `
    <header class="barre c-header" [class.nav-fix]="navfix()" [class.sc-down]="hidden()" [(appDehors)]="isMenuOpen">
      <a class="accueil" routerLink="/dashboard" [attr.aria-label]="'ui.page.pagetitle.dash' | translate">
        @if (config(); as config) {
          <app-logo [tcc]="config.tcc" [labelTc]="config.labelTc" [isRenteOuverte]="!!actions.activationRente()" />
        }
      </a>
      <ng-container *lexivo="'navbar'">
        <button
          #bouton
          type="button"
          class="bouton bouton--lien menu"
          aria-controls="menu"
          [attr.aria-expanded]="isMenuOpen()"
          (click)="isMenuOpen.set(!isMenuOpen())"
        >
          <trad key="navbar#ui.cmp.navbar.menu" />
          @if (!isMenuOpen() && nouveau().length) {
            <ng-container [ngTemplateOutlet]="marque" />
          }
        </button>
        <!-- It comes and goes, and moves no link. -->
        @if (displayAct() && isLarge()) {
          <app-button-act [isDiscret]="true" />
        }
        <nav id="menu" [class.ouvert]="isMenuOpen()" [attr.aria-label]="'navbar#ui.cmp.navbar.menu' | translate">
          @for (link of links; track link.route) {
            <a class="lien" [routerLink]="'/' + link.route" routerLinkActive="h-active" ariaCurrentWhenActive="page"
              ><trad [key]="link.key" />
              @if (nouveau().includes(link.route)) {
                <ng-container [ngTemplateOutlet]="marque" />
              }
            </a>
          }
          <!-- On a phone the page may hide the bar that offers these. No other page stands elsewhere without them. -->
          @if (displayAct() && !isLarge()) {
            @if (actions.conseil(); as conseil) {
              <a class="lien" [routerLink]="'/' + conseil.route"><trad [key]="conseil.key" /></a>
            }
            <button type="button" class="lien" (click)="fermer(); actions.openOutils()">
              <trad key="navbar#ui.cmp.navbar.menu_agir.outils" />
            </button>
            <button type="button" class="lien" (click)="fermer(); actions.openAutres()">
              <trad key="navbar#ui.cmp.navbar.menu_agir.autres" />
            </button>
          }
          <a class="lien" routerLink="/logout"><trad key="navbar#ui.cmp.navbar.logout" /></a>
        </nav>
        <ng-template #marque>
          <span class="marque"></span><span class="sr"> (<trad key="navbar#ui.cmp.navbar.nouveau" />)</span>
        </ng-template>
      </ng-container>
    </header>
    <!-- Outside the header: it stays on the screen when the header moves away. -->
    @if (displayAct() && !isLarge() && (!app.isActionVisible() || agir()?.isTenu())) {
      <ng-container *lexivo="'navbar'"><app-button-act /></ng-container>
    }
  `,
  styles: `
    .accueil {
      margin-right: auto;
      text-decoration: none;
    }
    nav {
      display: flex;
      gap: var(--e4);
    }
    .menu {
      display: none;
      gap: 0;
    }
    @media (max-width: 859px) {
      .menu {
        display: inline-flex;
      }
      nav {
        position: absolute;
        z-index: 3;
        inset: 100% 0 auto;
        display: none;
        gap: 0;
        padding: 0 var(--droite) var(--e3) var(--gauche);
        border-bottom: 1px solid var(--trait);
        background: var(--carte);
        box-shadow: var(--ombre);
      }
      nav.ouvert {
        display: grid;
      }
    }
    .lien {
      display: inline-flex;
      align-items: center;
      min-height: 44px;
      color: var(--marque-sombre);
      text-decoration: none;
    }
    button.lien {
      padding: 0;
      border: 0;
      background: none;
      font: inherit;
      cursor: pointer;
    }
    /* It takes no room: a link that is aimed at stays there when it comes, and so does the page below a header that would wrap. */
    .marque {
      align-self: flex-start;
      width: 10px;
      height: 10px;
      margin: 6px -11px 0 1px;
      border-radius: 50%;
      background: var(--erreur);
      forced-color-adjust: none;
    }
    .lien:hover,
    .h-active {
      text-decoration: underline;
      text-underline-offset: 3px;
    }
    header {
      position: relative;
      transition: transform 0.2s;
    }
    .nav-fix {
      position: sticky;
      top: var(--haut);
      z-index: 2;
    }
    @media (max-height: 28em) and (orientation: landscape) {
      .nav-fix {
        position: relative;
        top: 0;
      }
    }
    .sc-down {
      transform: translateY(-100%);
    }
  `,
  host: {
    '(window:scroll)': 'setFixednav()',
    '(document:keydown.escape)': 'fermer()',
    style: 'display: contents',
  },
})
export class NavbarComponent {
  private readonly store = inject(Store);
  protected readonly config = this.store.selectSignal(ConfigState.config);
  private readonly hasNouvelles = this.store.selectSignal(ActualitesState.hasNouvelles);
  private readonly hasReponses = this.store.selectSignal(AlerteState.hasReponsesNonLues);
  /** The pages that hold something unread. */
  protected readonly nouveau = computed(() => [
    ...(this.hasNouvelles() ? ['actualites'] : []),
    ...(this.hasReponses() ? ['customerService'] : []),
  ]);
  protected readonly links = LINKS;
  protected readonly actions = inject(ActionsProvider);

  /** The button of the operations stands in the header where there is room, else at the foot of the screen. */
  readonly displayAct = input(false);
  protected readonly isLarge = injectIsEcranLarge();
  protected readonly app = inject(AppProvider);
  /** Who is there stays there, also when what comes late moves the page. */
  protected readonly agir = viewChild(ButtonActComponent);
  private readonly bouton = viewChild<ElementRef<HTMLElement>>('bouton');
  /** On a phone the links wait behind a button. */
  protected readonly isMenuOpen = signal(false);

  protected readonly navfix = signal(false);
  private readonly down = signal(false);
  protected readonly hidden = computed(() => this.navfix() && this.down());
  private lastScrollTop = 0;

  constructor() {
    for (const request of [new ActualitesRequest(), new ReponsesNonLuesRequest()])
      this.store.dispatch(request).subscribe({ error: () => undefined });
  }

  /** The focus does not go with the menu; what opens next gives it back to the button. */
  protected fermer() {
    if (!this.isMenuOpen()) return;
    this.isMenuOpen.set(false);
    donnerFocus(this.bouton()?.nativeElement);
  }

  protected setFixednav() {
    const offset = document.scrollingElement?.scrollTop ?? 0;
    this.navfix.set(offset > (this.navfix() ? 0 : FIXED_FROM));
    this.down.set(offset > this.lastScrollTop);
    this.lastScrollTop = offset;
  }
}
