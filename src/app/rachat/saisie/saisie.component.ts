import { Component, computed, inject, signal } from '@angular/core';
import { RouterLink } from '@angular/router';
import { getSaisi } from '../ordre';
import { getReste, getSomme } from '@app/core/utils/money';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { ThemeDispositifPipe } from '@app/shared/texte/theme-dispositif.pipe';
import { tagRachat } from '../tag';
import { RachatProvider } from '../rachat.provider';

/** From which plans? Each opens its own page. */
@Component({
  selector: 'app-rachat-saisie',
  imports: [EtapeComponent, FormatPipe, RouterLink, ThemeDispositifPipe, TradComponent],
  template: `<app-etape
    [numero]="numero()"
    [total]="provider.chemin().length"
    [titre]="'rachat#ui.page.rachat.titre_sous_page.saisie' + suffixe()"
    retour="/rachat/choix-remboursement"
    [tag]="tag"
    [raison]="isTotal() || saisi() ? '' : 'rachat#ui.page.rachat.raison.montant'"
    [pending]="pending()"
    (suivant)="next()"
  >
    <p sousTitre class="doux"><trad [key]="'rachat#ui.page.rachat.saisie.saisie_intro' + suffixe()" /></p>
    <div class="cartes">
      @for (carte of cartes(); track carte.code) {
        <a
          class="carte dispositif"
          [class]="'dispositif--' + (carte.typeDispositif | themeDispositif: 'famille')"
          routerLink="/rachat/saisie-detail"
          [queryParams]="{ code: carte.code }"
        >
          <span>
            <strong>{{ carte.libelle }}</strong>
            @if (provider.isMultiEntreprise()) {
              <br /><span class="doux petit">{{ carte.entreprise }}</span>
            }
          </span>
          <span class="montant">{{ (isTotal() ? carte.max : carte.saisi) | format: 'amount' }}&nbsp;€</span>
          @if (!isTotal()) {
            <span class="doux petit">
              <trad
                key="rachat#ui.page.rachat.saisie.montant_eligible"
                [interpolation]="{ montant: carte.max | format: 'amount' }"
              />
            </span>
          }
          <span class="lien">
            <trad
              [key]="
                'rachat#ui.page.rachat.saisie.' +
                (isTotal() ? 'consult_placement_or_seuil' : carte.saisi ? 'montant_modif' : 'montant_select')
              "
            />
          </span>
        </a>
      }
    </div>
    @if (failed()) {
      <p class="message message--erreur" role="alert"><trad key="rachat#ui.page.rachat.echec_simulation" /></p>
    }
    @if (!isTotal()) {
      <p pied>
        <trad
          key="rachat#ui.page.rachat.saisie.total"
          [interpolation]="{ montant: saisi() | format: 'amount', reste: reste() | format: 'amount' }"
        />
      </p>
    }
  </app-etape>`,
  styles: `
    .lien {
      color: var(--marque-sombre);
      text-decoration: underline;
      text-underline-offset: 3px;
    }
  `,
})
export class RachatSaisieComponent {
  protected readonly provider = inject(RachatProvider);
  protected readonly tag = tagRachat('choix_montant_manuel_dispositifs');
  protected readonly pending = signal(false);
  protected readonly failed = signal(false);

  protected readonly isTotal = computed(() => this.provider.retrait().choix !== 'PARTIEL');
  protected readonly suffixe = computed(() => (this.isTotal() ? '_rachtotal' : ''));
  protected readonly numero = computed(() => this.provider.numero(this.isTotal() ? 'choix-remboursement' : 'saisie'));
  protected readonly cartes = computed(() =>
    this.provider.cartes().map((carte) => ({ ...carte, saisi: getSaisi(this.provider.retrait().saisies[carte.code]) })),
  );
  protected readonly saisi = computed(() => getSomme(this.cartes().map(({ saisi }) => saisi)));
  protected readonly reste = computed(() => getReste(this.provider.max(), [this.saisi()]));

  protected async next() {
    if (this.pending()) return;
    this.pending.set(true);
    this.failed.set(false);
    try {
      await this.provider.avancerApresMontants(this.isTotal() ? 'choix-remboursement' : 'saisie');
    } catch {
      this.failed.set(true);
    } finally {
      this.pending.set(false);
    }
  }
}
