import { NgTemplateOutlet } from '@angular/common';
import {
  Component,
  computed,
  contentChild,
  inject,
  input,
  linkedSignal,
  model,
  output,
  TemplateRef,
} from '@angular/core';
import { getSomme } from '@app/core/utils/money';
import { parTranches } from '@app/core/utils/tranches';
import {
  ceder,
  changerUnite,
  getDecimales,
  getDefaut,
  getEuros,
  getLimite,
  getMaximum,
  getProposees,
  getReparti,
  getRepartitionOfferte,
  getResteARepartir,
  getTotal,
  isToutFerme,
  type LigneRepartition,
  type Repartition,
} from '@app/core/utils/repartition';
import { ChampMontantComponent } from '../../champs/champ-montant.component';
import { TradComponent, TranslatePipe } from '../../texte';
import { FormatPipe } from '../../texte/format.pipe';

/**
 * Shares an amount out over lines, by hand or with the rest at one touch. What is left stays in view. Without a total
 * the lines make it. `<app-repartition [total]="800" [lignes]="plans()" [(repartition)]="repartition" />`, and
 * `getRaisonRepartition` for why the saver can't go on. `<ng-template #sousLigne let-cle>` stands under each name,
 * `#sousGroupe` under that of a group, of whose first line it gets the key; what is said of the sum stands inside, and
 * stays in view with it.
 */
@Component({
  selector: 'app-repartition',
  imports: [ChampMontantComponent, FormatPipe, NgTemplateOutlet, TradComponent, TranslatePipe],
  templateUrl: './repartition.component.html',
  styleUrl: './repartition.component.css',
})
export class RepartitionComponent {
  private readonly translate = inject(TranslatePipe);
  private readonly format = inject(FormatPipe);

  /** Euros, or days. */
  readonly total = input<number | undefined>();
  /**
   * The amount held by the lines, when a part of it is taken: the rest is told, and each line can give all that it has.
   */
  readonly tenu = input<number | undefined>();
  readonly lignes = input.required<readonly LigneRepartition[]>();
  readonly repartition = model.required<Repartition>();
  /** The saver may also share out in percent. */
  readonly offersPourcentage = input(false);
  /** A closed line is to be opened. */
  readonly approche = output<string>();
  protected readonly sousLigne = contentChild<TemplateRef<unknown>>('sousLigne');
  protected readonly sousGroupe = contentChild<TemplateRef<unknown>>('sousGroupe');

  protected readonly dessinees = parTranches(this.lignes);
  protected readonly isToutFerme = computed(() => isToutFerme(this.lignes()));
  protected readonly unites: Repartition['unite'][] = ['euros', 'pourcentage'];
  private readonly offerte = computed(() => getRepartitionOfferte(this.repartition(), this.lignes()));
  protected readonly plafond = computed(() => getTotal(this.total(), this.repartition()));
  protected readonly reste = computed(() => getResteARepartir(this.total(), this.offerte()));
  protected readonly reparti = computed(() => getReparti(this.offerte()));
  protected readonly jauge = computed(() => Math.min(100, (this.reparti() * 100) / (this.plafond() || 1)));
  protected readonly euros = computed(() => getEuros(this.total(), this.offerte()));
  protected readonly decimales = computed(() => getDecimales(this.total(), this.repartition()));

  protected unite(count = 0) {
    const { unite } = this.repartition();
    if (unite === 'jours') return this.translate.transform('ui.component.repartition.jours', { count });
    return unite === 'pourcentage' ? '%' : '€';
  }
  protected limite(ligne: LigneRepartition, defaut: string) {
    return getLimite(this.total(), this.repartition(), ligne, defaut === 'minimum' ? defaut : 'maximum');
  }
  protected ecrire(valeur = 0) {
    const { unite } = this.repartition();
    if (unite === 'pourcentage') return this.format.transform(valeur, 'taux');
    return `${this.format.transform(valeur, unite === 'jours' ? 'jours' : 'amount')}\u00a0${this.unite(valeur)}`;
  }

  private readonly proposees = computed(() => getProposees(this.total(), this.repartition()));

  protected max(ligne: LigneRepartition) {
    const fixes = Object.entries(this.offerte().lignes).filter(
      ([cle]) => cle === ligne.cle || !(cle in this.proposees()),
    );
    return getMaximum(this.total(), { ...this.offerte(), lignes: Object.fromEntries(fixes) }, ligne);
  }

  protected defaut(ligne: LigneRepartition) {
    const { unite, lignes } = this.repartition();
    return lignes[ligne.cle] > 0 ? getDefaut(this.euros()[ligne.cle] ?? 0, unite, ligne, this.total()) : '';
  }

  /** The lines that have just given way to the one that was typed in: another proposal is no news of them. */
  protected readonly cedees = linkedSignal<unknown, readonly LigneRepartition[]>({
    source: computed(() => this.repartition().proposee?.lignes),
    computation: () => [],
  });

  protected change(cle: string, valeur?: number) {
    const { proposee, ...offerte } = this.offerte();
    const repartition: Repartition = {
      ...offerte,
      lignes: { ...offerte.lignes, [cle]: valeur ?? 0 },
      proposee: proposee && { ...proposee, saisies: [...new Set([...proposee.saisies, cle])] },
    };
    const accordee = ceder(this.total(), repartition);
    this.cedees.set(this.lignes().filter(({ cle }) => accordee.lignes[cle] !== repartition.lignes[cle]));
    this.repartition.set(accordee);
  }

  protected readonly garde = computed(() => getSomme([this.tenu(), -this.reparti()]));

  /** The rest, as far as the line can take it. */
  protected getPlace(ligne: LigneRepartition) {
    const valeur = this.repartition().lignes[ligne.cle] ?? 0;
    const reste = this.tenu() === undefined ? this.reste() : this.garde();
    return Math.min(getSomme([valeur, reste]), this.max(ligne) ?? Infinity) - valeur;
  }

  /** Who listens does not see under which heading a line stands: two groups may have one of this name. */
  protected nommer({ libelle, groupe }: LigneRepartition) {
    return groupe ? `${libelle}, ${groupe}` : libelle;
  }

  private getLignesOuvertes(groupe: string) {
    return this.lignes().filter((ligne) => ligne.groupe === groupe && !ligne.isFermee);
  }
  /** Of money that is held, several lines give all that they have at once. */
  protected peutToutPrendre(groupe: string) {
    const lignes = this.getLignesOuvertes(groupe);
    return this.tenu() !== undefined && lignes.length > 1 && lignes.some((ligne) => this.getPlace(ligne) > 0);
  }
  protected toutPrendre(groupe: string) {
    for (const ligne of this.getLignesOuvertes(groupe).reverse()) this.ajouterRestant(ligne);
  }

  protected ajouterRestant(ligne: LigneRepartition) {
    this.change(ligne.cle, getSomme([this.repartition().lignes[ligne.cle], this.getPlace(ligne)]));
    // The button that was pressed goes. On a phone the field would open the keyboard over the next one.
    if (matchMedia('(pointer: fine)').matches) document.getElementById(`montant-${ligne.cle}`)?.focus();
  }

  protected changerUnite(unite: Repartition['unite']) {
    if (unite !== this.repartition().unite) this.repartition.set(changerUnite(this.total() ?? 0, this.offerte()));
  }
}
