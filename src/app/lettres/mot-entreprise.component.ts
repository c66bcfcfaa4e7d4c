import { AsyncPipe } from '@angular/common';
import { Component, computed, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { TelechargementService } from '@app/shared/operation/telechargement.service';
import { montrerPopin } from '@app/shared/messages/annonces.component';
import { RetourDirective } from '@app/shared/page/retour.directive';
import { LexivoDirective, TradComponent } from '@app/shared/texte';
import { EventSSODirective } from '@app/shared/texte/event-sso.directive';
import { JusquePipe } from '@app/shared/texte/jusque.pipe';
import { SanitizeHtmlPipe } from '@app/shared/texte/sanitize-html.pipe';
import { LettreProvider } from './lettre.provider';
import { AppProvider } from '@app/core/app/app.provider';

/** The employer's letter, with the pages that come with it. */
@Component({
  selector: 'app-mot-entreprise',
  imports: [
    AsyncPipe,
    SanitizeHtmlPipe,
    EventSSODirective,
    JusquePipe,
    LexivoDirective,
    RetourDirective,
    RouterLink,
    TradComponent,
  ],
  template: `<ng-container *lexivo="'prime'">
    <main class="page">
      <header>
        <p class="doux">{{ lettre.nomEntreprise() }}</p>
        <h1><trad [key]="textes.titre" /></h1>
      </header>
      @if (lettre.etat(); as etat) {
        <p class="message message--info">
          <trad [key]="'bulletin#bulletin.accueil.' + etat" [interpolation]="{ jusque: lettre.limite() | jusque }" />
        </p>
      }
      @if (collective()?.motEntreprise; as mot) {
        @if (mot | sanitizeHtml | async; as html) {
          <section class="carte" appEventSSO [innerHTML]="html"></section>
        } @else {
          <div class="attente" style="height: 160px" aria-busy="true"></div>
        }
      }
      @if (collective()?.encarts?.length) {
        <section class="carte formulaire">
          <h2><trad key="prime#prime.document.entreprise.liste" /></h2>
          @for (encart of collective()!.encarts; track encart.id) {
            <button
              type="button"
              class="bouton bouton--clair"
              (click)="telechargement.ouvrirEncart(encart.id, encart.titre)"
            >
              {{ encart.titre }}
            </button>
          }
        </section>
      }
    </main>
    <footer class="pied">
      <a class="bouton bouton--clair" [appRetour]="provider.parcours.retour()"><trad key="ui.button.precedent" /></a>
      <a class="bouton bouton--fort" [routerLink]="lettre.adresse()" [queryParams]="{ letterIsRead: true }">
        <trad
          [key]="lettre.isRepondue() ? 'bulletin#bulletin.accueil.voir' : textes.suite"
          fallback="ui.button.continuer"
        />
      </a></footer
  ></ng-container>`,
  host: { class: 'avec-pied' },
})
export class MotEntrepriseComponent {
  protected readonly provider = inject(LettreProvider);
  protected readonly lettre = this.provider.lettre;
  protected readonly textes = {
    prime: {
      titre: 'prime#prime.word.title',
      suite: `prime#prime.word.go_${this.lettre.operation()?.codeLibelleComm}`,
    },
    amed: {
      titre: 'amed#ui.page.amed.mot-entreprise.title',
      suite: 'amed#ui.page.amed.mot-entreprise.suivant',
    },
    'transfert-cet': { titre: 'prime#prime.word.title', suite: 'transfert-cet#ui.page.transfert.lettre.voir' },
  }[this.lettre.page];
  protected readonly telechargement = inject(TelechargementService);
  protected readonly collective = computed(() => this.lettre.operation()?.operationCollective);

  constructor() {
    montrerPopin();
    inject(AppProvider).setTc_vars({ name: 'mot_entreprise', chapter1: this.lettre.page, level2: 2 });
  }
}
