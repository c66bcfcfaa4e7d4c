import { Component, computed, inject, signal } from '@angular/core';
import { type Cadre, getEcheance } from '@app/core/rachat';
import { ChampMontantComponent } from '@app/shared/champs/champ-montant.component';
import { InputSliderComponent } from '@app/shared/champs/input-slider.component';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { TradComponent, TranslatePipe } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { tagRachat } from '../tag';
import { BilanProgrammeComponent } from './bilan-programme.component';
import { ExistantsInconnusComponent } from './existants-inconnus.component';
import { RachatProvider } from '../rachat.provider';

/** How much each time? */
@Component({
  selector: 'app-rachat-montant-percu',
  imports: [
    BilanProgrammeComponent,
    ChampMontantComponent,
    EtapeComponent,
    ExistantsInconnusComponent,
    FormatPipe,
    InputSliderComponent,
    TradComponent,
    TranslatePipe,
  ],
  template: `<app-etape
    [titre]="
      'rachat#ui.page.rachat.titre_sous_page.montant-percu'
        | translate: { periodicite: 'ui.label.frequence.' + frequence.periodicite.toLowerCase() + '_adj' | translate }
    "
    [tag]="tag"
    [raison]="raison()"
    (suivant)="next()"
  >
    <app-existants-inconnus />
    <section class="carte formulaire">
      <div class="champ">
        <label for="montant"><trad key="rachat#ui.page.rachat.montant-percu.montant" /></label>
        <app-champ-montant
          champ="montant"
          decritPar="bornes"
          [isHorsLimite]="!!montant() && !!raison()"
          [(montant)]="montant"
        />
        @if (trop(); as trop) {
          <div id="bornes" class="message message--attention formulaire" role="alert">
            <p><trad [key]="trop.texte" [interpolation]="trop.valeurs" /></p>
            @if (trop.cadre; as cadre) {
              <button type="button" class="bouton bouton--clair" (click)="provider.flux.repondre({ cadre })">
                <trad [key]="trop.texte + '_changer'" [interpolation]="trop.valeurs" />
              </button>
            }
          </div>
        } @else {
          <span id="bornes" class="doux petit">
            <trad
              [key]="'rachat#ui.page.rachat.montant-periode.' + (isUnique() ? 'seul' : 'bornes')"
              [interpolation]="{ min: min() | format: 'amount', max: max() | format: 'amount' }"
            /><br />
            <trad
              [key]="'rachat#ui.page.rachat.montant-percu.pourquoi_' + (echeances() ? 'date' : 'total')"
              [interpolation]="{ nombre: echeances() ?? limites?.echeancesMin, annees: limites?.anneesMax }"
            />
          </span>
        }
      </div>
      @if (!isUnique()) {
        <app-input-slider
          name="montant"
          [text]="'rachat#ui.page.rachat.montant-percu.curseur' | translate"
          [min]="min()"
          [max]="max()"
          [value]="curseur()"
          [valeur]="(curseur() | format: 'amount') + ' €'"
          (valueChange)="montant.set($event)"
        />
      }
      <app-bilan-programme role="status" [compte]="compte()" />
    </section>
  </app-etape>`,
  styles: `
    .message {
      margin-top: var(--e2);
    }
  `,
})
export class RachatMontantPercuComponent {
  protected readonly provider = inject(RachatProvider);
  protected readonly tag = tagRachat('montant_percu');

  private readonly format = inject(FormatPipe);
  protected readonly frequence = this.provider.programme.frequence()!;
  protected readonly min = computed(() => this.provider.programme.bornes()[0]);
  protected readonly max = computed(() => this.provider.programme.bornes()[1]);
  /** Another one needs another frame. */
  protected readonly isUnique = computed(() => this.min() === this.max());
  /** Their number, where the last month was chosen. */
  protected readonly echeances = computed(() => {
    const cadre = this.provider.programme.cadre();
    return cadre && 'echeances' in cadre ? cadre.echeances : undefined;
  });
  protected readonly limites = this.provider.programme.limites();
  protected readonly montant = signal<number | undefined>(this.provider.reponses().montant ?? this.min());

  /** Another frame moves its end: it stands where that end allows. */
  protected readonly curseur = computed(() => Math.min(this.max(), this.montant() ?? this.min()));

  /** What is typed stays: why it is too much, and what would allow it. */
  protected readonly trop = computed(() => {
    const [montant, cadre] = [this.montant() ?? 0, this.provider.programme.cadre()];
    if (montant <= this.max() || !cadre) return undefined;
    const possible = this.provider.programme.getCadrePour(montant);
    const dire = (un: Cadre) =>
      'total' in un
        ? this.format.transform(un.total, 'amount')
        : this.format.transform(this.getFin(un.echeances), 'date', 'MMMM yyyy');
    return {
      texte: `rachat#ui.page.rachat.montant-percu.trop${possible ? ('total' in possible ? '_total' : '_date') : ''}`,
      valeurs: {
        montant: this.format.transform(montant, 'amount'),
        avant: dire(cadre),
        nombre: this.limites?.echeancesMin,
        possible: possible ? dire(possible) : this.format.transform(this.provider.programme.plafond(), 'amount'),
      },
      cadre: possible,
    };
  });
  protected readonly compte = computed(() =>
    this.raison() ? undefined : this.provider.programme.compter(this.montant() ?? 0),
  );
  protected readonly raison = computed(() => {
    const montant = this.montant();
    if (!montant) return 'rachat#ui.page.rachat.raison.montant';
    const faux = montant < this.min() ? 'min' : this.trop() ? 'max' : '';
    return faux && `rachat#ui.page.rachat.raison.echeance_${faux}`;
  });

  constructor() {
    this.provider.flux.retenir('montant', this.montant);
  }

  private getFin = (echeances: number) => getEcheance(this.frequence.premiere, this.frequence.periodicite, echeances);

  protected next() {
    if (this.raison()) return;
    this.provider.flux.repondre({ montant: this.montant() });
    this.provider.chemin.avancer();
  }
}
