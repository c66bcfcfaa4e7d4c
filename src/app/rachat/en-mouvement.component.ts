import { Component, computed, inject, input } from '@angular/core';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { type EnMouvement } from './en-mouvement';
import { RachatProvider } from './rachat.provider';

const TEXTE = 'rachat#ui.page.rachat.en_mouvement.';

/** Beside an amount that can be had: what other orders keep out of it, and how to have that too. */
@Component({
  selector: 'app-en-mouvement',
  imports: [FormatPipe, InconnusComponent, TelephoneComponent, TradComponent],
  template: `@for (un of mouvements(); track $index) {
      @if (un.suite === 'inconnu') {
        <div>
          <app-inconnus
            [textes]="[texte + 'inconnu', texte + 'inconnu_suite']"
            (reessayer)="situation.loadMouvements().subscribe()"
          />
        </div>
      } @else {
        @let suite = un.suite !== 'appeler' && un.suite;
        <p [class]="suite ? 'message message--attention' : 'doux petit'">
          <span>
            <trad
              [key]="texte + un.nom"
              [interpolation]="{ montant: un.montant | format: 'amount', date: un.jour | format: 'date' : 'jour' }"
            />
            @if (suite) {
              &ngsp;<trad [key]="texte + suite" />
              @if (un.fin; as fin) {
                &ngsp;<trad [key]="texte + 'fin'" [interpolation]="{ date: fin | format: 'date' }" />
              }
            }
          </span>
        </p>
      }
    }
    @if (neuf(); as neuf) {
      <div class="message message--attention">
        <span>
          <trad [key]="texte + 'appeler'" />
          @if (neuf.fin; as fin) {
            &ngsp;<trad [key]="texte + 'fin'" [interpolation]="{ date: fin | format: 'date' }" />
          }
          <br />
          <app-telephone />
        </span>
      </div>
    }`,
  styles: `
    p,
    div {
      margin: var(--e1) 0;
    }
  `,
})
export class EnMouvementComponent {
  readonly mouvements = input.required<readonly EnMouvement[]>();
  /** Said once, below all that is being placed. */
  protected readonly neuf = computed(() => this.mouvements().find(({ suite }) => suite === 'appeler'));
  protected readonly texte = TEXTE;
  protected readonly situation = inject(RachatProvider).situation;
}
