import { NgTemplateOutlet } from '@angular/common';
import { Component, inject, input, resource } from '@angular/core';
import { RouterLink } from '@angular/router';
import { isOuvertRecemment } from '@app/core/documents/ouvertures';
import { type Suivi } from '@app/core/operation';
import { IconeComponent } from '../page/icone.component';
import { TradComponent } from '../texte';
import { FormatPipe } from '../texte/format.pipe';
import { NomCasPipe } from '../texte/nom-cas.pipe';
import { DetailsOperation } from './detail/details-operation.service';
import { EtatComponent } from './etat.component';
import { LigneEtapeComponent } from './detail/ligne-etape.component';

/**
 * An order or a request of the saver, in one line: the same on the home and in the journal. Its texts:
 * `suivi,quor-core:operations`, and `quor-core:base-juridique` where `distinguer` has gone through the lines.
 */
@Component({
  selector: 'app-ligne-suivi',
  imports: [
    EtatComponent,
    FormatPipe,
    IconeComponent,
    LigneEtapeComponent,
    NgTemplateOutlet,
    NomCasPipe,
    RouterLink,
    TradComponent,
  ],
  template: `@let s = suivi();
    @if (s.detail; as detail) {
      <button type="button" class="ligne" (click)="details.open(detail)">
        <ng-container [ngTemplateOutlet]="contenu" />
      </button>
      @if (s.action; as action) {
        <a class="bouton bouton--lien" [routerLink]="action.page" [queryParams]="action.params">
          <trad [key]="action.texte ?? ''" /><span class="sr"
            >&nbsp;: <ng-container [ngTemplateOutlet]="nom" /><ng-container [ngTemplateOutlet]="precisions"
          /></span>
        </a>
      }
    } @else if (s.action; as action) {
      <a class="ligne" [routerLink]="action.page" [queryParams]="action.params">
        <ng-container [ngTemplateOutlet]="contenu" />
      </a>
    } @else if (s.lien; as lien) {
      <a class="ligne" [routerLink]="lien.page" [queryParams]="lien.params">
        <ng-container [ngTemplateOutlet]="contenu" />
      </a>
    } @else {
      <div class="ligne"><ng-container [ngTemplateOutlet]="contenu" /></div>
    }
    <ng-template #contenu>
      <span class="nom"><ng-container [ngTemplateOutlet]="nom" /></span>
      <span class="montant">
        @if (s.jours; as jours) {
          {{ jours | format: 'jours' }} <trad key="suivi#jours" [interpolation]="{ count: jours }" />
        } @else if (s.montant) {
          @if (s.isEstime) {
            <span class="environ"><trad key="suivi#environ" /></span>
          }
          {{ s.montant | format: 'amount' }}&nbsp;€
        }
      </span>
      @if (s.detail || s.action || s.lien) {
        <app-icone nom="arrow_simple_next.svg" />
      }
      <span class="petit suite">
        @if (s.abondement) {
          <span class="doux">
            <trad key="suivi#abondement" [interpolation]="{ montant: s.abondement | format: 'amount' }" />
          </span>
        }
        <app-etat [etat]="s.etat" />
        @if (s.suite; as suite) {
          <app-ligne-etape class="doux" [ligne]="suite" />
          @if (suite.aussi; as aussi) {
            <app-ligne-etape class="doux" [ligne]="aussi" />
          }
        }
        @if (parCourrier.value()) {
          <span class="doux"><trad key="suivi#suite.courrier" /></span>
        }
        <ng-container [ngTemplateOutlet]="precisions" />
      </span>
    </ng-template>
    <ng-template #nom>
      <strong><trad [key]="s.nom" [fallback]="s.genre" /></strong>
      @if (s.lieu) {
        <br /><span class="doux petit">{{ s.lieu }}</span>
      }
      @if (s.cas && ({ codeSousMotif: s.cas, nomSousMotif: '' } | nomCas); as cas) {
        <br /><span class="doux petit">{{ cas }}</span>
      }
    </ng-template>
    <ng-template #precisions>
      @for (precision of s.precisions; track precision.key) {
        <span class="sr" data-dit=","></span>&ngsp;<app-ligne-etape class="doux" [ligne]="precision" />
      }
    </ng-template>`,
  styles: `
    :host {
      display: block;
      width: 100%;
    }
    .ligne {
      position: relative;
      display: flex;
      flex-wrap: wrap;
      gap: var(--e1) var(--e3);
      align-items: center;
      width: 100%;
      min-height: 64px;
      padding: var(--e3) var(--e6) var(--e3) 0;
      border: 0;
      background: none;
      color: inherit;
      font: inherit;
      text-align: left;
      text-decoration: none;
    }
    button {
      cursor: pointer;
    }
    /* Large text leaves no room for both side by side. */
    .nom {
      flex: 1 1 6em;
      min-width: min-content;
    }
    .montant {
      margin-left: auto;
      text-align: right;
      white-space: normal;
    }
    .suite {
      flex: 1 1 100%;
      display: flex;
      flex-wrap: wrap;
      gap: var(--e1) var(--e3);
      align-items: center;
    }
    .environ {
      font-weight: 400;
    }
    app-icone {
      position: absolute;
      top: calc(var(--e3) + 2px);
      right: 0;
      width: 20px;
      height: 20px;
      color: var(--marque);
    }
    .bouton {
      margin-top: calc(-1 * var(--e3));
    }
  `,
})
export class LigneSuiviComponent {
  protected readonly details = inject(DetailsOperation);
  readonly suivi = input.required<Suivi>();
  /** The sheet that covers them was opened. Papers that were refused have to be sent again. */
  protected readonly parCourrier = resource({
    params: () => {
      const { texte, params } = this.suivi().action ?? {};
      return texte === 'suivi#action.papiers' ? params?.['reference'] : undefined;
    },
    loader: ({ params }) => isOuvertRecemment(params),
  });
}
