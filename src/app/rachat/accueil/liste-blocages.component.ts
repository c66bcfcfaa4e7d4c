import { Component, inject } from '@angular/core';
import { PriceDirective } from '@app/shared/texte/price.directive';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { getQuand } from '@app/core/dispositifs';
import { type Blocage, type GroupeBlocages } from '../blocages';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { LexivoComponent, TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';

const TEXTES = { maintenant: 'depuis', date: 'jusque', retraite: 'retraite', inconnu: 'sans_date' };

/** The money that can't be had, and what holds it. */
export interface DonneesBlocages {
  montant: number;
  groupes: GroupeBlocages[];
}

/** Why some money can't be had, plan by plan. */
@Component({
  selector: 'app-liste-blocages-rachat',
  imports: [FormatPipe, LexivoComponent, MatDialogModule, PriceDirective, TelephoneComponent, TradComponent],
  template: `
    <h2 mat-dialog-title><trad key="rachat#ui.page.rachat.blocages.titre" /></h2>
    <mat-dialog-content>
      <p class="montant--total" appPrice [price]="montant"></p>
      @for (groupe of groupes; track $index) {
        <section>
          @if (groupes.length > 1) {
            <h3>{{ groupe.libelle }}</h3>
          }
          <ul class="lignes">
            @for (blocage of groupe.blocages.concat(groupe.enCours); track $index) {
              <li>
                <span>
                  {{ blocage.libelleFonds }}<br />
                  <span class="doux petit">
                    @if (blocage.operation; as operation) {
                      <lexivo ns="suivi,quor-core:operations"
                        ><ng-template><trad [key]="operation[0]" [fallback]="operation[1]" /></ng-template
                      ></lexivo>
                    }
                    <trad
                      [key]="'rachat#ui.page.rachat.blocages.' + getTexte(blocage)"
                      [interpolation]="{ date: blocage.dtEcheance | format: 'date' }"
                    />
                    @if (blocage.nbParts) {
                      <br />{{ blocage.nbParts | format: 'nb_parts' }} <trad key="ui.component.liste_avoirs.parts" />
                    }
                  </span>
                </span>
                @if (blocage.montant) {
                  <span class="montant">{{ blocage.montant | format: 'amount' }}&nbsp;€</span>
                }
              </li>
            }
          </ul>
        </section>
      } @empty {
        <p><trad key="rachat#ui.page.rachat.blocages.inconnus" /></p>
        <app-telephone />
      }
    </mat-dialog-content>
    <mat-dialog-actions>
      <button type="button" class="bouton bouton--fort" mat-dialog-close><trad key="ui.button.close" /></button>
    </mat-dialog-actions>
  `,
})
export class ListeBlocagesRachatComponent {
  private readonly data = inject<DonneesBlocages>(MAT_DIALOG_DATA);
  protected readonly montant = this.data.montant;
  protected readonly groupes = this.data.groupes.filter(({ blocages, enCours }) => blocages.length || enCours.length);
  protected getTexte = ({ operation, dtEcheance }: Blocage) =>
    operation ? 'en_cours' : TEXTES[dtEcheance ? getQuand(dtEcheance) : 'inconnu'];
}
