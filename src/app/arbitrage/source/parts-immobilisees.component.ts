import { Component, inject } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { type FondsArbitrable } from '@app/core/fonds/avoirs-eligibles.service';
import { getQuand } from '@app/core/dispositifs';
import { getCleGenre, getCleLibelle, getGenre, type Operation } from '@app/core/operation';
import { getReste } from '@app/core/utils/money';
import { TITRES_DISPONIBILITES } from '@app/shared/fonds/disponibilites.component';
import { EnCoursProvider } from '@app/shared/operation/en-cours.provider';
import { TradComponent, TranslatePipe } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';

type Immobilise = FondsArbitrable['blocages'][number];

/** Why some parts of a fund can't be moved. */
@Component({
  selector: 'app-parts-immobilisees',
  imports: [FormatPipe, MatDialogModule, TradComponent, TranslatePipe],
  template: `
    <h2 mat-dialog-title>{{ fond.libelleFonds }}</h2>
    <mat-dialog-content>
      <p>
        <trad
          key="arbitrage#ui.page.arbitrage.immobilise.note"
          [interpolation]="{ partsDiff: partsDiff | format: 'nb_parts' }"
        />
      </p>
      <ul class="lignes">
        @for (parts of fond.blocages; track $index) {
          <li>
            <span>
              <trad [key]="getEcheance(parts)" [interpolation]="{ date: parts.dateEcheance | format: 'date' }" />
              <br />
              <span class="doux petit">
                <trad
                  [key]="'arbitrage#ui.page.arbitrage.immobilise.' + (parts.dtFinContrainte ? 'jusque' : 'sans_date')"
                  [interpolation]="{ date: parts.dtFinContrainte | format: 'date' }"
                />
              </span>
            </span>
            <span class="montant">
              {{ parts.nbParts | format: 'nb_parts' }} <trad key="ui.component.liste_avoirs.parts" />
            </span>
          </li>
        }
        @for (tenu of fond.operationsEnCours; track $index) {
          <li>
            @if (enCours(); as enCours) {
              @let operation = getDemande(enCours.ordres, tenu.idOperation);
              <span>
                @if (isCourrier(enCours.ordres, tenu.idOperation)) {
                  <trad key="ui.component.effet.courrier.nom" />
                } @else if (operation) {
                  <trad
                    [key]="'arbitrage#ui.page.arbitrage.immobilise.demande_' + operation.codeLibelleComm"
                    fallback="arbitrage#ui.page.arbitrage.immobilise.demande"
                    [interpolation]="{
                      operation:
                        getCleLibelle(operation, 'listes')
                        | translate: { defaultValue: getCleGenre(operation) | translate },
                      date: operation.dateDeLaDemande | format: 'date',
                    }"
                  />
                } @else {
                  <trad key="ui.etat.encours" />
                }
                <br />
                <span class="doux petit">
                  <trad
                    key="ui.component.operation_timeline.reference"
                    [interpolation]="{ reference: tenu.idOperation }"
                  />
                </span>
              </span>
            } @else {
              <span class="attente" aria-busy="true"></span>
            }
            <span class="montant tenu">
              {{ tenu.montant | format: 'amount' }}&nbsp;€<br />
              <span class="doux petit">
                {{ tenu.nbParts | format: 'nb_parts' }} <trad key="ui.component.liste_avoirs.parts" />
              </span>
            </span>
          </li>
        }
      </ul>
    </mat-dialog-content>
    <mat-dialog-actions>
      <button type="button" class="bouton bouton--fort" mat-dialog-close><trad key="ui.button.close" /></button>
    </mat-dialog-actions>
  `,
  styles: `
    /* The amount stands beside what holds it. */
    li > :first-child {
      flex: 1;
    }
    .tenu {
      text-align: right;
    }
    .petit {
      font-weight: 400;
    }
  `,
  providers: [EnCoursProvider],
})
export class PartsImmobiliseesComponent {
  protected readonly fond = inject<FondsArbitrable>(MAT_DIALOG_DATA);
  protected getEcheance = ({ dateEcheance }: Immobilise) => TITRES_DISPONIBILITES[getQuand(dateEcheance)];
  protected readonly enCours = inject(EnCoursProvider).enCours;
  protected readonly getCleLibelle = getCleLibelle;
  protected readonly getCleGenre = getCleGenre;
  /** The order that somebody has given on a day, and that holds parts. */
  protected getDemande = (ordres: readonly Operation[], id: string) =>
    ordres.find((ordre) => ordre.idOpeInd === id && getGenre(ordre).isDemande && ordre.dateDeLaDemande);
  protected isCourrier = (ordres: readonly Operation[], id: string) =>
    ordres.some((ordre) => ordre.idOpeInd === id && getGenre(ordre).lettre === 'echeance');
  protected readonly partsDiff = getReste(this.fond.nbPartsTotal, [this.fond.nbPartsArbitrable], 6);
}
