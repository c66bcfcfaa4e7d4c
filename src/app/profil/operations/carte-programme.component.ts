import { Component, computed, input } from '@angular/core';
import { labelTradMoisAnnee } from '@app/core/utils/dates';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { PriceDirective } from '@app/shared/texte/price.directive';
import { getPlansProgramme, type OperationProgrammee } from './programmes';

/** A regular payment or withdrawal: how much, how often, next time, and until when. */
@Component({
  selector: 'app-carte-programme',
  imports: [FormatPipe, PriceDirective, TradComponent],
  template: `
    @let op = operation();
    <h2>
      <trad
        [key]="titre()"
        [interpolation]="{ titreDispositif: op.libelleDispositifMetier, plans: plans() | format: 'noms' }"
      />
    </h2>
    @if (op.retrait?.natureFiscale; as nature) {
      <p class="doux petit">
        <trad [key]="'profil#ui.page.profil.operations_programmes.ss_titre_' + nature.toLowerCase()" />
      </p>
    }
    <p class="montant--total" appPrice [price]="op.montantNet"></p>
    <ul class="lignes">
      @if (op.codeFrequence; as frequence) {
        <li>
          <span class="doux"><trad key="profil#ui.page.profil.operations_programmes.frequence" /></span>
          <span
            ><trad
              [key]="'profil#ui.page.profil.operations_programmes.frequences.' + frequence.toLowerCase()"
              [value]="frequence"
          /></span>
        </li>
      }
      @if (!isFini() && (op.dateProchainInvestissement || op.retrait?.isEnAttente)) {
        <li>
          <span class="doux"><trad key="profil#ui.page.profil.operations_programmes.prochain" /></span>
          <span>
            @if (op.retrait?.isEnAttente) {
              <trad key="profil#ui.page.profil.operations_programmes.apres_changement" />
            } @else {
              {{ op.dateProchainInvestissement | format: 'date' : formatDate() }}
            }
          </span>
        </li>
      }
      @if (op.nomEntreprise) {
        <li>
          <span class="doux"><trad key="ui.label.entreprise" /></span>
          <span>{{ op.nomEntreprise }}</span>
        </li>
      }
      @if (op.retrait; as retrait) {
        <li>
          <span class="doux"><trad key="profil#ui.page.profil.operations_programmes.restant" /></span>
          <span class="montant">{{ retrait.montantRestant | format: 'amount' }}&nbsp;€</span>
        </li>
        @if (!isFini()) {
          <li>
            <span class="doux"><trad key="profil#ui.page.profil.operations_programmes.duree" /></span>
            <span>
              @if (retrait.duree; as duree) {
                <trad [key]="labelDuree(duree)" [interpolation]="{ annee: duree.annee, mois: duree.mois }" />
              } @else {
                <trad key="profil#ui.page.profil.operations_programmes.epuisement" />
              }
            </span>
          </li>
          @if (retrait.finEstimee; as fin) {
            <li>
              <span class="doux"><trad key="profil#ui.page.profil.operations_programmes.fin_estimee" /></span>
              <span>{{ fin | format: 'date' : 'MMMM yyyy' }}</span>
            </li>
          }
        }
      }
    </ul>
    @if (isFini()) {
      <p class="message message--attention"><trad key="profil#ui.page.profil.operations_programmes.arret" /></p>
    }
  `,
  host: { class: 'formulaire' },
})
export class CarteProgrammeComponent {
  readonly operation = input.required<OperationProgrammee>();

  protected readonly labelDuree = labelTradMoisAnnee;
  protected readonly formatDate = computed(() => (this.operation().retrait ? 'MMMM yyyy' : undefined));
  /** Other orders take all that it was to draw on. */
  protected readonly isFini = computed(() => this.operation().retrait?.montantRestant === 0);
  protected readonly plans = computed(() =>
    getPlansProgramme(this.operation().versement?.vvpInstruction).map(({ titre }) => titre),
  );
  protected readonly titre = computed(() => {
    const { retrait } = this.operation();
    const epargne = retrait?.natureFiscale ? '_epargne_retraite' : '_epargne_salariale';
    const partage = this.plans().length > 1 ? '_plans' : '';
    return `profil#ui.page.profil.operations_programmes.titre_carte${retrait ? epargne : partage}`;
  });
}
