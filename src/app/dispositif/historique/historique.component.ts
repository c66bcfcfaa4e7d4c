import { Component, computed, effect, inject, input, signal, untracked } from '@angular/core';
import { type Carte, type HistoriquePositions } from '@app/core/dispositifs';
import { getAujourdhui, getJour, getMonthsBetweenDates } from '@app/core/utils/dates';
import { getSomme } from '@app/core/utils/money';
import { getCourbe, getPlancher } from '@app/shared/fonds/graphique/courbe';
import { GraphiqueComponent } from '@app/shared/fonds/graphique/graphique.component';
import { getCouleurFamille } from '@app/shared/fonds/grille-pilote/grille';
import { TradComponent, TranslatePipe } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { Store } from '@ngxs/store';
import { LexivoState, LexivoProvider } from '@vek/texts';
import { filter } from 'rxjs';
import { getPeriodeInitiale, getPeriodesOffertes } from './periodes';
import { DispositifsProvider } from '../dispositif.provider';

/** How the balance of a plan went, over a period that the saver chooses. */
@Component({
  selector: 'app-historique',
  imports: [FormatPipe, GraphiqueComponent, TradComponent, TranslatePipe],
  templateUrl: './historique.component.html',
  styles: `
    header {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      justify-content: space-between;
      gap: var(--e2);
    }
    .champ select {
      height: 44px;
    }
  `,
})
export class HistoriqueComponent {
  private readonly provider = inject(DispositifsProvider);
  private readonly lexivo = inject(LexivoProvider);
  private readonly lng = inject(Store).selectSignal(LexivoState.activeLng);

  readonly carte = input.required<Carte>();
  /** What is on its way to the plan: the balance of today lacks it. */
  readonly enRoute = input(0);

  /** The card comes anew with each answer that completes it: only another plan or amount has another history. */
  private readonly cle = computed(() => `${this.carte().codeDispositifMetier}/${this.carte().mtBrut}`);
  protected readonly periode = signal(12);
  private isChoisie = false;
  protected readonly ageEnMois = signal<number | undefined>(undefined);
  protected readonly periodes = computed(() => getPeriodesOffertes(this.ageEnMois()));
  /** "jeune" for a plan whose history is too short to be drawn, "vide" for a period that knows nothing. */
  protected readonly state = signal<HistoriquePositions | 'attente' | 'echec' | 'jeune' | 'vide'>('attente');
  private readonly points = computed(() => {
    const historique = this.state();
    if (typeof historique === 'string') return [];
    const aujourdhui = getJour(getAujourdhui());
    return historique.listegrapheHistoriqueMvDetailDto.map(({ date, montant }) => ({
      date,
      montant: getSomme([montant, getJour(date) === aujourdhui && this.enRoute()].map(Number)),
    }));
  });
  protected readonly graphique = computed(() => {
    const historique = this.state();
    if (typeof historique === 'string') return undefined;
    return getCourbe({
      points: this.points(),
      couleur: getCouleurFamille(this.provider.famille()),
      duree: historique.duree,
      lng: this.lng(),
      titres: {
        date: this.lexivo.translateText('ui.component.highchart.label.date'),
        montant: this.lexivo.translateText('ui.component.highchart.label.montant'),
      },
    });
  });

  /** Where the scale starts, when that is not zero. */
  protected readonly plancher = computed(() => getPlancher(this.points().map(({ montant }) => montant)));

  constructor() {
    effect(() => {
      this.cle();
      untracked(() => this.load());
    });
  }

  /** The period that was chosen does not tell whether the plan is too young. */
  protected load() {
    if (!this.isChoisie || !this.ageEnMois()) this.open();
    if (this.isChoisie) this.loadNewGraphe(this.periode());
  }

  /** Opens on the longest period, up to a year, that the plan's age fills. */
  private open() {
    this.state.set('attente');
    this.getHistorique(12).subscribe({
      next: ({ listegrapheHistoriqueMvDetailDto: [premier] }) => {
        const periode = getPeriodeInitiale(premier?.date, getAujourdhui());
        if (!periode) return this.state.set('jeune');
        if (!this.isChoisie) this.loadNewGraphe(periode);
        this.findAge();
      },
      error: () => !this.isChoisie && this.state.set('echec'),
    });
  }

  /** Loads the history. An answer that comes once another plan or amount is shown is dropped. */
  private getHistorique(duree: number) {
    const cle = this.cle();
    return this.provider.getHistorique(this.carte(), duree).pipe(filter(() => this.cle() === cle));
  }

  private findAge() {
    this.getHistorique(60).subscribe({
      next: ({ listegrapheHistoriqueMvDetailDto: [premier] }) =>
        this.ageEnMois.set(premier && getMonthsBetweenDates(premier.date, getAujourdhui())),
      error: () => undefined,
    });
  }

  protected choisir(periode: number) {
    this.isChoisie = true;
    this.loadNewGraphe(periode);
  }

  protected loadNewGraphe(periode: number) {
    this.periode.set(periode);
    this.state.set('attente');
    // The plan may turn out too young for any.
    const isAsked = () => this.periode() === periode && this.state() === 'attente';
    this.getHistorique(periode).subscribe({
      next: (historique) => {
        if (isAsked()) this.state.set(historique.listegrapheHistoriqueMvDetailDto.length ? historique : 'vide');
      },
      error: () => isAsked() && this.state.set('echec'),
    });
  }

  protected unit(periode: number) {
    if (periode < 12) return 'mois';
    return periode === 12 ? 'un_an' : 'ans';
  }
}
