import { booleanAttribute, Component, inject, input } from '@angular/core';
import { type FondsOffert, isQuotidien } from '@app/core/fonds';
import { ResourceService } from '@vek/calls';
import { TradComponent } from '../../texte';
import { FormatPipe } from '../../texte/format.pipe';
import { FichesFondsService } from '../fiche-fond/fiches-fonds.service';
import { RiskBulletComponent } from '../risk-bullet.component';

/**
 * Risk, advised period and sheet of a fund, under its name wherever it is chosen. Its document stands in the sheet, and
 * also here where it is agreed to: `<app-infos-fonds [fonds]="f" avecDocument />`
 */
@Component({
  selector: 'app-infos-fonds',
  imports: [FormatPipe, RiskBulletComponent, TradComponent],
  template: `
    <span class="suite petit doux">
      <app-risk-bullet [srri]="fonds().SRRI" [sansEchelle]="true" />
      @if (fonds().horizonPlacement; as duree) {
        <span><trad key="ui.component.choix_fonds.duree" [interpolation]="{ duree: unir(duree) }" /></span>
      }
    </span>
    @if (!isQuotidien(fonds().periodiciteVlFonds)) {
      <span class="petit doux">
        @if (fonds().prochainPrix; as prix) {
          <trad
            key="ui.component.fiche_fond.info_vl_rachat"
            [interpolation]="{
              dateVlExecution: prix.jour | format: 'date',
              dateDenouement: prix.denouement | format: 'date',
            }"
          />
        } @else {
          <trad key="ui.component.choix_fonds.pas_quotidien" />
        }
      </span>
    }
    <span class="suite">
      @if (!fonds().sansFiche) {
        <button type="button" class="bouton bouton--lien petit" (click)="fiches.ouvrir(fonds())">
          <trad key="ui.component.repartition.fiche" /><span class="sr">&nbsp;: {{ fonds().libelleFonds }}</span>
        </button>
      }
      @if ((avecDocument() || fonds().sansFiche) && fonds().urlFicheFonds; as document) {
        <a
          class="bouton bouton--lien petit"
          target="_blank"
          rel="noopener noreferrer"
          [href]="resources.getAddress(document)"
        >
          <trad key="ui.component.choix_fonds.document" /><span class="sr">&nbsp;: {{ fonds().libelleFonds }}</span>
        </a>
      }
    </span>
  `,
  styles: `
    :host {
      display: grid;
      flex-basis: 100%;
      justify-items: start;
      gap: var(--e1);
    }
    .suite {
      display: flex;
      flex-wrap: wrap;
      gap: 0 var(--e4);
    }
  `,
})
export class InfosFondsComponent {
  protected readonly fiches = inject(FichesFondsService);
  protected readonly resources = inject(ResourceService);
  protected readonly isQuotidien = isQuotidien;
  /** "1 an" stays on one line. */
  protected unir = (texte: string) => texte.replaceAll(' ', '\u00a0');
  readonly fonds = input.required<FondsOffert>();
  readonly avecDocument = input(false, { transform: booleanAttribute });
}
