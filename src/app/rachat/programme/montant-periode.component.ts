import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { getDuree, getEcheance, getMinimumParEcheance } from '@app/core/rachat';
import { labelTradMoisAnnee } from '@app/core/utils/dates';
import { ChampMontantComponent } from '@app/shared/champs/champ-montant.component';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { type Validation, ValidationDialogComponent } from '@app/shared/dialog/validation-dialog.component';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { TradComponent, TranslatePipe } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { tagRachat } from '../tag';
import { RachatProvider } from '../rachat.provider';

type Type = 'montant' | 'periode';

/** Until which total, or which month? */
@Component({
  selector: 'app-rachat-montant-periode',
  imports: [ChampMontantComponent, EtapeComponent, FormatPipe, TradComponent, TranslatePipe],
  templateUrl: './montant-periode.component.html',
})
export class RachatCritereMontantPeriodeComponent {
  private readonly dialogs = inject(Dialogs);
  protected readonly provider = inject(RachatProvider);
  protected readonly tag = tagRachat('montant_periode');

  private readonly programme = this.provider.programme;
  private readonly frequence = this.programme.frequence()!;
  private readonly cadre = this.programme.cadre();
  protected readonly types: Type[] = ['montant', 'periode'];
  protected readonly epargne = this.programme.epargne();
  protected readonly minimum = this.programme.source()?.minimum ?? 0;
  protected readonly limites = this.programme.limites();
  protected readonly parEcheance = this.limites && getMinimumParEcheance(this.limites, this.frequence.periodicite);

  protected readonly type = signal<Type | undefined>(this.cadre && ('total' in this.cadre ? 'montant' : 'periode'));
  protected readonly montant = signal<number | undefined>(
    this.cadre && 'total' in this.cadre ? this.cadre.total : this.epargne,
  );
  private readonly champ = viewChild(ChampMontantComponent);
  protected readonly echeances = signal(this.cadre && 'echeances' in this.cadre ? this.cadre.echeances : 0);

  /** Each month in which the last instalment can leave, by year. */
  protected readonly dernieres = this.programme.dernieres().map((n) => {
    const duree = getDuree(n, this.frequence.periodicite);
    const date = getEcheance(this.frequence.premiere, this.frequence.periodicite, n);
    return { n, date, duree, label: labelTradMoisAnnee(duree) };
  });

  protected readonly raison = computed(() => {
    const cle = (raison: string) => `rachat#ui.page.rachat.raison.${raison}`;
    if (!this.type()) return cle('type_retrait');
    if (this.type() === 'periode') return this.echeances() ? '' : cle('fin');
    return (this.montant() ?? 0) >= this.minimum ? '' : cle('montant_min');
  });

  constructor() {
    this.provider.flux.retenir('cadre', this.type, this.montant, this.echeances);
    // There may be less by now.
    this.montant.update((montant) => montant && Math.min(montant, this.epargne));
    this.echeances.update((echeances) => (this.dernieres.some(({ n }) => n === echeances) ? echeances : 0));
  }

  /** Left empty, it is all that there is. */
  protected completer() {
    if (this.montant() === undefined && !this.champ()?.isIllisible()) this.montant.set(this.epargne);
  }

  protected async next() {
    if (this.raison()) return;
    const isTout = this.type() === 'montant' && this.montant() === this.epargne;
    if (isTout && !(await this.accepterEpuisement())) return;
    const cadre = this.type() === 'montant' ? { total: this.montant()! } : { echeances: this.echeances() };
    // Who has chosen the amount of each one finds it again.
    const { montant } = this.provider.reponses();
    this.provider.flux.repondre({ cadre: isTout ? { isTout } : cadre, montant });
    this.provider.chemin.avancer();
  }

  private accepterEpuisement() {
    const data: Validation = {
      title: 'rachat#ui.page.rachat.montant-periode.epuisement_titre',
      text: 'rachat#ui.page.rachat.montant-periode.epuisement',
      confirm: 'ui.button.continuer',
    };
    return this.dialogs.open<boolean, Validation>(ValidationDialogComponent, { data });
  }
}
