import { Component, inject } from '@angular/core';
import { PriceDirective } from '@app/shared/texte/price.directive';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { getQuand } from '@app/core/dispositifs';
import { type Immobilise, type GroupeImmobilise } from '../immobilise';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { LexivoDirective, TradComponent, TranslatePipe } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { JusquePipe } from '@app/shared/texte/jusque.pipe';

const TEXTES = { maintenant: 'depuis', date: 'jusque', retraite: 'retraite', inconnu: 'sans_date' };

/** The money that can't be had, and what holds it. */
export interface DonneesImmobilise {
  montant: number;
  groupes: GroupeImmobilise[];
}

/** Why some money can't be had, plan by plan. */
@Component({
  selector: 'app-liste-immobilise',
  imports: [
    FormatPipe,
    JusquePipe,
    LexivoDirective,
    MatDialogModule,
    PriceDirective,
    TelephoneComponent,
    TradComponent,
    TranslatePipe,
  ],
  template: `
    <h2 mat-dialog-title><trad key="rachat#ui.page.rachat.immobilise.titre" /></h2>
    <mat-dialog-content>
      <p class="montant--total" appPrice [price]="montant"></p>
      @for (groupe of groupes; track $index) {
        <section>
          @if (groupes.length > 1) {
            <h3>{{ groupe.nom }}</h3>
          } @else {
            <p>{{ groupe.nom }}</p>
          }
          <ul class="lignes">
            @for (parts of groupe.echeances.concat(groupe.enCours); track $index) {
              <li>
                <span>
                  {{ parts.libelleFonds }}<br />
                  <span class="doux petit">
                    @if (parts.operation; as operation) {
                      <ng-container *lexivo="'suivi,quor-core:operations'">
                        @if (parts.reponse; as reponse) {
                          <trad
                            key="rachat#ui.page.rachat.immobilise.reponse"
                            [interpolation]="{
                              courrier: operation[0] | translate: { defaultValue: operation[1] | translate },
                            }"
                          />
                          @if (reponse.isModifiable) {
                            &ngsp;<trad
                              key="rachat#ui.page.rachat.immobilise.modifiable"
                              [interpolation]="{ jusque: reponse.limite | jusque }"
                            />
                          }
                        } @else {
                          <trad [key]="operation[0]" [fallback]="operation[1]" />
                        }
                      </ng-container>
                    }
                    @if (!parts.reponse) {
                      &ngsp;<trad
                        [key]="'rachat#ui.page.rachat.immobilise.' + getTexte(parts, groupe)"
                        [interpolation]="{ date: parts.dtEcheance | format: 'date' }"
                      />
                    }
                    @if (parts.nbParts) {
                      <br />{{ parts.nbParts | format: 'nb_parts' }} <trad key="ui.component.liste_avoirs.parts" />
                    }
                  </span>
                </span>
                @if (parts.montant) {
                  <span class="montant">{{ parts.montant | format: 'amount' }}&nbsp;€</span>
                }
              </li>
            }
          </ul>
        </section>
        @if ($last && isFerme) {
          <p><trad key="rachat#ui.page.rachat.immobilise.appeler" /></p>
          <app-telephone />
        }
      } @empty {
        <p><trad key="rachat#ui.page.rachat.immobilise.inconnus" /></p>
        <app-telephone />
      }
    </mat-dialog-content>
    <mat-dialog-actions>
      <button type="button" class="bouton bouton--fort" mat-dialog-close><trad key="ui.button.close" /></button>
    </mat-dialog-actions>
  `,
})
export class ListeImmobiliseComponent {
  private readonly data = inject<DonneesImmobilise>(MAT_DIALOG_DATA);
  protected readonly montant = this.data.montant;
  protected readonly groupes = this.data.groupes.filter(({ echeances, enCours }) => echeances.length || enCours.length);
  protected getTexte({ operation, dtEcheance }: Immobilise, { isLibere }: GroupeImmobilise) {
    if (operation) return 'en_cours';
    const quand = getQuand(dtEcheance);
    return !dtEcheance || (isLibere && quand !== 'maintenant') ? 'ferme' : TEXTES[quand];
  }
  /** Some of it is free, and can't be had: no record tells why. */
  protected readonly isFerme = this.groupes.some((groupe) =>
    groupe.echeances.some((parts) => [TEXTES.maintenant, 'ferme'].includes(this.getTexte(parts, groupe))),
  );
}
