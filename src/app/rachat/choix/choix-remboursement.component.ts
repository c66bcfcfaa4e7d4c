import { Component, computed, inject, signal } from '@angular/core';
import { RouterLink } from '@angular/router';
import { type ChoixRachat } from '../ordre';
import { getReste, getSomme } from '@app/core/utils/money';
import { CartesChoixComponent } from '@app/shared/champs/cartes-choix.component';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { tagRachat } from '../tag';
import { RachatProvider } from '../rachat.provider';

/** All of it, or a part? */
@Component({
  selector: 'app-rachat-choix-remboursement',
  imports: [CartesChoixComponent, EtapeComponent, FormatPipe, RouterLink, TradComponent],
  template: `<app-etape
    [numero]="provider.numero('choix-remboursement')"
    [total]="provider.chemin().length"
    titre="rachat#ui.page.rachat.titre_sous_page.choix_remboursement"
    [retour]="provider.precedente('choix-remboursement')"
    [tag]="tag"
    [raison]="choisi() ? '' : 'rachat#ui.page.rachat.raison.choix'"
    [pending]="pending()"
    (suivant)="next()"
  >
    <p sousTitre class="doux">
      <trad
        key="rachat#ui.page.rachat.choix_remboursement.intro_warning"
        [interpolation]="{ montant: provider.max() | format: 'amount' }"
      />
    </p>
    <app-cartes-choix
      nom="choix"
      [choix]="choix()"
      [choisi]="choisi()"
      (choisiChange)="provider.flux.repondre({ choix: $any($event) })"
    />
    @if (deduits() && choisi() !== 'TOTAL-VVDF') {
      <p class="message message--attention">
        <trad
          key="rachat#ui.page.rachat.choix_remboursement.eparne_total_vvdf_warning"
          [interpolation]="{ montant: deduits() | format: 'amount' }"
        />
      </p>
    }
    @if (provider.avoirs() === 'INDISPO' && choisi() === 'PARTIEL') {
      <p class="message message--attention">
        <trad key="rachat#ui.page.rachat.choix_remboursement.une_fois" />
      </p>
    }
    @if (choisi() && choisi() !== 'PARTIEL' && hasSeuils()) {
      <a class="bouton bouton--lien" routerLink="/rachat/saisie">
        <trad key="rachat#ui.page.rachat.saisie.consult_placement_or_seuil" />
      </a>
    }
    @if (failed()) {
      <p class="message message--erreur" role="alert"><trad key="rachat#ui.page.rachat.echec_simulation" /></p>
    }
  </app-etape>`,
})
export class RachatChoixRemboursementComponent {
  private readonly format = inject(FormatPipe);
  protected readonly provider = inject(RachatProvider);
  protected readonly tag = tagRachat('choix_remboursement');
  protected readonly pending = signal(false);
  protected readonly failed = signal(false);

  protected readonly choisi = computed(() => this.provider.reponses().choix);
  /** What was deducted from the income, and is taxed with it once withdrawn. */
  protected readonly deduits = computed(() =>
    getSomme(
      this.provider
        .plans()
        .filter(({ naturePoche }) => naturePoche === 'VVDF')
        .flatMap(({ fonds }) => fonds)
        .flatMap(({ mtBrutDispo, mtBrutIndispo }) => [
          mtBrutDispo,
          this.provider.avoirs() === 'INDISPO' ? mtBrutIndispo : 0,
        ]),
    ),
  );
  protected readonly choix = computed(() => {
    const total = this.provider.max();
    const sans = getReste(total, [this.deduits()]);
    const carte = (valeur: ChoixRachat, text: string, montant?: number) => ({
      valeur,
      text: `rachat#ui.page.rachat.choix_remboursement.${text}`,
      detail: montant ? `${this.format.transform(montant, 'amount')}\u00a0€` : undefined,
    });
    return [
      carte('TOTAL', 'eparne_total', total),
      ...(this.deduits() && sans > 0 ? [carte('TOTAL-VVDF', 'eparne_total_vvdf', sans)] : []),
      carte('PARTIEL', 'eparne_partiel'),
    ];
  });
  protected readonly hasSeuils = computed(() =>
    this.provider.plans().some((plan) => plan.fonds.some((fonds) => this.provider.peutAttendre(plan, fonds))),
  );

  protected async next() {
    if (this.pending()) return;
    this.pending.set(true);
    this.failed.set(false);
    try {
      if (this.choisi() === 'PARTIEL') await this.provider.avancer('choix-remboursement');
      else if (await this.accepterTout()) await this.provider.avancerApresMontants('choix-remboursement');
    } catch {
      this.failed.set(true);
    } finally {
      this.pending.set(false);
    }
  }

  private async accepterTout() {
    for (const fonds of this.provider.plans().flatMap((plan) => plan.fonds)) {
      if (!(await this.provider.accepter(fonds))) return false;
    }
    return true;
  }
}
