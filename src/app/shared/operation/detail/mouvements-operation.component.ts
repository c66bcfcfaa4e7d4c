import { Component, computed, input } from '@angular/core';
import { type Fond } from '@app/core/fonds';
import {
  type Affichage,
  getDetailFrais,
  getMouvements,
  getOrdreSeuil,
  getReglements,
  isComptabilisee,
  isEntreFonds,
  type Operation,
} from '@app/core/operation';
import { NgTemplateOutlet } from '@angular/common';
import { TradComponent } from '../../texte';
import { FormatPipe } from '../../texte/format.pipe';
import { ThemeDispositifPipe } from '../../texte/theme-dispositif.pipe';

const PAIEMENTS = ['CHQOUT', 'VIROUT'];
const MOYENS: Record<string, string> = {
  ENTPAY: 'employeur',
  CHQIN: 'cheque',
  CHQOUT: 'cheque',
  CBQIN: 'carte',
  CBQOUT: 'carte',
  VIRIN: 'virement',
  VIROUT: 'virement',
  CREANCE: 'creance',
};

/** What an operation does: the price it waits for, its fees, what it moves and how it is paid. */
@Component({
  selector: 'app-operation-instructions',
  imports: [FormatPipe, NgTemplateOutlet, ThemeDispositifPipe, TradComponent],
  templateUrl: './mouvements-operation.component.html',
  styleUrl: './mouvements-operation.component.css',
})
export class MouvementsOperationComponent {
  /** Without its cancelled instructions. */
  readonly oi = input.required<Operation>();
  readonly display = input<Affichage>('parts');
  readonly modeReglement = input<string>();
  /** What an order that waits for a price looks at. */
  readonly fond = input<Fond>();

  protected readonly ordre = computed(() => getOrdreSeuil(this.oi()));
  protected readonly isEnCours = computed(() => !isComptabilisee(this.oi()));
  protected readonly detailFrais = computed(() => getDetailFrais(this.oi()));
  protected readonly groupes = computed(() => getMouvements(this.oi(), this.display()));
  protected readonly reglements = computed(() => getReglements(this.oi(), this.modeReglement()));
  /** What is paid out comes after what it is taken from; what is paid in comes first. */
  protected readonly isReglementApres = computed(
    () => isEntreFonds(this.oi()) || !!this.oi().reglements?.some(({ type }) => PAIEMENTS.includes(type)),
  );
  protected readonly titreReglement = computed(() => {
    const [premier, autre] = this.oi().reglements ?? [];
    if (autre || PAIEMENTS.includes(premier?.type)) return 'reglements';
    return premier?.type === 'ENTPAY' ? 'reglement_employeur' : 'reglement';
  });

  protected moyen(type: string) {
    return MOYENS[type];
  }
}
