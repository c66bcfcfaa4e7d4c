import { Component, computed, inject, input } from '@angular/core';
import { isRetraitBloque } from '@app/core/operation/ordres-ouverts';
import { labelTradMoisAnnee } from '@app/core/utils/dates';
import { CompteAVerifierComponent } from '@app/shared/identite/iban/compte-a-verifier.component';
import { ComptePaiementService } from '@app/shared/identite/iban/compte-paiement.service';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { PriceDirective } from '@app/shared/texte/price.directive';
import { Store } from '@ngxs/store';
import { type OperationProgrammee } from './programmes';

/** A regular payment or withdrawal: how much, how often, next time, and until when. */
@Component({
  selector: 'app-carte-programme',
  imports: [CompteAVerifierComponent, FormatPipe, PriceDirective, TradComponent],
  template: `
    @let op = operation();
    <h2>
      <trad [key]="titre()" [interpolation]="{ titreDispositif: op.plans[0], plans: op.plans | format: 'noms' }" />
    </h2>
    @if (op.retrait?.natureFiscale; as nature) {
      <p class="doux petit">
        <trad [key]="'profil#ui.page.profil.operations_programmes.ss_titre_' + nature.toLowerCase()" />
      </p>
    }
    <p class="montant--total" appPrice [price]="op.montantNet"></p>
    @if (op.frais && op.frais > 0) {
      <p class="doux petit">
        <trad
          key="profil#ui.page.profil.operations_programmes.dont_frais"
          [interpolation]="{ frais: op.frais | format: 'amount' }"
        />
      </p>
    }
    <ul class="lignes">
      @if (op.codeFrequence; as frequence) {
        <li>
          <span class="doux"><trad key="profil#ui.page.profil.operations_programmes.frequence" /></span>
          <span><trad [key]="'ui.label.frequence.' + frequence.toLowerCase()" [fallback]="frequence" /></span>
        </li>
      }
      @let isBloque = op.retrait && isRetraitBloque();
      @if (!isFini() && (isBloque || op.dateProchainInvestissement || op.retrait?.isEnAttente || op.isFerme)) {
        <li>
          <span class="doux"><trad key="profil#ui.page.profil.operations_programmes.prochain" /></span>
          <span class="prochain">
            @if (isBloque) {
              <trad key="profil#ui.page.profil.operations_programmes.apres_blocage" />
            } @else if (op.retrait?.isEnAttente) {
              <trad key="profil#ui.page.profil.operations_programmes.apres_changement" />
            } @else if (!op.dateProchainInvestissement) {
              <trad
                [key]="
                  'profil#ui.page.profil.operations_programmes.apres_reouverture' + (op.versement ? '_versement' : '')
                "
              />
            } @else {
              {{ op.dateProchainInvestissement | format: 'date' : formatDate() }}
              @if (op.retrait?.prochainMontant; as montant) {
                <br /><trad
                  key="ui.component.effet.environ"
                  [interpolation]="{ montant: montant | format: 'amount' }"
                />
              }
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
        @if (paiement.masque(); as compte) {
          <li>
            <span class="doux"><trad key="ui.component.effet.compte" /></span>
            <span>{{ compte }}</span>
          </li>
        }
        <!-- Nobody knows how much of what comes in it will take. -->
        @if (isFini() ? !retrait.isVerse : retrait.montantRestant) {
          <li>
            <span class="doux"><trad key="profil#ui.page.profil.operations_programmes.restant" /></span>
            <span class="montant">{{ retrait.montantRestant | format: 'amount' }}&nbsp;€</span>
          </li>
        }
        @if (!isFini() && retrait.duree !== 'inconnue') {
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
    @if (op.retrait?.isVerse) {
      <p class="message message--info"><trad key="profil#ui.page.profil.operations_programmes.versements" /></p>
    } @else if (isFini() && op.retrait?.demandee !== 'transfert_recu') {
      <p class="message message--attention"><trad key="profil#ui.page.profil.operations_programmes.arret" /></p>
    }
    @if (!isFini() && op.retrait?.plusTot; as plusTot) {
      <p class="message message--info"><trad [key]="'ui.component.effet.reguliers.' + plusTot" /></p>
    }
    @if (op.retrait?.isSelonVersement) {
      <p class="message message--info"><trad key="ui.component.effet.reguliers.versement" /></p>
    }
    @if (op.retrait?.demandee; as demandee) {
      <p class="message message--info"><trad [key]="'profil#ui.page.profil.operations_programmes.' + demandee" /></p>
    }
    @if (op.retrait?.isIncertain) {
      <p class="message message--info"><trad key="profil#ui.page.profil.operations_programmes.incertain" /></p>
    }
    @if (op.retrait) {
      <app-compte-a-verifier />
    }
  `,
  styles: `
    .prochain {
      text-align: end;
    }
  `,
  host: { class: 'formulaire' },
})
export class CarteProgrammeComponent {
  readonly operation = input.required<OperationProgrammee>();

  protected readonly isRetraitBloque = inject(Store).selectSignal(isRetraitBloque);
  protected readonly labelDuree = labelTradMoisAnnee;
  protected readonly formatDate = computed(() => (this.operation().retrait ? 'MMMM yyyy' : undefined));
  /** Other orders take all that it was to draw on. */
  protected readonly isFini = computed(() => {
    const { retrait, isFerme } = this.operation();
    return retrait?.montantRestant === 0 && !isFerme && !retrait.isInconnu;
  });
  /** Withdrawals arrive there. */
  protected readonly paiement = inject(ComptePaiementService);
  protected readonly titre = computed(() => {
    const { retrait, plans } = this.operation();
    if (!plans[0]) return 'profil#ui.page.profil.operations_programmes.titre_carte_sans_nom';
    const epargne = retrait?.natureFiscale ? '_epargne_retraite' : '_epargne_salariale';
    return `profil#ui.page.profil.operations_programmes.titre_carte${retrait ? epargne : ''}${plans.length > 1 ? '_plans' : ''}`;
  });
}
