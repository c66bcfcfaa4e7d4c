import { Component, computed, ElementRef, inject, input, linkedSignal, signal } from '@angular/core';
import { donnerFocus } from '@app/core/app/focus';
import { type PositionFonds } from '@app/core/dispositifs';
import { injectIsEcranLarge } from '@app/core/utils/ecran';
import { parTranches } from '@app/core/utils/tranches';
import { IconeComponent } from '@app/shared/page/icone.component';
import { TradComponent } from '@app/shared/texte';
import { getFinCommune, NotesPerformancesComponent } from '@app/shared/fonds/notes-performances.component';
import { RiskBulletComponent } from '@app/shared/fonds/risk-bullet.component';
import { NomFondsComponent } from './nom-fonds.component';
import { type CleTri, getPerformance, getValeur, trier, VALEURS, type ValeurFonds } from './tri';
import { ValeurFondsComponent } from './valeur-fonds.component';

/** Time for which the list says that it grows. */
const PAUSE = 400;

interface Tri {
  cle: CleTri;
  /** Absent while the key is chosen but not sorted by. */
  sens?: 'desc' | 'asc';
}

/** The funds of a plan, or of a part of it: a table where there is room, else a list. Both sort alike. */
@Component({
  selector: 'app-support-list',
  imports: [
    IconeComponent,
    NomFondsComponent,
    NotesPerformancesComponent,
    RiskBulletComponent,
    TradComponent,
    ValeurFondsComponent,
  ],
  templateUrl: './support-list.component.html',
  styleUrl: './support-list.component.css',
})
export class SupportListComponent {
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  readonly supportList = input.required<PositionFonds[]>();
  /** Further funds that the plan offers. */
  readonly allSupportList = input<PositionFonds[]>([]);
  readonly displayPmv = input(false);
  /** False while the plan is shown as it was: its funds then can't be opened. */
  readonly dateInPresent = input(true);
  readonly codeDispositifMetier = input.required<string>();
  protected readonly plan = computed(() => (this.dateInPresent() ? this.codeDispositifMetier() : undefined));

  protected readonly isLarge = injectIsEcranLarge(1160);
  protected readonly cles = computed(() => {
    const cles: CleTri[] = ['total', 'percent', 'part', 'levelOfRisk', 'perf1', 'perf5', 'perf5Cumul'];
    if (this.displayPmv()) cles.push('estimateValue');
    if (this.fonds().some(VALEURS.horizonPlacement)) cles.push('horizonPlacement');
    return cles;
  });
  protected readonly titres = computed((): CleTri[] => ['libelle', ...this.cles()]);
  protected readonly isLoading = signal(false);
  /** A plan that holds nothing shows at once what it offers. */
  protected readonly showsAll = linkedSignal(() => !this.supportList().length);
  protected readonly displayButtonMore = computed(() => !this.showsAll() && this.allSupportList().length > 0);

  /** Those in sight. */
  protected readonly performances = computed(() => {
    const cles = this.isLarge() ? this.cles() : this.montrees();
    return this.fonds().flatMap((fond) => cles.flatMap((cle) => getPerformance(fond, cle) ?? []));
  });
  protected readonly fin = computed(() => getFinCommune(this.performances()));

  protected readonly tri = signal<Tri>({ cle: 'total', sens: 'desc' });
  /** The sort that the rows stand in. */
  private readonly ordre = signal<Required<Tri>>({ cle: 'total', sens: 'desc' });
  private readonly fonds = computed(() =>
    this.showsAll() ? [...this.supportList(), ...this.allSupportList()] : this.supportList(),
  );
  /** Figures of each row, worked out once for a list: a sort only moves the rows. */
  private readonly figures = computed(
    () =>
      new Map(this.fonds().map((fond) => [fond, { fond, valeurs: this.cles().map((cle) => getValeur(fond, cle)) }])),
  );
  protected readonly lignes = parTranches(
    computed(() => {
      const { cle, sens } = this.ordre();
      return trier(this.fonds(), cle, sens === 'asc').map((fond) => this.figures().get(fond)!);
    }),
  );

  /** What a line of the list shows: its name and its risk stand there anyway, and an amount says whether it rises. */
  private readonly montrees = computed((): CleTri[] => {
    const { cle } = this.tri();
    return ['total', 'levelOfRisk', 'libelle'].includes(cle) ? ['total', 'perf1'] : [cle];
  });
  protected getMontrees(valeurs: readonly ValeurFonds[]) {
    const [premiere] = this.montrees();
    return valeurs.filter(
      ({ cle, valeur }) => cle === premiere || (valeur !== undefined && this.montrees().includes(cle)),
    );
  }

  /** A button of the list first chooses what is shown, then sorts by it. */
  protected filterSupport(cle: CleTri) {
    if (this.tri().cle === cle) this.sort(cle);
    else this.tri.set({ cle });
  }

  /** A column title sorts at once. */
  protected filterTableSupport(cle: CleTri) {
    this.sort(cle);
  }

  /** The largest first, names from A on; then the other way. */
  private sort(cle: CleTri) {
    const current = this.tri();
    const premier = cle === 'libelle' ? 'asc' : 'desc';
    const autre = cle === 'libelle' ? 'desc' : 'asc';
    const sens = current.cle === cle && current.sens === premier ? autre : premier;
    this.tri.set({ cle, sens });
    this.ordre.set({ cle, sens });
  }

  protected displayAllSupport() {
    this.isLoading.set(true);
    setTimeout(() => {
      this.showsAll.set(true);
      this.tri.set({ cle: 'total', sens: 'desc' });
      this.ordre.set({ cle: 'total', sens: 'desc' });
      this.isLoading.set(false);
      const premier = this.supportList().length;
      setTimeout(() => this.atteindre(premier));
    }, PAUSE);
  }

  /** The keyboard goes on with the first of those that have come. */
  private atteindre(numero: number) {
    if (document.activeElement !== document.body) return;
    donnerFocus(this.element.querySelectorAll('tbody tr, li')[numero]?.querySelector('a'));
  }
}
