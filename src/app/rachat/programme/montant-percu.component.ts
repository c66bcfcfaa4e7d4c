import { Component, computed, inject, signal } from '@angular/core';
import { ChampMontantComponent } from '@app/shared/champs/champ-montant.component';
import { InputSliderComponent } from '@app/shared/champs/input-slider.component';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { TradComponent, TranslatePipe } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { tagRachat } from '../tag';
import { BilanProgrammeComponent } from './bilan-programme.component';
import { RachatProvider } from '../rachat.provider';

/** How much each time? */
@Component({
  selector: 'app-rachat-montant-percu',
  imports: [
    BilanProgrammeComponent,
    ChampMontantComponent,
    EtapeComponent,
    FormatPipe,
    InputSliderComponent,
    TradComponent,
    TranslatePipe,
  ],
  template: `<app-etape
    [chemin]="provider.chemin"
    [titre]="'rachat#ui.page.rachat.titre_sous_page.montant-percu_' + frequence.periodicite.toLowerCase()"
    [tag]="tag"
    [raison]="raison()"
    (suivant)="next()"
  >
    <section class="carte formulaire">
      <div class="champ">
        <label for="montant"><trad key="rachat#ui.page.rachat.montant-percu.montant" /></label>
        <app-champ-montant champ="montant" decritPar="bornes" [max]="max" [(montant)]="montant" />
        <span id="bornes" class="doux petit">
          <trad
            key="rachat#ui.page.rachat.montant-periode.bornes"
            [interpolation]="{ min: min | format: 'amount', max: max | format: 'amount' }"
          /><br />
          <trad
            [key]="'rachat#ui.page.rachat.montant-percu.pourquoi_' + (echeances ? 'date' : 'total')"
            [interpolation]="{ nombre: echeances ?? limites?.echeancesMin, annees: limites?.anneesMax }"
          />
        </span>
      </div>
      <app-input-slider
        name="montant"
        [text]="'rachat#ui.page.rachat.montant-percu.curseur' | translate"
        [min]="min"
        [max]="max"
        [value]="montant() ?? min"
        (valueChange)="montant.set($event)"
      />
      <app-bilan-programme role="status" [compte]="compte()" />
    </section>
  </app-etape>`,
})
export class RachatMontantPercuComponent {
  protected readonly provider = inject(RachatProvider);
  protected readonly tag = tagRachat('montant_percu');

  protected readonly frequence = this.provider.programme.frequence()!;
  protected readonly min = this.provider.programme.bornes()[0];
  protected readonly max = this.provider.programme.bornes()[1];
  private readonly cadre = this.provider.programme.cadre();
  /** Their number, where the last month was chosen. */
  protected readonly echeances = this.cadre && 'echeances' in this.cadre ? this.cadre.echeances : undefined;
  protected readonly limites = this.provider.programme.limites();
  protected readonly montant = signal<number | undefined>(this.provider.reponses().montant ?? this.min);

  /** Too small an amount is told as the smallest would be, and too large a one as the largest. */
  protected readonly compte = computed(() =>
    this.provider.programme.compter(Math.min(this.max, Math.max(this.min, this.montant() ?? 0))),
  );
  protected readonly raison = computed(() => {
    const montant = this.montant() ?? 0;
    // One that was chosen before may be too large by now.
    const faux = montant < this.min ? 'min' : montant > this.max ? 'max' : '';
    return faux && `rachat#ui.page.rachat.raison.echeance_${faux}`;
  });

  protected next() {
    if (this.raison()) return;
    this.provider.flux.repondre({ montant: this.montant() });
    this.provider.chemin.avancer();
  }
}
