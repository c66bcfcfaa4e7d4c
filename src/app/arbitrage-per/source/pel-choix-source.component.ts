import { Component, computed, inject, signal } from '@angular/core';
import { type SupportTenu } from '../ordre-per';
import { getArrondis } from '@app/core/utils/money';
import { ChampMontantComponent } from '@app/shared/champs/champ-montant.component';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { RiskBulletComponent } from '@app/shared/fonds/risk-bullet.component';
import { AttenteComponent } from '@app/shared/page/attente.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { ArbitragePerProvider } from '../arbitrage-per.provider';

/** Which support is sold, and how much of it? */
@Component({
  selector: 'app-pel-choix-source',
  imports: [AttenteComponent, ChampMontantComponent, EtapeComponent, FormatPipe, RiskBulletComponent, TradComponent],
  templateUrl: './pel-choix-source.component.html',
  styles: `
    .choix label > .montant {
      flex: none;
    }
  `,
})
export class PelChoixSourceComponent {
  protected readonly provider = inject(ArbitragePerProvider);
  protected readonly tag = {
    name: 'choix_placements_depart',
    chapter1: 'modifier_mes_placements',
    level2: 2,
    customVars: { site: { 1: '[RC]' } },
  };

  private readonly choisi = signal(this.provider.reponses().source);
  /** Funds that can be sold; the only one is chosen already. */
  protected readonly supports = this.provider.tenus;
  protected readonly support = computed(() => {
    const supports = this.supports();
    return supports.length === 1
      ? supports[0]
      : supports.find(({ codeSupport }) => codeSupport === this.choisi()?.codeSupport);
  });
  protected readonly pourcentage = signal<number | undefined>(this.choisi()?.pourcentage ?? 100);
  protected readonly montant = computed(() =>
    getArrondis(((this.support()?.montant ?? 0) * (this.pourcentage() ?? 0)) / 100, 2),
  );
  protected readonly raison = computed(() => {
    if (!this.support()) return 'arbitrage#ui.page.arbitrage.raison.fonds';
    return this.pourcentage() ? '' : 'arbitrage#ui.page.arbitrage.pel.raison.pourcentage';
  });

  constructor() {
    this.provider.flux.retenir('source', this.choisi, this.pourcentage);
  }

  /** A fund that was just chosen is sold as a whole, until the saver types less. */
  protected choisir({ codeSupport }: SupportTenu) {
    this.choisi.set({ codeSupport, pourcentage: 100 });
    this.pourcentage.set(100);
  }

  protected next() {
    const [support, pourcentage] = [this.support(), this.pourcentage()];
    if (!support || !pourcentage) return;
    this.provider.flux.repondre({ source: { codeSupport: support.codeSupport, pourcentage } });
    this.provider.chemin.avancer();
  }
}
