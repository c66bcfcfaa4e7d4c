import { Component, inject } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { type Performance } from '@app/core/dispositifs';
import { LexivoComponent, TradComponent } from '../texte';
import { PerfPasseesComponent } from '../fonds/perf-passees.component';
import { FormatPipe } from '../texte/format.pipe';
import { ThemeDispositifPipe } from '../texte/theme-dispositif.pipe';
import { RiskBulletComponent } from '../fonds/risk-bullet.component';

/** A payment into a plan that an insurer keeps, and where it goes. */
export interface VersementReparti {
  typeDispositif: string;
  montantFrais: number;
  listDispos: { typeDispositif: string; positionsSalarieFondsDto: SupportVersement[] }[];
}

interface SupportVersement {
  /** Only a fund has one: it has its own page, and is not told here. */
  idFonds?: string;
  libelleFonds: string;
  risque?: number;
  pourcentageSupport: number;
  montantSupport: number;
  performanceDtoList?: Performance[];
}

/** How a payment is split between the supports of an insured plan. */
@Component({
  selector: 'app-repartition-percola',
  imports: [
    FormatPipe,
    LexivoComponent,
    MatDialogModule,
    PerfPasseesComponent,
    RiskBulletComponent,
    ThemeDispositifPipe,
    TradComponent,
  ],
  template: `<lexivo ns="versement"
    ><ng-template>
      <h2 mat-dialog-title><trad key="versement#ui.page.versement.supports.repartition_supports" /></h2>
      <mat-dialog-content>
        <div class="formulaire">
          <p class="message message--info" [class]="dispositif.typeDispositif | themeDispositif">
            <trad key="versement#ui.page.versement.supports.repartition_per_intro" />
          </p>
          <p>
            <trad
              key="versement#ui.page.versement.supports.montant_frais"
              [interpolation]="{ montantFrais: dispositif.montantFrais | format: 'amount' }"
            />
          </p>
          @for (support of supports; track $index) {
            <section class="carte">
              <ul class="lignes">
                <li>
                  <span>
                    <strong>{{ support.libelleFonds }}</strong>
                    @if (support.risque) {
                      <br /><app-risk-bullet [srri]="support.risque" />
                    }
                  </span>
                  <span>
                    <span class="montant">{{ support.montantSupport | format: 'amount' }}&nbsp;€</span><br />
                    <span class="doux petit">{{ support.pourcentageSupport | format: 'percent' }}&nbsp;%</span>
                  </span>
                </li>
              </ul>
              <app-perf-passees [performances]="support.performanceDtoList" />
            </section>
          }
          <p class="doux petit"><trad key="versement#ui.page.versement.supports.amf-art83" /></p>
        </div>
      </mat-dialog-content>
      <mat-dialog-actions>
        <button type="button" class="bouton bouton--fort" mat-dialog-close><trad key="ui.button.close" /></button>
      </mat-dialog-actions> </ng-template
  ></lexivo>`,
})
export class RepartitionPercolaComponent {
  protected readonly dispositif = inject<VersementReparti>(MAT_DIALOG_DATA);
  protected readonly supports = this.dispositif.listDispos
    .flatMap(({ positionsSalarieFondsDto }) => positionsSalarieFondsDto)
    .filter(({ idFonds }) => !idFonds);
}
