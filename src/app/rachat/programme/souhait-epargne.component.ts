import { Component, computed, inject } from '@angular/core';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { tagRachat } from '../tag';
import { RachatProvider } from '../rachat.provider';

/** Which savings does a regular withdrawal draw on? */
@Component({
  selector: 'app-rachat-souhait-epargne',
  imports: [EtapeComponent, FormatPipe, TradComponent],
  template: `<app-etape
    titre="rachat#ui.page.rachat.titre_sous_page.souhait-epargne"
    [tag]="tag"
    [raison]="choisie() ? '' : 'rachat#ui.page.rachat.raison.epargne'"
    (suivant)="provider.chemin.avancer()"
  >
    <div class="choix" role="radiogroup" aria-labelledby="question">
      @for (option of provider.programme.sources(); track option.source) {
        <label class="carte">
          <input
            type="radio"
            name="source"
            required
            aria-invalid="false"
            [disabled]="option.isTropPeu"
            [checked]="option.source === choisie()?.source"
            (change)="provider.flux.repondre({ source: option.source })"
          />
          <span>
            <strong><trad [key]="'rachat#ui.page.rachat.souhait-epargne.' + option.source" /></strong><br />
            <span class="doux petit">
              @if (option.isTropPeu) {
                <trad
                  key="rachat#ui.page.rachat.souhait-epargne.minimum"
                  [interpolation]="{ montant: option.minimum | format: 'amount' }"
                />
              } @else {
                <trad [key]="option.impots ?? 'rachat#ui.page.rachat.saisie_detail.impot.aucun'" />
              }
            </span>
          </span>
          <span class="montant">{{ option.montant | format: 'amount' }}&nbsp;€</span>
        </label>
      }
    </div>
  </app-etape>`,
  styles: `
    .choix label > .montant {
      flex: none;
    }
  `,
})
export class RachatSouhaitEpargneComponent {
  protected readonly provider = inject(RachatProvider);
  protected readonly tag = tagRachat('souhait_epargne');
  protected readonly choisie = computed(() => {
    const source = this.provider.programme.source();
    return source?.isTropPeu ? undefined : source;
  });
}
