import { Component, computed, inject, signal } from '@angular/core';
import { isGarantiePerdue } from '@app/core/flux';
import { getRaisonRepartition, type Repartition } from '@app/core/utils/repartition';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { RepartitionComponent } from '@app/shared/flux/repartition/repartition.component';
import { InfosFondsComponent } from '@app/shared/fonds/choix-fonds/infos-fonds.component';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { AttenteComponent } from '@app/shared/page/attente.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { ArbitragePerProvider } from '../arbitrage-per.provider';

/** Into which supports, in percent? */
@Component({
  selector: 'app-pel-choix-cible',
  imports: [
    AttenteComponent,
    EtapeComponent,
    FormatPipe,
    InconnusComponent,
    InfosFondsComponent,
    RepartitionComponent,
    TradComponent,
  ],
  templateUrl: './pel-choix-cible.component.html',
})
export class PelChoixCibleComponent {
  protected readonly provider = inject(ArbitragePerProvider);
  protected readonly tag = { name: 'choix_placements_destination', chapter1: 'modifier_mes_placements', level2: 2 };

  /** What is still to come: only later payments move without the holdings. */
  protected readonly manque = computed(() => {
    const { stocks, eligibles, type } = this.provider;
    return [...(type() === 'PAR' ? [] : [stocks]), eligibles].find((de) => !de.hasValue());
  });
  /** Absent where only later payments move: nobody knows how much they are. */
  protected readonly montant = computed(() => this.provider.montant() || undefined);
  private readonly eligibles = computed(() =>
    this.provider.eligibles.hasValue() ? this.provider.eligibles.value() : [],
  );
  protected readonly fonds = computed(
    () => new Map(this.eligibles().map((support) => [support.codeSupport, this.provider.toFonds(support)])),
  );
  protected readonly isInconnus = computed(() => this.provider.isInconnus([...this.fonds().values()]));
  protected readonly lignes = computed(() =>
    this.eligibles().map(({ codeSupport, nomSupport }) => ({ cle: codeSupport, libelle: nomSupport })),
  );
  /** The split as it was typed, however often the funds are loaded. */
  protected readonly saisie = signal(this.provider.reponses().cibles);
  /** The only fund takes all. */
  protected readonly repartition = computed((): Repartition => {
    const [seule, autre] = this.lignes();
    const proposees = seule && !autre ? { [seule.cle]: 100 } : {};
    return this.saisie() ?? { unite: 'pourcentage', lignes: proposees };
  });
  protected readonly isGarantiePerdue = computed(() =>
    isGarantiePerdue(
      this.provider.ventes(),
      [...this.fonds()].map(([cle, fonds]) => ({ ...fonds, montant: this.repartition().lignes[cle] ?? 0 })),
    ),
  );
  protected readonly raison = computed(() => {
    if (this.manque()?.error()) return 'arbitrage#ui.page.arbitrage.pel.raison.echec';
    if (this.manque()) return 'ui.component.choix_fonds.verification';
    return this.lignes().length
      ? getRaisonRepartition(this.montant(), this.repartition(), this.lignes())
      : 'arbitrage#ui.page.arbitrage.pel.raison.supports';
  });

  constructor() {
    this.provider.flux.retenir('cibles', this.saisie);
  }

  protected next() {
    if (this.raison()) return;
    this.provider.flux.repondre({ cibles: this.repartition() });
    this.provider.chemin.avancer();
  }
}
