import { Component, computed, inject, signal } from '@angular/core';
import { getTotalJours } from '../jours';
import { getArrondis, getReste } from '@app/core/utils/money';
import { getDecimales } from '@app/core/utils/repartition';
import { ChampMontantComponent } from '@app/shared/champs/champ-montant.component';
import { InputSliderComponent } from '@app/shared/champs/input-slider.component';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { PhraseOrdreComponent } from '@app/shared/flux/phrase-ordre.component';
import { TradComponent, TranslatePipe } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { JoursImposesComponent } from '../jours-imposes.component';
import { JoursProvider } from '../jours.provider';

/** Half days. */
const PAS = 0.5;

/** How many days? Those that the employer adds are chosen apart. */
@Component({
  selector: 'app-choix-jours',
  imports: [
    ChampMontantComponent,
    EtapeComponent,
    FormatPipe,
    InputSliderComponent,
    JoursImposesComponent,
    PhraseOrdreComponent,
    TradComponent,
    TranslatePipe,
  ],
  templateUrl: './choix-jours.component.html',
})
export class ChoixJoursComponent {
  protected readonly pas = PAS;
  protected readonly provider = inject(JoursProvider);
  protected readonly jours = signal(this.provider.jours().jours);
  protected readonly joursAbd = signal(this.provider.jours().joursAbd);

  protected readonly total = computed(() => getTotalJours({ jours: this.jours(), joursAbd: this.joursAbd() }));
  /** The employer adds days only where the saver asks for them. */
  protected readonly isOublie = computed(() => this.jours() > 0 && !this.joursAbd() && this.provider.maximumAbd() > 0);
  /** Known where all go into one plan. */
  protected readonly parPlan = computed(() => {
    const [seul, autre] = this.provider.reponse.destinations();
    return seul && !autre ? { [seul.cle]: this.total() } : {};
  });
  /** Of the days that can be placed, each part completes the other. */
  protected readonly parts = computed(() => [
    { champ: 'place', jours: this.jours() },
    { champ: 'garde', jours: getReste(this.provider.maximum(), [this.jours()]) },
  ]);
  protected readonly valeur = computed(() => getArrondis(this.total() * (this.provider.taux() ?? 0), 2));
  protected readonly decimales = computed(() => getDecimales(this.provider.maximum(), { unite: 'jours' }));
  protected readonly decimalesAbd = computed(() => getDecimales(this.provider.maximumAbd(), { unite: 'jours' }));
  protected readonly raison = computed(() => {
    if (!this.total()) return 'transfert-cet#transfert-cet.choix.vide';
    // With a quarter of a day among them, either those that are placed or those that are kept come by half.
    const isDemi = (jours: number, maximum: number) =>
      [jours, getReste(maximum, [jours])].some((part) => !((part * 2) % 1));
    return isDemi(this.jours(), this.provider.maximum()) && isDemi(this.joursAbd(), this.provider.maximumAbd())
      ? ''
      : 'ui.component.repartition.raison.demi';
  });

  constructor() {
    this.provider.reponse.flux.retenir('jours', this.jours, this.joursAbd);
  }

  /** The employer's days go with the saver's: another number, and they are chosen anew. */
  protected changerJours(jours = 0) {
    this.jours.set(jours);
    this.joursAbd.set(0);
  }

  protected changerPart(champ: string, jours = 0) {
    this.changerJours(champ === 'place' ? jours : getReste(this.provider.maximum(), [jours]));
  }

  /** The button that was pressed goes: what it changed is heard. The field would open the keyboard of a phone. */
  protected toutAjouter() {
    this.joursAbd.set(this.provider.maximumAbd());
    const champ = matchMedia('(pointer: fine)').matches ? '#jours-abd' : 'input[name=jours-abd]';
    document.querySelector<HTMLElement>(champ)?.focus();
  }

  protected next() {
    this.provider.reponse.flux.repondre({ jours: { jours: this.jours(), joursAbd: this.joursAbd() } });
    this.provider.parcours.avancer();
  }
}
